/*
 * Builds what stands in the guild's hall and answers taps on it. createBuild picks the class from
 * the `entry` column; the shared ctor then places the picture, animation, plate and red point. A
 * tap reaches onClick, which checks the unlock level and hands over to the virtual onOpen, where
 * buildings, tables and the board differ. Tables read their banquet from the scene at each use and
 * keep only what they display, so updateState has to run whenever the hall's data changes. The
 * board keeps the text it last showed and compares it with the guild's in refresh.
 */
#include "features/guild/consortia_build.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guild/announcement_panel.h"
#include "features/guild/consortia_scene.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/store_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/chat_bubble.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

// Depths of a building's children: the picture lies lowest, then plate and name, and the red point
// above the rest.
enum Depth { kDisplay = -19, kPlate = -10, kName = -9, kOver = 10, kRed = 20 };
constexpr ActionTag kPulse;

Ref<ConsortiaBuild> createBuild(ConsortiaScene* hall, const Row& info, const Row& look) {
  switch (info.integer("entry")) {
    case ConsortiaBuild::Table1:
    case ConsortiaBuild::Table2:
    case ConsortiaBuild::Table3: return make<ConsortiaBuildParty>(hall, info, look);
    case ConsortiaBuild::Board: return make<ConsortiaBuildClipboard>(hall, info, look);
    default: return make<ConsortiaBuild>(hall, info, look);
  }
}

static Ref<Armature> createLoop(const std::string& name) {
  auto armature = make<Armature>();
  armature->load("assets/effect1/" + name + "/" + name);
  armature->play("effect", Armature::Loop::Forever);
  armature->setScale(float(g_dataManager->getEffectScale(name)));
  return armature;
}

// --- any building

void ConsortiaBuild::ctor(ConsortiaScene* hall, const Row& info, const Row& look) {
  // An ordinary method, so initNameLabel below reaches the subclass's override: tables get no
  // plate at all, the board a slightly higher one.
  MMNode::ctor();
  hall_ = hall;
  info_ = info;
  setName("build_" + info.text("entry"));
  setPosition(float(info.integer("location_x")), float(info.integer("location_y")));
  display_ = make<Node>();
  addChild(display_, kDisplay);
  if (look.integer("image_id") > 0) {
    picture_ = createSprite(g_load_ui + "consortia/" + look.text("image_id") + ".png", 0, 0, {0.5f, 0});
    display_->addChild(picture_);
  }
  // The node itself is an area around its foot, for scripts and guides.
  setAnchor(0.5f, 0);
  // At least 150 high, even with a small picture or none. Without a picture the width is 0, and
  // only the extra margins of hits() leave room for a finger at the sides.
  setContentSize({picture_ ? picture_->width() : 0, std::max(150.f, picture_ ? picture_->height() : 0)});
  // display_ was added before the width was known. It moves to the middle now, over the foot;
  // plate and name come later and read width() themselves.
  for (auto& child : children()) child->setX(width() / 2);
  if (look.integer("action_id") > 0) display_->addChild(createLoop(look.text("action_id")));
  initNameLabel();
  display_->setGrey(isLocked());
  if (plate_) plate_->setGrey(isLocked());
  onTimeChange();
  // The scene's updateRedBtn passes over buildings that don't exist yet, so each one has to fetch
  // its own state here. The conditions match the ones there, except that the scene also counts
  // guild war news for the wharf.
  const GameBtnDataManager& server = g_roleData->btnDataManager;
  if (entry() == MainHall) showRedPoint(server.get(RedPointOf::GuildApplications) == 1);
  if (entry() == Camp) showRedPoint(server.get(RedPointOf::GuildCamp) > 0);
  if (entry() == Wharf) showRedPoint(server.isShowSpardaRedPoint());
}

void ConsortiaBuild::addPlate(float offset) {
  // The height is capped so that the name of a tall building stays near it. With offset -50, a
  // picture 200 high gives 215 - 50 = 165, one of 400 gives 300 - 50 = 250.
  float top = std::min(300.f, height() + 15) + offset;
  name_ = createMMLabel(info_.text("name"), 26, {width() / 2, top});
  auto plate = createScale9Sprite(g_load_ui + "wonderTabImg1.png", {20, 10, 20, 10}, {name_->width() + 70, 42});
  plate->setPosition(width() / 2, top);
  plate_ = plate;
  addChild(plate_, kPlate);
  addChild(name_, kName);
}

