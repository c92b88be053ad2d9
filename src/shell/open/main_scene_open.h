#pragma once

namespace zaro {

struct MainSceneOpen {
  bool noRole = false;  // the walking heroes come when no screen lies over the city any more
};

}  // namespace zaro
