// A member who strolls through the guild's hall, and greets who taps him.
#pragma once
#include "proto/guild.pb.h"
#include "widgets/chat_bubble.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {

class HallFigure : public MMNode {
 public:
  void ctor(const proto::GuildMember& member, int place);  // each its own
  bool collicDisplay(Vec2 point) const;
  void greet();
  void setLight(Color light);  // of the hour

 protected:
  void onEnter() override;
  void update(float seconds) override;

 private:
  void stroll();
  bool isFree(int spot) const;

  Ref<MainSceneRoleBox> figure_;
  Ref<MMChatBubble> bubble_;
  int spot_ = 0;
};

}  // namespace zaro
