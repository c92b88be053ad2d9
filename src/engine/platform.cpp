/*
 * Answers questions about the device through SDL and the list of network interfaces, and passes on
 * the app's moves to the background and back. `tell` keeps `isHidden`, informs touches and audio,
 * then calls the listeners, and flushes the store last.
 */
#include "engine/platform.h"

#include <SDL2/SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/socket.h>

#include <random>

#include "base/log.h"
#include "base/text.h"
#include "engine/audio.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "engine/touch.h"

namespace zaro {

// A platform with any other name counts as Linux.
static Os thisOs() {
  std::string name = SDL_GetPlatform();
  if (name == "Android") return Os::Android;
  if (name == "iOS") return SDL_IsTablet() ? Os::IPad : Os::IPhone;
  return name == "Windows" ? Os::Windows : Os::Linux;
}

Platform::Platform() : os(thisOs()) {}

std::string Platform::ownId(const std::string& key) const {
  auto& store = engine().store();
  std::string id = store.getString(key);
  if (id.empty()) {
    std::random_device random;
    // Four times eight hex digits make an id of 32.
    for (int i = 0; i < 4; ++i) id += format("%08x", unsigned(random()));
    store.setString(key, id);
    // Written out at once, so that the same id is found again after a sudden end.
    store.flush();
  }
  return id;
}

void Platform::tell(AppEvent event) {
  bool hidden = event == AppEvent::Background;
  // A repeated event does nothing, nor does a Foreground at the start, since `isHidden` begins as
  // false.
  if (std::exchange(isHidden, hidden) == hidden) return;
  if (hidden) engine().touches().loseAll();  // a hidden game isn't told when fingers are lifted
  engine().audio().setHidden(hidden);
  // Goes through a copy, so a listener may add or clear listeners meanwhile. The flush follows, to
  // take in what they store.
  for (auto& listener : std::vector(listeners_)) listener(event);
  if (hidden) engine().store().flush();  // a sleeping app may be ended without a word
}

bool Platform::openUrl(const std::string& url) {
  if (!url.starts_with("http://") && !url.starts_with("https://")) {
    logError("not a web address: %s", url.c_str());
    return false;
  }
  openedUrls.push_back(url);
  // Under a virtual clock the address is only noted and counts as opened.
  return engine().clock().isVirtual() || SDL_OpenURL(url.c_str()) == 0;
}

int Platform::getConnectionStatus() const {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return 0;
  int status = 0;
  for (ifaddrs* at = all; at; at = at->ifa_next) {
    constexpr unsigned kUp = IFF_UP | IFF_RUNNING;
    // The mask includes the loopback bit, so equality demands up, running and not loopback.
    if (!at->ifa_addr || (at->ifa_flags & (kUp | IFF_LOOPBACK)) != kUp) continue;
    if (at->ifa_addr->sa_family != AF_INET && at->ifa_addr->sa_family != AF_INET6) continue;
    std::string_view name = at->ifa_name;
    bool mobile = name.starts_with("rmnet") || name.starts_with("ccmni") || name.starts_with("pdp_ip");
    // A 1 is never overwritten: wifi or cable wins over mobile in whatever order they are listed.
    if (status != 1) status = mobile ? 2 : 1;
  }
  freeifaddrs(all);
  return status;
}

void Platform::autoLockScreen(bool allow) const {
  if (allow) SDL_EnableScreenSaver();
  else SDL_DisableScreenSaver();
}

std::string Platform::clipboard() const {
  char* text = SDL_GetClipboardText();
  std::string result = text ? text : "";
  SDL_free(text);
  return result;
}

}  // namespace zaro