// May be called again and again: the old point goes first, so there is at most one. It sits right
// of the name, or on top in the middle where a building has no name.
void ConsortiaBuild::showRedPoint(bool shown) {
  if (redPoint_) redPoint_->removeFromParent();
  redPoint_ = nullptr;
  if (!shown) return;
  Vec2 at = name_ ? name_->position() + Vec2{name_->width() / 2 + 14, 10} : Vec2{width() / 2, height()};
  redPoint_ = createSprite(g_load_ui + "game_btn_alert_img.png", at.x, at.y);
  addChild(redPoint_, kRed);
}

// Also puts the plain light back after the pulse of setFocus has left the picture at some tint in
// between.
void ConsortiaBuild::onTimeChange() {
  if (picture_) picture_->setColor(hall_->darkColor);
}

bool ConsortiaBuild::isLocked() const { return g_guild->guild().level() < info_.integer("unlock_level"); }

// `point` is in the map's coordinates, like x() and y(). As the anchor is the middle of the foot,
// half the width counts to each side: 200 wide with 30 extra reaches 130 left and right.
bool ConsortiaBuild::hits(Vec2 point, float extraTop, float extraSide) const {
  return std::abs(point.x - x()) <= width() / 2 + extraSide && point.y >= y() && point.y < y() + height() + extraTop;
}

// Signs may hang outside the building's own area, so both are compared in world coordinates.
bool ConsortiaBuild::covers(const Node& sign, Vec2 point) const {
  return sign.worldRect().contains(parent()->toWorld(point));
}

// Undoes the former focus in either case before a new one starts; otherwise a second focus would
// begin from a half finished scale or tint. Focused, the building shrinks from 1.2 to its size and
// its picture pulses between the hall's light and half of it.
void ConsortiaBuild::setFocus(bool focused, Vec2) {
  display_->stopAllActions();
  display_->setScale(1);
  // Stopped by its tag, so that other actions of the picture go on.
  if (picture_) picture_->stopActionByTag(kPulse);
  onTimeChange();
  if (!focused) return;
  display_->setScale(1.2f);
  display_->runAction(act::ease(Ease::SineOut, act::scaleTo(0.3f, 1)));
  if (!picture_) return;
  Color light = hall_->darkColor, dim{uint8_t(light.r / 2), uint8_t(light.g / 2), uint8_t(light.b / 2)};
  picture_->runAction(act::repeatForever(act::sequence({act::tintTo(0.85f, dim), act::tintTo(0.85f, light)})))
      ->setTag(kPulse);
}

// Virtual dispatch to onOpen means that tables and the board pass the same level check before they
// do their own thing. The wharf has a locked message of its own, which takes only the level.
void ConsortiaBuild::onClick(Vec2) {
  g_mediaManager->playEffect("GameCommonBtnClick");
  if (!isLocked()) return onOpen();
  int64_t level = info_.integer("unlock_level");
  g_alertManager->floatMsg(entry() == Wharf ? getTxt("x04018000", level) : getTxt("x04001", info_.text("name"), level));
}

void ConsortiaBuild::onOpen() {
  auto open = [](int function, const OpenArgs& data = {}) { g_functionType->openUIByIdNotCheck(function, data); };
  switch (entry()) {
    case MainHall: return open(Sociaty_Main_Hall);
    case Training: return open(Sociaty_Train);
    case Camp: return open(Sociaty_Camp);
    case Shop: g_functionType->openPlayerShop(Sociaty_Shop, {.shopType = STORE_TYPE_SOCIATY}); return;
    case Wharf:
      if (g_roleData->player.guild_id <= 0) return g_alertManager->floatMsg(getTxt("x05010"));
      return open(FunctionType::Sociaty_Wharf2);
    case Research: return open(Sociaty_Research, info_.text("name"));
    case BanquetHall:
      // A guest is led to his own table first. Only then comes the free table with the lowest
      // index, and the message if none is free. No `here` is passed, so even his own table is
      // asked about before it opens.
      if (goToOwnParty(this)) return;
      if (auto* table = hall_->getNoPartyBuild())
        return g_systemEventManager->openUI(UI_SOCIATY_PARTY, table->getIdx());
      return g_alertManager->floatMsg(getTxt("x04008"));
    case Nobility: return open(Sociaty_RANK);
    default: return;
  }
}

