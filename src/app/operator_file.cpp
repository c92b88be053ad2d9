#include "app/operator_file.h"

#include "base/text.h"
#include "engine/engine.h"
#include "engine/http.h"
#include "services/config.h"
#include "services/sdk_manager.h"

namespace zaro {

// Editors put a line end behind the text.
static std::string withoutLineEnd(const std::string& text) { return text.substr(0, text.find_last_not_of("\r\n") + 1); }

void readOperatorFile(const std::string& path, const std::string& usual, Node* asker,
                      std::function<void(const std::string& text)> done) {
  std::string url = g_config.GAME_URL + replaceAll(path, "$", g_sdkManager->getConfigParam("opid", usual));
  auto answer = [isAsked = asker != nullptr, asker = Weak<Node>(asker),
                 done = std::move(done)](const HttpResult& result) {
    if (!isAsked || asker) done(result.isGood() ? withoutLineEnd(result.body) : "");
  };
  constexpr float kPatience = 8;  // seconds; then the game goes on without the file
  engine().http().send({.url = url, .timeout = kPatience, .done = std::move(answer)});
}

}  // namespace zaro
