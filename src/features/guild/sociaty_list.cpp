/*
 * Lets a player look through guilds, search by name, apply or take an application back, and found
 * a guild of his own. The window asks g_guild for the full list or for a search; both answers
 * arrive as GUILD_LIST_TOLD, and onTold() picks the one to show by isClickSearchBtn_. The panel
 * then filters and sorts the guilds and builds their cards in steps of ten. A click on a card
 * travels back through the panel's callback to the window, which sends the request. Once the
 * player's guild_id turns positive, the guild's own screen is opened.
 */
#include "features/guild/sociaty_list.h"

#include <algorithm>

#include "features/guild/own_guild.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "tables/names.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"
#include "widgets/tips.h"

namespace zaro {

constexpr int kStep = 10;
constexpr Size kWindow{1190, 604};

// --- a card

void SociatySelectedBox::ctor(const proto::Guild& guild, Apply apply) {
  // The card works on its own copy, in which a review level below 22 is raised to 22: 0 becomes
  // 22, 30 stays 30. updateStatus() and the text of tooLow_ rely on the raised value.
  guild_ = guild;
  guild_.set_review_lv(std::max(guild.review_lv(), kLeastReviewLevel));
  setContentSize(kSize);
  const float middle = kSize.width / 2;
  addChild(createScale9Sprite(g_load_ui + "sociaty_card.png", {30, 30, 30, 30}, kSize, {0, 0}));
  // Ranks 1 to 3 have a title picture each. All others, 0 included, share number 4, while the text
  // below still shows the true rank.
  int rank = guild.rank() >= 1 && guild.rank() <= 3 ? guild.rank() : 4;
  auto plate = add_img(g_load_ui + "sociaty_list_box_title_bg_" + toText(rank) + ".png", "", middle, 322, this);
  // Stretches the title to the card's width less 16, whatever the width of the picture.
  plate->setScaleX((kSize.width - 16) / plate->width());
  add_txt(26, guild.guild_name(), middle + 18, 324, this,
          {.color = rank == 4 ? C3_WHITE : C3_YELLOW_5, .maxWidth = 190});
  add_txt(30, toText(guild.rank()), 40, 324, this, {.color = rank == 4 ? C3_WHITE2 : C3_GOLD});
  float y = 274;
  auto line = [&](const char* key, const std::string& value) {
    add_txt(22, getTxt(key), 22, y, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
    add_txt(22, value, 100, y, this, {.anchor = {0, 0.5f}, .maxWidth = 165});
    y -= 32;
  };
  line("c00284", toText(guild.level()));
  line("c00285", guild.president_name());
  line("c00286", toText(guild.member_number()) + "/" + toText(guild.member_max()));
  addAnnouncement();

  // Both buttons sit on the same spot and differ in the op they pass on. updateStatus() sees to it
  // that they never show together.
  auto button = [&](const char* picture, const char* key, const char* name, int op) {
    auto made = add_btn(g_load_ui + picture, name, middle, 48, this, getTxt(key), 24);
    made->setOnClickHandlerWithSound([this, apply, op, made = made.get()] { apply(*made, op, guild_.guild_id()); });
    return made;
  };
  apply_ = button("btn_green.png", "c00288", "btn_apply", proto::ApplyGuildReq::APPLY);
  cancel_ = button("btn_red.png", "c00289", "btn_cancel", proto::ApplyGuildReq::TAKE_BACK);
  tooLow_ = add_txt(22, getTxt("f00182", guild_.review_lv()), middle, 48, this, {.color = C3_RED1});
  updateStatus(guild.has_application());
}

// Shows the announcement's beginning, and all of it while a finger rests there.
void SociatySelectedBox::addAnnouncement() {
  constexpr size_t shown = 30;
  std::string text = guild_.guild_announcement().empty() ? getTxt("c00287") : guild_.guild_announcement();
  // Counts characters, not bytes, so that a cut never splits a letter of several bytes. A text of
  // exactly 30 is shown whole; one of 31 loses its last and gets the dots.
  bool cut = characterCount(text) > shown;
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30}, {kSize.width - 32, 88}, {0, 0});
  ground->setPosition(16, 86);
  addChild(ground);
  ground->addChild(createMMLabel(cut ? firstCharacters(text, shown) + "..." : text, 20, {12, 80},
                                 {.dimensions = {kSize.width - 56, 0}, .anchor = {0, 1}, .color = C3_WHITE2}));
  setPressTip(*ground, [text] { return make<TipText>(text, 320.f, 22.f); });
}

