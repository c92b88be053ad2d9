/*
 * Shows one guild, either the player's own from g_guild or a copy kept in other_, and the rest of
 * the window reads whichever it is through sociatyData(). The constructor builds all labels and
 * buttons first, then picks the guild, and each answer passes through updatePanel() for the facts
 * and one of two panels for the list. Members and applicants take turns in the same place, and the
 * buttons of the left column change with them. What the player decides goes out as a request; the
 * lists are not touched by the replies but drawn anew when GUILD_TOLD reports the guild.
 */
#include "features/guild/sociaty_main.h"

#include <algorithm>

#include "features/guild/award_panel.h"
#include "features/guild/consortia_scene.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/share_words.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/help_panel.h"
#include "widgets/mm_alert.h"
#include "widgets/number_picker.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{1194, 604};
constexpr float kLeft = 150;  // the middle of the left column
constexpr int kMostReviewLevel = 99;

void SociatyMainAutoExamineBox::ctor(int level, std::function<void(int)> onOk) {
  constexpr Size size{600, 350};
  MMDialog::ctor(size, getTxt("f00186"), {.closeButton = false, .closeOutside = false});
  add_txt(24, getTxt("f00187"), size.width / 2, 236, this);
  // The bounds stretch around the present level. A level below kLeastReviewLevel is lifted to it,
  // and one above 99, say 120, makes the range end at 120, so the picker doesn't start outside its
  // own range.
  auto picker =
      make<NumberPicker>(std::max(level, kLeastReviewLevel), kLeastReviewLevel, std::max(level, kMostReviewLevel));
  picker->setPosition(size.width / 2, 170);
  addChild(picker);
  // The picker is a child of this dialog, so a plain pointer is enough for a button of the same
  // dialog. The value is read and handed on before close().
  auto save = [this, picker = picker.get(), onOk = std::move(onOk)] {
    onOk(picker->value());
    close();
  };
  addAnswers(*this, {110, 70}, {"btn_ok", getTxt("d00298"), save}, {"btn_no", getTxt("f00029"), [this] { close(); }});
}

// --- the window

void SociatyMain::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("w10001"));
  // Labels and buttons must exist before a guild is chosen, because showOther() can run within
  // this constructor and writes to them.
  buildFacts();
  buildButtons();
  g_socketListener->addEventListener<proto::RecruitNtf>(this, &SociatyMain::onRecruitNtf);
  const ClientPlayer& player = g_roleData->player;
  curDistrict_ = player.district;
  // A guild given as a whole record counts as another one if its id or its district differs, so an
  // equal id in another district is not taken for the player's own. curDistrict_ has to be set
  // before showOther(), since isOwn() compares it.
  auto* other = data.get<SociatyMainOpen>();
  if (other && (other->guild.guild_id() != player.guild_id || other->district != player.district)) {
    curDistrict_ = other->district;
    return showOther(other->guild);
  }
  // A bare id carries no district, so curDistrict_ stays the player's. Zero or the id of his own
  // guild falls through to the live data below.
  if (int64_t id = data.getOr<int64_t>(); id && id != player.guild_id) {
    proto::GuildInfoReq request;
    request.set_guild_id(id);
    // Until the reply comes, the window shows its dashes and the left column has no buttons. The
    // request just reads, so it may be repeated.
    return g_socketManager->request<proto::GuildInfoRes>(
        request, this, [this](const proto::GuildInfoRes& reply) { showOther(reply.guild()); }, {},
        {.safeToRepeat = true});
  }
  // Both ways to another guild have returned by now, so news about the player's own guild doesn't
  // redraw a window that shows a different one. Listening starts before asking, so that the answer
  // finds its listener.
  addEventListener(GUILD_TOLD, this, &SociatyMain::onTold);
  g_guild->info.ask();
}

