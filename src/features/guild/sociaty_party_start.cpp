/*
 * Shows a running banquet: who sits at the table, what the meal is worth by now, who added
 * ingredients and how long it lasts. All of it is drawn from g_guild->party in onTold(), which
 * runs on news about the party or the hall; the name of the host comes from the hall. The first
 * run also starts a clock that ticks each second. Inviting and adding ingredients just send
 * something out, and their effect shows when the next record arrives. The window ends through
 * end(), either by the clock or by a push that calls the banquet off.
 */
#include "features/guild/sociaty_party_start.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/rich_text.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/guild_open.h"
#include "shell/share_words.h"
#include "shell/system_event_manager.h"
#include "tables/banquets.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/mm_alert.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{1040, 604};
constexpr float kRight = 820;  // the middle of the column beside the table
constexpr int kShownCooks = 4;

// --- a seat

void SociatyPartyStartHeroBox::ctor(std::function<void()> invite) {
  invite_ = add_btn(g_load_ui + "sociaty/sociaty_start_btn_yaoqing.png", "btn_invite", 0, 0, this);
  auto plus =
      createSprite(g_load_ui + "sociaty/sociaty_start_btn_yaoqing2.png", invite_->width() / 2, invite_->height() / 2);
  invite_->addChild(plus);
  breath(plus.get(), {.forever = true});
  invite_->setOnClickHandlerWithSound(std::move(invite));
}

void SociatyPartyStartHeroBox::updateData(const proto::BanquetGuest* guest, bool isHost) {
  // An unchanged guest is left alone, so his picture isn't rebuilt with each record. A new level
  // or avatar by itself therefore doesn't show while he keeps the seat.
  if (guest && guest->id() == guest_ && isHost == isHost_) return;
  // 0 stands for a free seat, and SociatyPartyStartPanel::update() searches for it.
  guest_ = guest ? guest->id() : 0;
  isHost_ = isHost;
  if (occupied_) occupied_->removeFromParent();
  occupied_ = nullptr;
  invite_->setVisible(!guest);
  if (!guest) return;
  occupied_ = make<Node>();
  auto head = make<MMPlayerHeadBox>(guest->avatar(), guest->avatar_type(), guest->level());
  head->setScale(0.86f);
  occupied_->addChild(head);
  occupied_->addChild(
      createMMLabel(guest->name(), 22, {0, 68}, {.color = isHost ? C3_GREEN : C3_WHITE, .maxWidth = 150}));
  addChild(occupied_);
}

// --- the table

std::vector<Vec2> SociatyPartyStartPanel::getPosList(int capacity) {
  // One place for each seat, in the panel's own coordinates. The order is the order in which seats
  // are filled. An unknown capacity gives an empty list, and update() then hides all seats.
  switch (capacity) {
    case 6: return {{160, 380}, {400, 380}, {500, 230}, {400, 70}, {160, 70}, {80, 230}};
    case 5: return {{280, 230}, {160, 380}, {400, 380}, {500, 230}, {400, 70}};
    case 4: return {{160, 380}, {400, 380}, {400, 70}, {160, 70}};
    case 3: return {{280, 380}, {400, 70}, {160, 70}};
    case 2: return {{280, 380}, {280, 70}};
    case 1: return {{80, 230}};
    default: return {};
  }
}

void SociatyPartyStartPanel::ctor(std::function<void()> invite) {
  setContentSize(kSize);
  auto table = createScale9Sprite(g_load_ui + "sociaty_party_table.png", {0, 0, 0, 0}, {400, 260});
  table->setPosition(285, 220);
  // The table lies at -2, the meal at -1 and the seats at the default 0, so the meal stands on the
  // table and the guests are in front of both.
  addChild(table, -2);
  for (size_t i = 0; i < seats_.size(); ++i) {
    seats_[i] = make<SociatyPartyStartHeroBox>(invite);
    addChild(seats_[i]);
  }
}