// Shows exactly one of three: the button to take back while an application waits, the red text
// when the level is too low, and otherwise the button to apply.
void SociatySelectedBox::updateStatus(bool waits) {
  // The level counts only where is_review() is false. A waiting application goes before it, so it
  // can be taken back at any level.
  bool tooLow = !waits && !guild_.is_review() && guild_.review_lv() > g_roleData->player.level;
  cancel_->setVisible(waits);
  apply_->setVisible(!waits && !tooLow);
  tooLow_->setVisible(tooLow);
}

// --- the strip

void SociatySelectedPanel::ctor(Size size, SociatySelectedBox::Apply apply) {
  apply_ = std::move(apply);
  setContentSize(size);
  strip_ = make<MMScrollPanel>(0.f, 0.f, size.width, size.height, false);
  addChild(strip_);
}

// Takes the guilds by value, as it filters them and then keeps them. If only applications differ
// from what is shown, the cards are updated in place; any other difference rebuilds the strip from
// its first step.
void SociatySelectedPanel::updateView(std::vector<proto::Guild> guilds, bool hideFull) {
  if (hideFull) {
    // A full guild to which the player has applied stays in view, or he could not take the
    // application back.
    std::erase_if(guilds,
                  [](auto& guild) { return !guild.has_application() && guild.member_number() >= guild.member_max(); });
  }
  // An application moves no card under the player's finger.
  auto isSame = [](const proto::Guild& a, proto::Guild b) {
    // The second guild is a copy, so its application can be set equal to the first's before all
    // the other fields are compared as bytes. A changed number of members therefore still counts
    // as a difference.
    b.set_has_application(a.has_application());
    return a.SerializeAsString() == b.SerializeAsString();
  };
  // Order does not matter here: the same guilds in another order leave the strip as it is. Cards
  // are then matched by guild id, since they are sorted and may be fewer than the guilds.
  if (std::is_permutation(guilds.begin(), guilds.end(), guilds_.begin(), guilds_.end(), isSame)) {
    for (auto& guild : guilds) {
      for (auto& card : cards_)
        if (card->guild() == guild.guild_id()) card->updateStatus(guild.has_application());
    }
    return;
  }
  // showMore() takes the number of cards as the index of the next guild, so they must be cleared
  // before it starts on the new list.
  cards_.clear();
  more_ = nullptr;
  strip_->clearListHdr();
  guilds_ = std::move(guilds);
  // Guilds with an application come first, then the lower rank, then the larger membership. A
  // guild of rank 5 that the player has applied to stands before one of rank 1 that he has not.
  std::stable_sort(guilds_.begin(), guilds_.end(), [](auto& a, auto& b) {
    return std::tuple(-a.has_application(), a.rank(), -a.member_number()) <
           std::tuple(-b.has_application(), b.rank(), -b.member_number());
  });
  showMore();
}

// Appends the next ten cards. The arrow is taken out first and added again behind them, so that it
// stays at the end of the strip.
void SociatySelectedPanel::showMore() {
  if (more_) strip_->removeContent(more_.get());
  more_ = nullptr;
  // With 25 guilds the successive calls end at 10, 20 and 25; the last one leaves no arrow.
  size_t end = std::min(guilds_.size(), cards_.size() + kStep);
  for (size_t i = cards_.size(); i < end; ++i) {
    cards_.push_back(make<SociatySelectedBox>(guilds_[i], apply_));
    strip_->addScrollNode(cards_.back(), i ? 12 : 0);
  }
  if (end == guilds_.size()) return;
  auto more = createButton(g_load_ui + "sociaty_next_arrow.png", "", {}, "btn_more");
  more->setAnchor(0, 0);
  more->setPosition(0, (height() - more->height()) / 2);
  more->setOnClickHandlerWithSound([this] { showMore(); });
  more_ = more;
  strip_->addScrollNode(more_, 24);
}

