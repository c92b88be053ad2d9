// What is said in the world and in the guild, and how much the player may still say. Lives from login to logout.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "proto/change.h"
#include "proto/chat.pb.h"
#include "qx/event_manager.h"

namespace zaro {

// Somebody has said something that this player is to see.
inline constexpr Event<proto::ChatLine> CHAT_LINE_EVENT{"CHAT_LINE_EVENT"};
// A channel's lines are no longer the same: some were missed, or the player has another guild, or none, or hides
// others.
inline constexpr Event<> CHAT_LINES_EVENT{"CHAT_LINES_EVENT"};
// The player's allowance, or the level below which he hears nobody, has changed.
inline constexpr Event<> CHAT_ALLOWANCE_EVENT{"CHAT_ALLOWANCE_EVENT"};

class ChatData : public EventTarget {
 public:
  static constexpr size_t kMostLines = 30;  // of a channel

  ChatData();

  std::vector<proto::ChatLine> lines(int channel) const;  // that the player wants to hear
  std::vector<proto::ChatLine> lines() const;             // of both channels, in the order in which they came
  int talkTimes = 0;                                      // lines that may still be said to the world; -1: any number
  int shieldingLevel = 0;                                 // what players below it say to the world is hidden

  const char* refusal(int channel) const;  // why nothing may be said now: the key of a text, or null
  void speak(const std::string& words, int channel, std::function<void(bool posted)> done);
  void setShieldingLevel(int level);
  void askForAllowance();  // there is more of it at some hours of the day

 private:
  void onRecord();
  void dealWithTalkSpeakNotify(const proto::ChatLine& line);
  void keep(const proto::ChatLine& line);
  bool hears(const proto::ChatLine& line) const;
  void spoken(const proto::TalkSpeakRes& reply);
  void askForHistory(int channel);
  void addHistory(int channel, const proto::QueryHistoryTalkRes& history);
  void onPlayerChange(const FieldChanges& changes);

  struct Kept {
    int64_t number;  // as it came
    proto::ChatLine line;
  };
  std::deque<Kept> lines_[2];
  int64_t came_ = 0;
  int64_t readyAt_[2] = {};  // when the next line may be said
};

extern ChatData* g_chatData;

}  // namespace zaro