// --- banquet tables

void ConsortiaBuildParty::ctor(ConsortiaScene* hall, const Row& info, const Row& look) {
  // The base has to come first: seats and bar are placed by the width and height it sets.
  ConsortiaBuild::ctor(hall, info, look);
  seatRow_ = make<Node>();
  seatRow_->setPosition(width() / 2, height() + 25);
  addChild(seatRow_, kOver);
  bar_ = make<MMProcessBar>(g_load_ui + "guild_party_progress_bg.png", g_load_ui + "guild_party_progress.png");
  bar_->setScale(0.5f);
  bar_->setPosition(width() / 2, height() - 10);
  addChild(bar_, kOver);
  updateState();
}

// Looked up anew each time, null when the hall lists no banquet for this table.
const proto::Banquet* ConsortiaBuildParty::party() const { return hall_->partyAt(getIdx()); }

Row ConsortiaBuildParty::mode() const {
  return party() && party()->mode() > 0 ? g_dataManager->getRow("guild_picnic_info", party()->mode(), "mode") : Row();
}

// A row from mode() implies that party() isn't null. Created at 1000 with a duration of 600, a
// banquet has 400 left at 1200; without a banquet the answer is 0.
int64_t ConsortiaBuildParty::getLeftSeconds() const {
  Row row = mode();
  return row ? party()->created() + row.integer("duration") - g_timeManager->getTime() : 0;
}

// Brings the table in line with the hall's data and may be called at any time. The clock stops
// first, or each call would add another one. Past the check of the time left, both party() and
// mode() are there.
void ConsortiaBuildParty::updateState() {
  stopAllActions();  // the clock
  if (getLeftSeconds() <= 0) return notPartyShow();
  const proto::Banquet* now = party();
  // The sign invites only a player who sits at no table. That takes all tables of the scene, so
  // the call from ctor can't tell yet and the scene calls again when they stand.
  showJoinEffect(now->seat_free() > 0 && !hall_->getMyPartyBuild());

  if (line_) line_->removeFromParent();
  line_ = createContentNode({{.text = now->creator(), .color = C3_YELLOW_GOLD}, {.text = getTxt("x04029")}});
  line_->setAnchor(0.5f, 0.5f);
  line_->setPosition(width() / 2, -14);
  addChild(line_, kOver);
  // The meal is rebuilt only for another mode, so news about guests doesn't restart its animation.
  if (now->mode() != shownMode_) {
    if (meal_) meal_->removeFromParent();
    shownMode_ = now->mode();
    meal_ = createLoop(shownMode_ == 1 ? "gulid_party_chicken" : "gulid_party_pig");
    meal_->setPosition(0, 112);
    // Multiplied, as createLoop has already set the effect's own scale.
    meal_->setScale(meal_->scale() * 0.6f);
    display_->addChild(meal_);
  }
  seatRow_->removeAllChildren();
  const int capacity = int(mode().integer("capacity"));
  constexpr float icon = 36, step = icon + 3;
  for (int i = 0; i < capacity; ++i) {
    // Centres the row on the node: with 4 seats and a step of 39 they stand at -58.5, -19.5, 19.5
    // and 58.5.
    auto seat = createSprite(g_load_ui + "guild_party_role.png", (float(i) - float(capacity - 1) / 2) * step);
    seat->setScale(icon / std::max(seat->width(), 1.f));
    // Free seats are the grey ones at the right end: of 5 with 2 free, numbers 3 and 4.
    seat->setGrey(i >= capacity - now->seat_free());
    seatRow_->addChild(seat);
  }
  bar_->setVisible(true);
  // Fills the bar at once; the schedule would leave it stale for the first second.
  onUpdateTime();
  schedule([this] { onUpdateTime(); }, 1);
}