// --- founding

void SociatyCreateAlertPanel::ctor(std::function<void(const std::string&)> onOk) {
  constexpr Size size{600, 350};
  // Without a close button or closing by a click outside, the two answers are the ways out of this
  // dialog.
  MMDialog::ctor(size, getTxt("f00035"), {.closeButton = false, .closeOutside = false});
  const float middle = size.width / 2;
  auto cost =
      createContentNode({{.text = getTxt("c00279")},
                         {.text = g_dataManager->getVariables("GUILD_FOUNDING_COST"), .color = C3_GREEN, .gap = 4},
                         {.text = getTxt("c00280")}});
  cost->setAnchor(0.5f, 0.5f);
  cost->setPosition(middle, 240);
  addChild(cost);
  auto ground = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {14, 14, 14, 14}, {360, 52});
  ground->setPosition(middle, 180);
  addChild(ground);
  // One limit serves both for the hint in the field and for the length that it accepts.
  int longest = int(g_dataManager->getVariableInt("GUILD_NAME_LENGTH"));
  auto name =
      createMMTextField(24, getTxt("guild_name_length", longest), {middle - 165, 180}, longest, {0, 0.5f}, {330, 46});
  name->setName("input_name");
  addChild(name);
  auto found = [this, name = name.get(), onOk = std::move(onOk)] {
    // Trimmed before the check, so a name of nothing but spaces counts as empty. Both refusals
    // return before close() and leave the dialog open with what was typed.
    std::string text = trim(name->text());
    if (text.empty()) return g_alertManager->floatMsg(getTxt("c00283"), C3_YELLOW);
    if (!isReadableName(text)) {
      g_alertManager->popupMsg(getTxt("playerinfo_name_letters"));
      return;
    }
    onOk(text);
    close();
  };
  addAnswers(*this, {110, 70}, {"btn_ok", getTxt("c00282"), found}, {"btn_no", getTxt("f00014"), [this] { close(); }});
}

// --- the window

void SociatyList::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("c00271"));
  // Every card gets this callback by way of the panel, so all applications pass through apply()
  // below.
  panel_ = make<SociatySelectedPanel>(Size{kWindow.width - 60, SociatySelectedBox::kSize.height},
                                      [this](MMSButton& button, int op, int64_t guild) { apply(button, op, guild); });
  panel_->setPosition(30, 92);
  addChild(panel_);
  nothing_ = createMMLabel(getTxt("c00257"), 28, {kWindow.width / 2, 300}, {.color = C3_WHITE2});
  nothing_->setVisible(false);
  addChild(nothing_);
  buildSearch();
  buildFoot();
  addEventListener(GUILD_LIST_TOLD, this, &SociatyList::onTold);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &SociatyList::onPlayerChange);
  // Asked last, because onTold() uses the panel, the search button and the foot, which must exist
  // by then.
  g_guild->others.ask();
}

void SociatyList::buildSearch() {
  const float y = 498;
  add_txt(24, getTxt("c00272"), 40, y, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  auto ground = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {14, 14, 14, 14}, {380, 50}, {0, 0.5f});
  ground->setPosition(160, y);
  addChild(ground);
  key_ = createMMTextField(24, getTxt("c00277"), {176, y}, int(g_dataManager->getVariableInt("GUILD_NAME_LENGTH")),
                           {0, 0.5f}, {350, 46});
  key_->setName("input_key");
  addChild(key_);
  add_btn(g_load_ui + "btn_blue.png", "btn_search", 640, y, this, getTxt("c00278"))->setOnClickHandlerWithSound([this] {
    // Set before the request, as the answer to a search raises the same event as the full list and
    // onTold() has only this flag to tell them apart. An empty key leads back to the full list.
    isClickSearchBtn_ = !key_->text().empty();
    if (!isClickSearchBtn_) return g_guild->others.ask();
    proto::GuildListReq request;
    request.set_search_key(key_->text());
    g_guild->found.askFor(request);
  });
  backToList_ = add_btn(g_load_ui + "btn_green.png", "btn_list", 830, y, this, getTxt("c00276"));
  backToList_->setVisible(false);
  backToList_->setOnClickHandlerWithSound([this] {
    isClickSearchBtn_ = false;
    key_->setText("");
    g_guild->others.ask();
  });
}