// Who stays keeps his seat, and who comes takes the first free one.
void SociatyPartyStartPanel::update(const proto::BanquetRes& detail, int capacity, const std::string& host) {
  auto& guests = detail.member_infos();
  auto places = getPosList(capacity);
  // Those who left are cleared out before anybody is seated, so a newcomer can take a place that
  // became free in the same record. With A, B, C seated and A, C, D reported, B's seat is emptied
  // here and D gets it below, while A and C don't move.
  for (size_t i = 0; i < seats_.size(); ++i) {
    seats_[i]->setVisible(i < places.size());
    if (i < places.size()) seats_[i]->setPosition(places[i]);
    if (std::ranges::none_of(guests, [&](auto& guest) { return guest.id() == seats_[i]->guest(); }))
      seats_[i]->updateData(nullptr);
  }
  for (auto& guest : guests) {
    auto seat = std::ranges::find(seats_, guest.id(), &SociatyPartyStartHeroBox::guest);
    // A guest who has no seat yet gets the first with id 0. If there is none, he is left out.
    if (seat == seats_.end()) seat = std::ranges::find(seats_, 0, &SociatyPartyStartHeroBox::guest);
    // The hall names the host by nickname, not by id, so the names are compared.
    if (seat != seats_.end()) (*seat)->updateData(&guest, guest.name() == host);
  }
  // From here on it is about the meal, which is loaded anew just when the kind of banquet changes.
  if (detail.mode() == shownMode_) return;
  shownMode_ = detail.mode();
  if (meal_) meal_->removeFromParent();
  std::string name = detail.mode() == proto::Banquet::SMALL ? "party_inside_chicken" : "party_inside_pig";
  meal_ = make<Armature>();
  meal_->load("assets/effect1/" + name + "/" + name);
  meal_->play("effect", Armature::Loop::Forever);
  meal_->setScale(float(g_dataManager->getEffectScale(name)));
  meal_->setPosition(285, 220);
  addChild(meal_, -1);
}

// The position is in the panel's coordinates, not the window's; empty if the guest has no seat.
std::optional<Vec2> SociatyPartyStartPanel::seatOf(int64_t guest) const {
  for (auto& seat : seats_)
    if (seat->guest() == guest) return seat->position();
  return {};
}

// --- the window

void SociatyPartyStart::ctor(const OpenArgs& data) {
  GuildUI::ctor(data, kWindow, getTxt("x04016"));
  panel_ = make<SociatyPartyStartPanel>([this] { invite(); });
  panel_->setPosition(30, 56);
  addChild(panel_);
  auto cook = add_btn(g_load_ui + "sociaty/sociaty_start_btn_addliao.png", "jiangliao", 315, 276, this);
  cook->setScale(0.72f);
  cook->setPosition(315, 196);
  cook->setOnClickHandlerWithSound([this, cook = cook.get()] { addIngredient(*cook); });
  buildLog();
  status_ = add_txt(24, "", 315, 36, this);

  g_socketListener->addEventListener<proto::BanquetOffNtf>(this, &SociatyPartyStart::onCancelParty);
  addEventListener(GUILD_PARTY_CHANGE, this, &SociatyPartyStart::onTold);
  addEventListener(GUILD_HALL_TOLD, this, &SociatyPartyStart::onTold);  // which tells the host
  // A party that is already known is shown at once; otherwise the answer arrives through the
  // listeners above.
  if (g_guild->party) onTold();
  else g_guild->party.ask();
}

void SociatyPartyStart::onTold() {
  const proto::BanquetRes& party = *g_guild->party;
  // A record with mode 0 borrows the row of mode 1. partyModel_ must be set before the calls
  // below, which take capacity, duration and energy from it.
  partyModel_ = g_dataManager->getRow("guild_picnic_info", std::max(party.mode(), 1), "mode");
  panel_->update(party, int(partyModel_.integer("capacity")), host());
  // cooked_ is negative until the first record. If that one reports 3 ingredients, they count as
  // old and nothing is animated; a later record with 4 sets `more`.
  bool isFirst = cooked_ < 0, more = !isFirst && party.cook_count() > cooked_;
  cooked_ = party.cook_count();
  updateGetShow(more);
  updateLogShow();
  if (more) showPartyJialiaoEff();
  // The clock is started once. Without this return each record would add another one.
  if (!isFirst) return;
  // Fills the line at once, as the clock's first tick comes a second later. A time already past is
  // shown as zero, and the tick then ends the banquet.
  status_->setText(getTxt("x04010", getTimeStr5(std::max<int64_t>(getLeftSeconds(), 0))));
  schedule([this] { updateLeftSecondsShow(); }, 1);
}

