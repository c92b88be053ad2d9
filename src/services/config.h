// What this build and this start of the client are: set once at the start, read by every room.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "base/version.h"

namespace zaro {

struct Config {
  std::string GAME_VERSION = kPackageVersion;    // what runs: the package, or the newest patch on it
  std::string GAME_SAVE_VERSION = GAME_VERSION;  // the installed package
  std::string GAME_URL;                          // of the patch server, ending in "/"
  std::vector<std::string> GAME_URL_LIST;        // all of its addresses
  std::string ERROR_URL;                         // where reports of errors go; "" nowhere
  std::string CONFIG_LANAGUE = "cn";
  int CONFIG_SDKID = 0;        // the store's number; other than 0: a start picture of its own
  bool IS_APP_PACK = false;    // a package under a store's review: it sells nothing
  bool IS_UPDATE_RES = false;  // a partial package: it fetches the rest of its resources at the first start
  bool SHOW_NEW_GUIDE = true;
  bool ALWAYS_SHOW_STORY = false;             // stage stories play every time
  bool SYSTEM_IS_PASTE = true;                // exchange codes may be pasted
  int TEST_FUN_GUIDE_ID = 0;                  // a step of the guide that every login begins with, to try it
  bool CONFIG_UPGRADE_PROCESS = true;         // looks for patches at the start
  bool CONFIG_DEVELOP = false;                // versions and tables may differ from the server's
  bool GAME_IS_KORLU = false;                 // a device edition whose screens show more height
  bool DEBUG_FPS = false, DEBUG_MEM = false;  // frame rate and memory in a corner of the screen
  bool SHOW_TEST_BTN = false;                 // buttons to try things with, on the login scene and over the main screen

  // Another address of the patch server, for when this one doesn't answer.
  std::string GET_GAME_URL() const {
    auto at = std::find(GAME_URL_LIST.begin(), GAME_URL_LIST.end(), GAME_URL);
    if (at == GAME_URL_LIST.end()) return GAME_URL;
    return ++at == GAME_URL_LIST.end() ? GAME_URL_LIST.front() : *at;
  }
};

extern Config g_config;

}  // namespace zaro