// Runs each second and clears the table by itself when the time is up, without waiting for news of
// the hall.
void ConsortiaBuildParty::onUpdateTime() {
  int64_t left = getLeftSeconds();
  if (left <= 0) {
    stopAllActions();
    return notPartyShow();
  }
  bar_->setText(getTimeStr5(left), 26);
  // Fills as time passes: 150 left of 600 gives 0.75. The lower limit of 1 keeps a duration of 0
  // from dividing by zero.
  bar_->setProgress2(1 - float(left) / float(std::max<int64_t>(mode().integer("duration"), 1)));
}

void ConsortiaBuildParty::notPartyShow() {
  showJoinEffect(false);
  if (meal_) meal_->removeFromParent();
  if (line_) line_->removeFromParent();
  meal_ = nullptr;
  line_ = nullptr;
  // Without this, a next banquet of the same mode would look unchanged to updateState and get no
  // meal.
  shownMode_ = 0;
  seatRow_->removeAllChildren();
  bar_->setVisible(false);
}

void ConsortiaBuildParty::showJoinEffect(bool shown) {
  if (join_) join_->removeFromParent();
  join_ = nullptr;
  if (!shown) return;
  join_ = make<Node>();
  join_->setName("party_join");
  join_->setPosition(width() / 2, height());
  join_->addChild(createSprite(g_load_ui + "guild_party_join_txt.png", 0, 130));
  join_->addChild(createSprite(g_load_ui + "guild_party_join_tip.png", 0, 75));
  join_->runAction(act::repeatForever(act::sequence({act::moveBy(1, {0, 24}), act::moveBy(1, {0, -24})})));
  addChild(join_, kOver);
}

// The two pictures of the join sign take taps too, tested one by one because their parent has no
// size set. A running banquet also gets wider margins than an empty table.
bool ConsortiaBuildParty::collicDisplay(Vec2 point) const {
  if (join_ && std::ranges::any_of(join_->children(), [&](auto& sign) { return covers(*sign, point); })) return true;
  bool running = getLeftSeconds() > 0;
  return hits(point, running ? 50 : 0, running ? 60 : 30);
}

static void lookAtParty(int index, std::function<void()> then) {
  proto::BanquetReq request;
  request.set_picnic_idx(index);
  g_guild->party.askFor(request, std::move(then), [] { g_alertManager->floatMsg(getTxt("x04009")); });
}

void openParty(int index) {
  lookAtParty(index, [] { g_systemEventManager->openUI(UI_SOCIATY_PARTYSTART); });
}

// True means that the tap is dealt with, even if the player is only being asked; the caller must
// then stop. False means that he sits nowhere or that the hall isn't the running scene.
bool goToOwnParty(Node* asker, int here) {
  auto* hall = ConsortiaScene::running();
  auto* mine = hall ? hall->getMyPartyBuild() : nullptr;
  if (!mine) return false;
  // The callback below takes the index rather than the table, which may be gone by the time the
  // player answers.
  int index = mine->getIdx();
  if (index == here) openParty(index);
  else MMAlert::show(getTxt("x04019"), {.ok = [index] { openParty(index); }, .isCancel = true, .target = asker});
  return true;
}

// The order matters: one's own table comes before all else, then a table without a banquet, where
// one can be started, then a full one. Only what is left asks for the details and tries for a
// seat.
void ConsortiaBuildParty::onOpen() {
  if (goToOwnParty(this, getIdx())) return;
  if (getLeftSeconds() <= 0) return g_systemEventManager->openUI(UI_SOCIATY_PARTY, getIdx());
  if (party()->seat_free() <= 0) return g_alertManager->floatMsg(getTxt("x04026"));
  // The hall may be left before the answer comes, hence the weak reference.
  lookAtParty(getIdx(), [self = Weak<ConsortiaBuildParty>(this)] {
    if (!self) return;
    auto sit = [self = self.get()] { self->sitDown(); };
    if (!g_guild->party->sated()) return sit();
    MMAlert::show(getTxt("guild_party_sated"), {.ok = sit, .isCancel = true, .target = self.get()});
  });
}