void SociatyList::buildFoot() {
  const float y = 52;
  // Dashes stand in for the numbers until onTold() has the list.
  count_ = add_txt(24, getTxt("c00273") + "：--/--", 40, y, this, {.anchor = {0, 0.5f}});
  // The box filters nothing itself. It asks for the list again, and onTold() reads its state;
  // during a search the found guilds stay in view, since the flag is not touched.
  hideFull_ = make<MMCheckBox>(g_load_ui + "btn/ui_checkBox_bg.png", g_load_ui + "btn/ui_checkBox_bg1.png",
                               [](bool) { g_guild->others.ask(); });
  hideFull_->setName("check_full");
  hideFull_->setPosition(440, y);
  addChild(hideFull_);
  add_txt(24, getTxt("c00274"), 476, y, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  create_ = add_btn(g_load_ui + "btn/btn_gold.png", "btn_create", kWindow.width - 130, y, this, getTxt("c00275"));
  create_->setCoolTime(2);
  create_->setOnClickHandlerWithSound(
      [this] { make<SociatyCreateAlertPanel>([this](const std::string& name) { createStart(name); })->show(*this); });
}

// The count is that of all guilds, whatever a search has found.
void SociatyList::onTold() {
  backToList_->setVisible(isClickSearchBtn_);
  auto& guilds = (isClickSearchBtn_ ? g_guild->found : g_guild->others)->guilds();
  nothing_->setVisible(guilds.empty());
  panel_->updateView({guilds.begin(), guilds.end()}, hideFull_->getSelected());
  auto& all = g_guild->others->guilds();
  // Counted over others even while found is shown, since a search may leave out guilds that the
  // player has applied to.
  auto waiting = std::count_if(all.begin(), all.end(), [](auto& guild) { return guild.has_application() != 0; });
  count_->setText(getTxt("c00273") + "：" + toText(waiting) + "/" + g_dataManager->getVariables("GUILD_APPLICATIONS"));
}

// The player has founded a guild, or an officer has let him into one.
void SociatyList::onPlayerChange(const FieldChanges& changes) {
  // The id must have changed and be above zero, so a change to zero opens nothing.
  if (changes.has("guild_id") && g_roleData->player.guild_id > 0)
    g_functionType->openUIById(FunctionType::FRACTION_TYPE);
}

// --- applications

void SociatyList::apply(MMSButton& button, int op, int64_t guild) {
  // Only a new application can be held up by this check; taking one back goes straight to the
  // server.
  if (op == proto::ApplyGuildReq::APPLY && !g_roleData->isAllowApplySociaty()) return askToForce();
  proto::ApplyGuildReq request;
  request.set_op(op);
  request.set_guild_id(guild);
  spend<proto::ApplyGuildRes>(button, request, this, {});
}

// Offers to end the wait at a price. Agreeing sends no application: after the message the player
// has to press the guild's button again.
void SociatyList::askToForce() {
  auto force = [this] {
    g_socketManager->request<proto::ForceApplicationRes>(
        proto::ForceApplicationReq(), this,
        [](const proto::ForceApplicationRes&) { g_alertManager->floatMsg(getTxt("guild_wait_over"), C3_YELLOW); });
  };
  MMAlert::show(getTxt("c00258") + g_dataManager->getVariables("FORCE_APPLICATION_COST") + getTxt("c00259"),
                {.ok = force, .isCancel = true, .target = this});
}

void SociatyList::createStart(const std::string& name) {
  proto::CreateGuildReq request;
  request.set_guild_name(name);
  // Uses the window's own button, because the dialog that supplied the name closes right after
  // this call. The reply needs no handling here: the new guild_id reaches onPlayerChange().
  spend<proto::CreateGuildRes>(*create_, request, this, {});
}

}  // namespace zaro