void SociatyPartyStart::buildLog() {
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {30, 30, 30, 30}, {390, 470}, {0.5f, 0});
  ground->setPosition(kRight, 40);
  addChild(ground);
  add_txt(26, getTxt("x04015"), kRight - 20, 466, this, {.anchor = {1, 0.5f}});
  add_img(g_load_ui + "img/costIcon2.png", "", kRight + 8, 466, this);
  gain_ = add_txt(32, "", kRight + 36, 466, this, {.anchor = {0, 0.5f}});
  add_img(g_load_ui + "gameAlertPanelLine.png", "", kRight, 430, this)->setScaleX(0.9f);
  add_txt(24, getTxt("x04014"), kRight, 400, this, {.color = C3_GOLD});
}

// Finds the creator's name by the table that was asked about. If the hall doesn't list that table,
// the field of the default instance is returned: it lives as long as the program, so the reference
// stays valid.
const std::string& SociatyPartyStart::host() const {
  for (auto& party : g_guild->hall->guild().picnics())
    if (party.idx() == g_guild->party.question().picnic_idx()) return party.creator();
  return proto::Banquet::default_instance().creator();
}

// The extra from the guild's research, or 0 while no hall is running.
int SociatyPartyStart::research() const {
  auto* hall = ConsortiaScene::running();
  return hall ? hall->getPartyExtraAddNum(g_guild->party->mode()) : 0;
}

int64_t SociatyPartyStart::perIngredient() const { return energyOfIngredient(partyModel_, research()); }

void SociatyPartyStart::updateGetShow(bool animated) {
  const proto::BanquetRes& party = *g_guild->party;
  bool isHost = host() == g_roleData->player.nickname;
  // A sated player gains nothing from this banquet, however much is cooked.
  int64_t all = party.sated() ? 0 : energyOfBanquet(partyModel_, isHost, party.cook_count(), research());
  gain_->setText("+" + toText(all));
  gain_->setColor(party.sated() ? C3_RED1 : party.cook_count() > 0 ? C3_GREEN : C3_WHITE);
  if (!animated || party.sated()) return;
  breath(gain_.get(), {.duration = 0.4f});
  // Shows the worth of a single ingredient, even if the count rose by more than one since the last
  // record. The text rises and fades for a second and then removes itself.
  auto more = add_txt(26, "+" + toText(perIngredient()), kRight + 140, 466, this, {.color = C3_GREEN});
  more->runAction(act::sequence({act::spawn({act::moveBy(1, {0, 30}), act::fadeOut(1)}), act::removeSelf()}));
}

// The latest on top.
void SociatyPartyStart::updateLogShow() {
  if (log_) log_->removeFromParent();
  std::vector<RichPart> parts;
  auto& cooks = g_guild->party->cook_records();
  // New records are at the end, so the loop runs backwards over the last four: of 10 it takes 9
  // down to 6, of 2 just 1 and 0, as the lower bound can't fall below 0.
  for (int i = cooks.size() - 1; i >= std::max(0, cooks.size() - kShownCooks); --i) {
    parts.push_back({.text = cooks[i], .color = {255, 109, 69}});
    parts.push_back({.text = getTxt("x04013", "", ""), .color = {253, 254, 255}});
    // The records hold no amounts, so each line shows what an ingredient is worth at present.
    parts.push_back({.text = "+" + toText(perIngredient()) + "\n", .color = C3_GREEN});
  }
  if (parts.empty()) parts.push_back({.text = getTxt("x04028"), .color = C3_GRAY});
  log_ = make<RichText>(parts, 340.f, 10.f);
  log_->setAnchor(0.5f, 1);
  log_->setPosition(kRight, 372);
  addChild(log_);
}