void SociatyMain::buildFacts() {
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30}, {250, 540}, {0.5f, 0});
  ground->setPosition(kLeft, 34);
  addChild(ground);
  auto emblem = add_img(g_load_ui + "sociaty/research/10000.png", "", kLeft, 500, this);
  emblem->setScale(0.72f);
  name_ = add_txt(28, "", kLeft, 432, this, {.color = C3_YELLOW_5, .maxWidth = 225});
  // The dashes stand until updatePanel() replaces the whole text, caption included.
  auto fact = [this](const char* key, float y) {
    return add_txt(22, getTxt(key) + "--", kLeft, y, this, {.color = C3_WHITE2});
  };
  level_ = fact("w10002", 398);
  members_ = fact("w10003", 368);
  rank_ = fact("w10004", 338);
  add_txt(24, getTxt("w10011"), 300, kWindow.height - 108, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  exp_ =
      make<MMProgressBar>(g_load_ui + "vip_bar_img2.png", g_load_ui + "vip_bar_img1.png", 630.f, kWindow.height - 108);
  addChild(exp_);
  exp_->setBarText("--/--", false);
}

void SociatyMain::buildButtons() {
  // Every button starts hidden, and openSelectedPanel() and openExaminePanel() decide which are
  // seen. applications_ and back_ share one spot at height 282, recruit_ and levelRule_ at 212,
  // leave_ and refuseAll_ at 82, so the two of a pair must not be visible together.
  auto button = [this](const char* picture, const char* name, const char* key, float x, float y,
                       std::function<void()> click) {
    auto made = add_btn(g_load_ui + picture, name, x, y, this, getTxt(key), 24);
    made->setOnClickHandlerWithSound(std::move(click));
    made->setVisible(false);
    return made;
  };
  applications_ = button("btn_blue.png", "btn_applications", "w10005", kLeft, 282, [this] { openExaminePanel(); });
  recruit_ = button("btn_green.png", "btn_recruit", "w10006", kLeft, 212, [this] { recruit(); });
  leave_ = button("btn_red.png", "btn_leave", "w10007", kLeft, 82, [this] {
    // Counted at the click, not when the button is built: the last member is also told what his
    // leaving means for the guild.
    bool isLast = sociatyData().member_number() == 1;
    MMAlert::show(getTxt("w10018") + (isLast ? "\n" + getTxt("guild_ends") : ""),
                  {.ok = [this] { g_guild->leave(*leave_); }, .isCancel = true, .target = this});
  });
  back_ = button("btn_blue.png", "btn_members", "w10008", kLeft, 282, [this] {
    memberList_->closeDetailed();
    openSelectedPanel();
  });
  levelRule_ = button("btn_green.png", "btn_level", "f00184", kLeft, 212, [this] {
    // The new level travels with the present is_review, because the request carries both values
    // and would otherwise change the other one too.
    make<SociatyMainAutoExamineBox>(sociatyData().review_lv(), [this](int level) {
      changeReviewLevel(sociatyData().is_review(), level);
    })->show(*this);
  });
  refuseAll_ = button("btn_red.png", "btn_refuse_all", "w10010", kLeft, 82, [this] {
    // Refusing all names no player, hence the 0. With no applications nothing is sent.
    if (sociatyData().applications_size()) review(*refuseAll_, 0, proto::ReviewReq::REFUSE_ALL);
  });
  help_ = add_btn(g_load_ui + "btn/helpBtn.png", "btn_help", kLeft + 92, 536, this);
  help_->setScale(0.8f);
  help_->setOnClickHandlerWithSound([this] { HelpPanel::open(getTxt("w10001"), getTxt("w10017"), this); });
  award_ = add_btn(g_load_ui + "sociaty_awards.png", "btn_awards", kWindow.width - 100, kWindow.height - 92, this);
  award_->setOnClickHandlerWithSound([this] { make<SociatyMainAwardPanel>()->show(*this); });
  // The box means the opposite of is_review: ticked, applications pass without an officer, so `on`
  // is sent negated. The level is lifted to kLeastReviewLevel in case none was set yet.
  auto_ = make<MMCheckBox>(
      g_load_ui + "btn/ui_checkBox_bg.png", g_load_ui + "btn/ui_checkBox_bg1.png",
      [this](bool on) { changeReviewLevel(!on, std::max(sociatyData().review_lv(), kLeastReviewLevel)); });
  auto_->setName("check_auto");
  auto_->setPosition(kLeft - 62, 146);
  addChild(auto_);
  autoLabel_ = add_txt(24, getTxt("f00183"), kLeft + 24, 146, this);
  for (Node* node : {static_cast<Node*>(help_.get()), static_cast<Node*>(award_.get()), static_cast<Node*>(auto_.get()),
                     autoLabel_.get()})
    node->setVisible(false);
}

