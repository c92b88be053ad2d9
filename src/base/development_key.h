// What the development server and its clients agree on. A store's build gets a key of its own, which is never logged.
#pragma once

namespace zaro {

inline constexpr char kServerListSignKey[] = "development0server0list0key001";

}  // namespace zaro
