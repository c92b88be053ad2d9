// The members of a guild, a row each: who they are, and, turned over, what they have done today. Below a row open the
// actions that the player's role allows.
#pragma once
#include "proto/guild.pb.h"
#include "widgets/gui_creator.h"

namespace zaro {

// Who a row is about, at its left end: head, name and level.
struct RowPlayer {
  std::string name;
  int level, avatar, avatarType;
};
void addPlayer(Node& row, const RowPlayer& player);

enum class MemberAction { Transfer, Promote, Demote, Kick };

// A value of an activity with its caption.
class SociatyMainVigourBarBox : public MMEventNode {
 public:
  void ctor(const std::string& caption, int value);
};

class SociatyMainSelectedBox : public MMWidget {
 public:
  static constexpr Size kSize{880, 88};
  void ctor(const proto::GuildMember& member, std::function<void()> tapped, bool ownDistrict);

  int64_t player() const { return member_.player_id(); }
  int role() const { return member_.role(); }
  void setMember(const proto::GuildMember& member);  // as he is now

  bool isOpen() const { return detailed_ != nullptr; }
  void openDetailed(int viewerRole, std::function<void(MemberAction)> act);
  void closeDetailed();

 private:
  Ref<Node> basicFace();     // SociatyMainSelectedBoxInfo1
  Ref<Node> activityFace();  // SociatyMainSelectedBoxInfo2
  void showFace();
  void turn(bool activity);
  void openCard() const;

  proto::GuildMember member_;
  std::function<void()> tapped_;
  Ref<Node> face_, detailed_;
  bool activity_ = false, turning_ = false, ownDistrict_ = true;
};

class SociatyMainSelectedPanel : public MMEventNode {
 public:
  static constexpr Size kSize{900, 424};
  using Act = std::function<void(MemberAction action, int64_t player)>;
  void ctor(Act act);

  // Actions are offered when the player belongs to the guild. Gives his role in it, 0 for none.
  int updateData(std::vector<proto::GuildMember> members, bool own, bool ownDistrict);

  void closeDetailed() { arrange(-1); }

  static std::string getSociatyRoleName(int role);

 private:
  SociatyMainSelectedBox* row(int64_t player, int* index = nullptr) const;
  bool mayActOn(const SociatyMainSelectedBox& row) const;
  void onRow(int64_t player);
  void arrange(int opened);

  Act act_;
  std::vector<proto::GuildMember> members_;
  Ref<MMListView> list_;
  int viewerRole_ = 0, opened_ = -1;
  bool own_ = false;
};

}  // namespace zaro