// Decides whether anything may be done here. The test for an id above zero keeps a player without
// a guild from matching a guild record whose id is still 0.
bool SociatyMain::isOwn() const {
  const ClientPlayer& player = g_roleData->player;
  return player.guild_id > 0 && player.guild_id == sociatyData().guild_id() && curDistrict_ == player.district;
}

// other_ is filled first, because from then on sociatyData() returns it and both calls below read
// from there.
void SociatyMain::showOther(const proto::Guild& guild) {
  other_ = guild;
  updatePanel();
  openSelectedPanel();
}

// The applications stay open as long as the player may decide about them.
void SociatyMain::onTold() {
  updatePanel();
  // A player who has lost his office while the applications were open lands on the members again.
  // The applicants are not opened unasked: the panel must exist and be visible already.
  if (applicantList_ && applicantList_->isVisible() && g_guild->isOfficer()) openExaminePanel();
  else openSelectedPanel();
  // This mark belongs to the button outside the window, so it is computed from g_guild and not
  // from what the window shows.
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::GuildApplications,
                                              g_guild->isOfficer() && !g_guild->guild().applications().empty());
}

void SociatyMain::updatePanel() {
  const proto::Guild& guild = sociatyData();
  // A level without a positive exp has no next step to measure against, so the bar gets a text
  // instead of a share.
  int64_t needed = g_dataManager->getRow("guild_level_info", guild.level(), "entry").integer("exp");
  if (needed > 0) exp_->setPercent(guild.exp(), needed);
  else exp_->setBarText(getTxt("w10022"));
  applications_->showAlert(guild.applications_size() > 0);
  name_->setText(guild.guild_name());
  level_->setText(getTxt("w10023") + toText(guild.level()));
  members_->setText(getTxt("w10024") + toText(guild.member_number()) + "/" + toText(guild.member_max()));
  rank_->setText(getTxt("w10025") + toText(guild.rank()));
  auto_->setSelected(!guild.is_review());
  award_->showAlert(isOwn() && hasActivityAward());
}

// Makes the member panel on first use and fills it anew at each call. This must have run before
// openExaminePanel(), which hides memberList_ without checking that it exists.
void SociatyMain::openSelectedPanel() {
  if (!memberList_) {
    memberList_ = make<SociatyMainSelectedPanel>([this](MemberAction action, int64_t player) { act(action, player); });
    memberList_->setPosition(290, 36);
    addChild(memberList_);
  }
  memberList_->setVisible(true);
  auto& members = sociatyData().member();
  // updateData() also returns the player's role in the list, which updateAuthority() needs at the
  // end.
  playerRole_ =
      memberList_->updateData({members.begin(), members.end()}, isOwn(), curDistrict_ == g_roleData->player.district);
  if (applicantList_) applicantList_->setVisible(false);
  // In the player's own guild all five are shown at first; updateAuthority() then takes
  // applications_ and recruit_ away from those who are not officers. The order of the two steps
  // matters.
  for (auto* button : {&applications_, &recruit_, &leave_, &help_, &award_}) (*button)->setVisible(isOwn());
  for (auto* button : {&back_, &levelRule_, &refuseAll_}) (*button)->setVisible(false);
  auto_->setVisible(false);
  autoLabel_->setVisible(false);
  updateAuthority();
}

void SociatyMain::updateAuthority() {
  // Lower numbers are higher ranks, and 0 means that no role was found. Without the middle test, 0
  // would count as an officer.
  bool officer = isOwn() && playerRole_ && playerRole_ < proto::GUILD_MEMBER;
  applications_->setVisible(officer);
  recruit_->setVisible(officer);
}

void SociatyMain::openExaminePanel() {
  if (!applicantList_) {
    applicantList_ = make<SociatyMainExaminePanel>([this](MMSButton& button, int64_t player, bool accepted) {
      review(button, player, accepted ? proto::ReviewReq::ACCEPT : proto::ReviewReq::REFUSE);
    });
    applicantList_->setPosition(290, 36);
    addChild(applicantList_);
  }
  // Opening the list counts as having seen it. updatePanel() raises the alert again when the guild
  // is told anew, and if the list is still open, onTold() comes through here and clears it once
  // more.
  applications_->showAlert(false);
  applicantList_->setVisible(true);
  applicantList_->updateData();
  memberList_->setVisible(false);
  for (auto* button : {&applications_, &recruit_, &leave_, &help_}) (*button)->setVisible(false);
  for (auto* button : {&back_, &levelRule_, &refuseAll_}) (*button)->setVisible(true);
  auto_->setVisible(true);
  autoLabel_->setVisible(true);
}

