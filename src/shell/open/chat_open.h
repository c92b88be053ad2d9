#pragma once

namespace zaro {

inline constexpr char UI_CHAT[] = "chatRoom.ChatRoom";

struct ChatOpen {
  int channel = 0;  // 0 the world, 1 the guild
};

}  // namespace zaro