int64_t SociatyPartyStart::getLeftSeconds() const {
  // Start plus duration minus the present: started at 1000 with a duration of 600, 100 are left at
  // 1500. The result is negative once the time has passed.
  return g_guild->party->created() + partyModel_.integer("duration") - g_timeManager->getTime();
}

// When the time is up, the table is free for the next banquet.
void SociatyPartyStart::updateLeftSecondsShow() {
  int64_t left = getLeftSeconds();
  if (left > 0) return status_->setText(getTxt("x04010", getTimeStr5(left)));
  end();
}

void SociatyPartyStart::end() {
  // Has to be asked before onCloseHandler(), after which this window is no longer the first one.
  bool isLookedAt = g_systemEventManager->getFirstUI() == this;
  g_alertManager->floatMsg(getTxt("x04025"));
  onCloseHandler();
  // The list of banquets opens for the same table, but not if the player had another window in
  // front.
  if (isLookedAt) g_systemEventManager->openUI(UI_SOCIATY_PARTY, g_guild->party.question().picnic_idx());
}

// --- what one can do at the table

void SociatyPartyStart::addIngredient(MMSButton& button) {
  if (getLeftSeconds() < 0) return g_alertManager->floatMsg(getTxt("x04011"));
  // The row limits how many ingredients a banquet takes from all guests together.
  if (g_guild->party->cook_count() >= partyModel_.integer("cooking_count"))
    return g_alertManager->floatMsg(getTxt("x04018"));
  // A sated player gets a different question, with the same cost and worth filled in.
  std::string question = getTxt(g_guild->party->sated() ? "guild_party_sated_cook" : "x04017",
                                partyModel_.text("cooking_cost"), perIngredient());
  if (int extra = research(); extra > 0) question += getTxt("x04030", extra);
  MMAlert::show(question, {.ok =
                               [this, &button] {
                                 // Built when the player agrees, so it names the table that is
                                 // asked about at that moment.
                                 proto::AddIngredientReq request;
                                 request.set_picnic_idx(g_guild->party.question().picnic_idx());
                                 // Marks that the player himself has cooked. showPartyJialiaoEff()
                                 // uses the mark up when a record with a higher count comes in.
                                 spend<proto::AddIngredientRes>(
                                     button, request, this,
                                     [this](const proto::AddIngredientRes&) { cooksHimself_ = true; });
                               },
                           .isCancel = true,
                           .target = this});
}

void SociatyPartyStart::showPartyJialiaoEff() {
  // The middle of the meal in the window's coordinates: the panel stands at 30, 56 and the meal
  // within it at 285, 220.
  constexpr Vec2 pot{315, 276};
  float wait = 0;
  // The mark is cleared as it is read, so one ingredient gives one effect at the player's seat. If
  // he has no seat, it is not touched.
  if (auto seat = panel_->seatOf(g_roleData->player.id); seat && std::exchange(cooksHimself_, false)) {
    // Played on the panel, because seatOf() answers in its coordinates, while the effects over the
    // pot belong to the window.
    playEffect(*panel_, "train_icon_effect", "effect", *seat + Vec2{70, 0}, 5);
    wait = 0.3f;
  }
  // Three effects, 0.3 seconds apart: at 0, 0.3 and 0.6, or at 0.3, 0.6 and 0.9 if the one at the
  // seat goes first.
  for (Vec2 at : {Vec2{-60, 10}, {0, 30}, {60, 10}}) {
    performWithDelay([this, to = pot + at] { playEffect(*this, "train_icon_effect", "effect", to, 5); }, wait);
    wait += 0.3f;
  }
}

void SociatyPartyStart::invite() {
  if (getLeftSeconds() < 0) return g_alertManager->floatMsg(getTxt("x04011"));
  shareWords(getTxt("x04012"), proto::ChatLine::GUILD, [] { g_alertManager->floatMsg(getTxt("x04027")); });
}

void SociatyPartyStart::onCancelParty(const proto::BanquetOffNtf& push) {
  // The push can be about another table of the hall, which doesn't concern this window.
  if (push.idx() == g_guild->party.question().picnic_idx()) end();
}

}  // namespace zaro