// --- applications

void SociatyMain::review(MMSButton& button, int64_t player, int op) {
  proto::ReviewReq request;
  // An application is identified by the id of the player who made it; 0 is sent along with
  // REFUSE_ALL.
  request.set_application_id(player);
  request.set_op_type(op);
  spend<proto::ReviewRes>(button, request, this, {});
}

void SociatyMain::changeReviewLevel(bool reviews, int level) {
  proto::ReviewLevelReq request;
  request.set_is_review(reviews);
  request.set_review_lv(level);
  // The click has already changed the tick. If the request fails, it is set back to what the guild
  // record still says.
  g_socketManager->request<proto::ReviewLevelRes>(
      request, this, {}, [this](const RequestFailure&) { auto_->setSelected(!sociatyData().is_review()); });
}

// --- members

template <class Reply>
void SociatyMain::decide(const Message& request, const char* done) {
  // `done` is kept as a bare pointer until the reply arrives, so callers must pass a string
  // literal, as act() does.
  g_socketManager->request<Reply>(request, this,
                                  [done](const Reply&) { g_alertManager->floatMsg(getTxt(done), C3_YELLOW); });
}

void SociatyMain::act(MemberAction action, int64_t player) {
  auto ask = [this](const char* key, std::function<void()> ok) {
    MMAlert::show(getTxt(key), {.ok = std::move(ok), .isCancel = true, .target = this});
  };
  // The confirmations below copy this closure, because act() has long returned when the player
  // answers.
  auto changeRole = [this, player](bool up) {
    proto::ChangeRoleReq request;
    request.set_player_id(player);
    request.set_op(up ? proto::ChangeRoleReq::PROMOTE : proto::ChangeRoleReq::DEMOTE);
    decide<proto::ChangeRoleRes>(request, up ? "w10013" : "w10014");
  };
  switch (action) {
    case MemberAction::Promote: return ask("w10031", [=] { changeRole(true); });
    case MemberAction::Demote: return ask("w10032", [=] { changeRole(false); });
    case MemberAction::Kick:
      return ask("w10029", [this, player] {
        proto::KickMemberReq request;
        request.set_player_id(player);
        decide<proto::KickMemberRes>(request, "w10016");
      });
    case MemberAction::Transfer:
      return ask("w10030", [this, player] {
        proto::TransferGuildReq request;
        request.set_player_id(player);
        decide<proto::TransferGuildRes>(request, "w10015");
      });
  }
}

// --- calls to the world

void SociatyMain::onRecruitNtf(const proto::RecruitNtf& push) {
  chatUseTime_ = push.left_second();
  // Called for its message, not its result. It stays silent if chatUseTime_ is not ahead of the
  // present time.
  if (!push.success()) onChatError();
}

// Whether the world may be called now; the player hears for how long not.
bool SociatyMain::onChatError() {
  int64_t now = g_timeManager->getTime();
  if (chatUseTime_ <= now) return true;
  // Whole minutes, rounded down but at least one: 150 seconds left give 2, and 40 seconds give 1
  // instead of 0.
  g_alertManager->floatMsg(replaceAll(getTxt("c00290"), "%d", toText(std::max<int64_t>((chatUseTime_ - now) / 60, 1))));
  return false;
}

void SociatyMain::recruit() {
  // chatUseTime_ starts at 0, so the first call passes until a push has set a later time.
  if (!onChatError()) return;
  // One of five texts is drawn at random; the bounds are 0 and 4, the first and last index.
  constexpr const char* calls[] = {"w100211", "w100212", "w100213", "w100214", "w100215"};
  shareWords(getTxt(calls[randomBetween(0, int(std::size(calls)) - 1)], sociatyData().guild_name()),
             proto::ChatLine::WORLD, [] { g_alertManager->floatMsg(getTxt("w10048"), C3_YELLOW); });
}

}  // namespace zaro
