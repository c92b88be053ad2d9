#include "engine/platform.h"

#include <SDL2/SDL.h>

#include <fstream>

#include "base/digest.h"
#include "base/log.h"
#include "engine/clock.h"
#include "engine/engine.h"

namespace zaro {

std::string Platform::deviceId() const {
  std::ifstream file("/etc/machine-id");
  std::string id;
  std::getline(file, id);
  return md5("zaro" + id);
}

void Platform::tell(AppEvent event) {
  for (auto& listener : std::vector(listeners_)) listener(event);
}

bool Platform::openUrl(const std::string& url) {
  if (!url.starts_with("http://") && !url.starts_with("https://")) {
    logError("not a web address: %s", url.c_str());
    return false;
  }
  openedUrls.push_back(url);
  return engine().clock().isVirtual() || SDL_OpenURL(url.c_str()) == 0;
}

std::string Platform::clipboard() const {
  char* text = SDL_GetClipboardText();
  std::string result = text ? text : "";
  SDL_free(text);
  return result;
}

void Platform::setClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

}  // namespace zaro
