// What this build and this start of the client are: set once at the start, read by every room.
#pragma once
#include <string>

namespace zaro {

struct Config {
  std::string GAME_VERSION = "1.8.14.4";         // what runs: the package, or the newest patch on it
  std::string GAME_SAVE_VERSION = GAME_VERSION;  // the installed package
  std::string GAME_URL;                          // of the patch server, ending in "/"
  std::string ERROR_URL;                         // where reports of errors go; "" nowhere
  std::string CONFIG_LANAGUE = "cn";
  int CONFIG_SDKID = 0;        // the store's number; other than 0: a start picture of its own
  bool IS_APP_PACK = false;    // a package under a store's review: it sells nothing
  bool IS_UPDATE_RES = false;  // a partial package: it fetches the rest of its resources at the first start
  bool SHOW_NEW_GUIDE = true;
  bool ALWAYS_SHOW_STORY = false;      // stage stories play every time
  bool SYSTEM_IS_PASTE = true;         // exchange codes may be pasted
  int TEST_FUN_GUIDE_ID = 0;           // a step of the guide that every login begins with, to try it
  bool CONFIG_UPGRADE_PROCESS = true;  // looks for patches at the start
  bool CONFIG_DEVELOP = false;         // versions and tables may differ from the server's
};

extern Config g_config;

}  // namespace zaro
