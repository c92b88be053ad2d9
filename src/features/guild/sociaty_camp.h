// The guild's camp: the player's own heroes who serve as mercenaries, and those of all members.
#pragma once
#include "features/guild/guild_ui.h"
#include "proto/guild.pb.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class SociatyCampUI : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void select(int tab);
  void updateSelf();  // the two slots
  void updateHeros();
  void createHeroSelector(int pos);
  void send(int pos, int hero);
  void recall(const proto::Mercenary& mercenary);
  void askToRecall(int hero);
  void inspect(MMSButton& button, const proto::Mercenary& mercenary);

  Ref<MMSTabGroup> tabs_;
  Ref<MMListView> self_, heros_;
  Ref<Node> note_, none_;
};

}  // namespace zaro
