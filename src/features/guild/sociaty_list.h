// For players without a guild: the guilds that they can ask to join, and the way to found one.
#pragma once
#include "engine/scroll_view.h"
#include "features/guild/guild_ui.h"
#include "proto/change.h"
#include "proto/guild.pb.h"
#include "widgets/dialog.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// A guild's card with the buttons that apply to it.
class SociatySelectedBox : public MMWidget {
 public:
  static constexpr Size kSize{278, 366};
  using Apply = std::function<void(MMSButton& button, int op, int64_t guild)>;
  void ctor(const proto::Guild& guild, Apply apply);
  int64_t guild() const { return guild_.guild_id(); }
  void updateStatus(bool waits);  // the player's application

 private:
  void addAnnouncement();
  proto::Guild guild_;
  Ref<MMSButton> apply_, cancel_;
  Ref<MMLabel> tooLow_;
};

// The cards, ten at a time.
class SociatySelectedPanel : public MMEventNode {
 public:
  void ctor(Size size, SociatySelectedBox::Apply apply);
  void updateView(std::vector<proto::Guild> guilds, bool hideFull);

 private:
  void showMore();
  SociatySelectedBox::Apply apply_;
  std::vector<proto::Guild> guilds_;
  std::vector<Ref<SociatySelectedBox>> cards_;
  Ref<MMScrollPanel> strip_;
  Ref<Node> more_;
};

class SociatyCreateAlertPanel : public MMDialog {
 public:
  void ctor(std::function<void(const std::string& name)> onOk);
};

class SociatyList : public GuildUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void buildSearch();
  void buildFoot();
  void onTold();
  void onPlayerChange(const FieldChanges& changes);
  void apply(MMSButton& button, int op, int64_t guild);
  void askToForce();
  void createStart(const std::string& name);

  bool isClickSearchBtn_ = false;  // what is shown answers a search
  Ref<SociatySelectedPanel> panel_;
  Ref<MMTextField> key_;
  Ref<MMSButton> backToList_, create_;
  Ref<MMLabel> count_;
  Ref<Node> nothing_;
  Ref<MMCheckBox> hideFull_;
};

}  // namespace zaro
