#pragma once

namespace zaro {

inline constexpr char UI_CHAT[] = "chatRoom.ChatRoom";

struct ChatOpen {
  int channel = 0;  // a ChatLine::Channel
};

}  // namespace zaro