void ConsortiaBuildParty::sitDown() {
  proto::JoinBanquetReq request;
  request.set_picnic_idx(getIdx());
  // Once seated, the player sees the banquet through openParty, which asks for its details afresh.
  // Only a failure marked `lost` gets a message here.
  g_socketManager->request<proto::JoinBanquetRes>(
      request, this, [index = getIdx()](const proto::JoinBanquetRes&) { openParty(index); },
      [](const RequestFailure& failure) {
        if (failure.lost) g_alertManager->floatMsg(getTxt("x04007"));
      });
}

// --- the board

void ConsortiaBuildClipboard::ctor(ConsortiaScene* hall, const Row& info, const Row& look) {
  ConsortiaBuild::ctor(hall, info, look);
  onOpen();
}

// Shows the announcement now, and again every half minute.
void ConsortiaBuildClipboard::onOpen() {
  // A tap starts the half minute over instead of adding a second schedule.
  stopAllActions();
  showBubble();
  schedule([this] { showBubble(); }, 30);
}

void ConsortiaBuildClipboard::showBubble() {
  constexpr float seconds = 10, width = 300;
  // A bubble still on show just gets its ten seconds again. Otherwise onDone has cleared bubble_
  // and a new one is made.
  if (bubble_) return bubble_->freshShowTime(seconds);
  said_ = g_guild->guild().guild_announcement();
  std::vector<ContentItem> lines{{.text = said_.empty() ? getTxt("x04021") : said_, .fontSize = 26, .width = width}};
  if (g_guild->isOfficer())
    lines.push_back({.text = getTxt("x04022"), .fontSize = 20, .color = C3_GRAY, .width = width});
  bubble_ = make<MMChatBubble>();
  // `this->width()` is the building's; the bare name is the constant above.
  bubble_->show2(this, lines, this->width() / 2, height() - 8,
                 {.seconds = seconds, .style = 2, .arrow = 1, .onDone = [this] { bubble_ = nullptr; }});
  bubble_->setScale(0);
  bubble_->runAction(act::ease(Ease::SineOut, act::scaleTo(0.3f, 1)));
}

bool ConsortiaBuildClipboard::collicDisplay(Vec2 point) const {
  return ConsortiaBuild::collicDisplay(point) || (bubble_ && covers(*bubble_, point));
}

// The bubble is told apart by height alone, more than 150 above the foot. A touch there doesn't
// make the board bounce, but losing the focus is always passed on.
void ConsortiaBuildClipboard::setFocus(bool focused, Vec2 point) {
  if (!focused || !inBubble(point)) ConsortiaBuild::setFocus(focused, point);
}

void ConsortiaBuildClipboard::onClick(Vec2 point) {
  if (!inBubble(point)) return ConsortiaBuild::onClick(point);
  g_mediaManager->playEffect("GameCommonBtnClick");
  if (!g_guild->isOfficer()) return;
  make<SociatyMainAnnouncementPanel>(said_.empty() ? getTxt("x04021") : said_, [this](const std::string& text) {
    changeAnnouncement(text);
  })->show(*g_LayerManager->alertLayer, this);
}

void ConsortiaBuildClipboard::changeAnnouncement(const std::string& text) {
  proto::AnnouncementReq request;
  request.set_announcement(text);
  // said_ stays as it is here; refresh takes the new text once the guild's data has it.
  g_socketManager->request<proto::AnnouncementRes>(
      request, this, [](const proto::AnnouncementRes&) { g_alertManager->floatMsg(getTxt("x04023")); });
}

// An unchanged text leaves the bubble alone. For a new one bubble_ must be cleared first, or
// showBubble would only prolong the old bubble.
void ConsortiaBuildClipboard::refresh() {
  if (said_ == g_guild->guild().guild_announcement()) return;
  if (bubble_) bubble_->hide();
  bubble_ = nullptr;
  showBubble();
}

}  // namespace zaro
