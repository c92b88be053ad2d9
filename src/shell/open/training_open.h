// The training ground.
#pragma once

namespace zaro {

inline constexpr char UI_Train[] = "TrainUI";

}  // namespace zaro
