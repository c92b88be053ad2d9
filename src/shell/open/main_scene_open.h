#pragma once

namespace zaro {

struct MainSceneOpen {
  bool noRole = false;  // the walking heroes come when the last screen over the city has closed
};

}  // namespace zaro
