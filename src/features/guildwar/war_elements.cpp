/*
 * Draws what lies on the map of either war and decides where each thing can be touched. The common
 * element collects pictures in displayContainer and widens one touch area round them; names, flags
 * and bubbles are then placed by its size, so a ctor has to add its pictures first. setZoom works
 * against the map's zoom to keep names and bubbles legible. A click plays its sound and goes on to
 * onOpen, where each kind opens a screen, asks the server or does nothing. Bosses and the first
 * war's islands read g_war while they are built, so the war's data must exist before them.
 */
#include "features/guildwar/war_elements.h"

#include <algorithm>

#include "base/text.h"
#include "engine/action.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_map.h"
#include "features/guildwar/war_ways.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/portrait.h"
#include "widgets/reward_panel.h"

namespace zaro {
namespace {

const std::string kPictures = g_load_ui + "consortiaBattle/";
constexpr float kLeast = 150;  // every element can be hit with a finger
// Drawn from the lowest up: pictures, then the name over them, then the strip of mines.
constexpr int kPicturesZ = -19, kNameZ = -18, kInfoZ = -17;
constexpr int kBossQuality = 50;

std::string picture(int64_t id) { return kPictures + toText(id) + ".png"; }

Vec2 coordsOf(const Row& row) {
  auto numbers = split(row.text("mine_coords"), "|");
  // "120|40" becomes {120, 40}. Text that doesn't have exactly two parts gives the element's own
  // origin.
  return numbers.size() == 2 ? Vec2{float(toNumber(numbers[0])), float(toNumber(numbers[1]))} : Vec2{};
}

Ref<Node> flagOf(int index) { return createSprite(flagPicture(index), 0, 0, {0.2f, 0}); }

}  // namespace

// --- what all share

void ConsortiaBattleElement::ctor(const Row& model) {
  model_ = model;
  displayContainer = make<Node>();
  addChild(displayContainer, kPicturesZ);
  area_ = make<Node>();
  addChild(area_);
  // The smallest touch area, 150 by 150, centred over the foot of the element. Later pictures can
  // only enlarge it.
  grow({-kLeast / 2, 0, kLeast, kLeast});
}

void ConsortiaBattleElement::grow(const Rect& by) {
  // The area stays centred on x = 0 and starts at y = 0, so only the width and the upper edge of
  // the new rectangle count. From 150 by 150, a picture 300 wide and 200 high at y 20 makes it 300
  // by 220, from x -150.
  float half = std::max(by.width, touched_.width) / 2;
  touched_ = {-half, 0, 2 * half, std::max(by.y + by.height, touched_.height)};
  area_->setPosition(touched_.x, touched_.y);
  area_->setContentSize({touched_.width, touched_.height});
}

Sprite& ConsortiaBattleElement::addPicture(const std::string& picture, Vec2 at, float scale) {
  // Anchored at the middle of its lower edge, so that "at" is where the picture stands and scaling
  // lets it grow upwards.
  auto sprite = createSprite(picture, at.x, at.y, {0.5f, 0});
  sprite->setScale(scale);
  displayContainer->addChild(sprite);
  grow({0, at.y, sprite->width() * scale, sprite->height() * scale});
  return *sprite;
}

// An effect of 0 or less means that the row has none. The scale asked for is multiplied by the
// effect's own from the table, and the touch area stays as it is.
void ConsortiaBattleElement::addAnimation(int64_t effect, Vec2 at, float scale) {
  if (effect <= 0) return;
  auto animation = createEffect(toText(effect));
  animation->setPosition(at);
  animation->setScale(float(g_dataManager->getEffectScale(toText(effect))) * scale);
  animation->playAnimation("body", true);
  displayContainer->addChild(animation);
}

void ConsortiaBattleElement::addName(const std::string& name, Color color, float y, const std::string& icon) {
  // Without a name nameLabel stays null, which is why other methods test it before use.
  if (name.empty()) return;
  nameLabel = make<Node>();
  auto text = createMMLabel(name, 26, {}, {.color = color});
  auto plate = createScale9Sprite(g_load_ui + "wonderTabImg1.png", {20, 10, 20, 10}, {text->width() + 60, 40});
  nameLabel->addChild(plate);
  nameLabel->addChild(text);
  // Only the text counts as the name when touched, not the wider plate or the icon. The box is in
  // the label's own coordinates, before any scaling.
  nameTouched_ = text->boundingBox();
  if (!icon.empty()) {
    auto sign = createSprite(icon, -text->width() / 2 - 24, 4);
    sign->setScale(0.5f);
    nameLabel->addChild(sign);
  }
  nameLabel->setY(y);
  addChild(nameLabel, kNameZ);
  keepSize(nameLabel);
}

void ConsortiaBattleElement::addBubble(const std::string& picture, float y, float scale) {
  auto sign = createSprite(picture, 0, 0, {0.5f, 0});
  float width = sign->width() * scale;
  addBubble(sign, y, {-width / 2, 0, width, sign->height() * scale}, scale);
}

// Two nodes, because two things set a scale: breath changes the content, setZoom the bubble_
// around it. With a single node each would undo the other. bubble_ gets no parent here, and touch
// is measured from its origin, before scaling.
void ConsortiaBattleElement::addBubble(const Ref<Node>& content, float y, const Rect& touch, float scale) {
  bubble_ = make<Node>();
  bubble_->addChild(content);
  bubbleContent_ = content;
  bubbleTouched_ = touch;
  breath(content.get(), {.forever = true, .scale = scale * 1.1f, .duration = 2, .baseScale = scale});
  bubbleY_ = y;
}

void ConsortiaBattleElement::setZoom(float zoom) {
  constexpr float kNear = 0.5f;
  // 1 / zoom cancels the map's scale, so these nodes keep their size on the screen. The zoom must
  // therefore never be 0.
  for (auto& node : constant_) node->setScale(1 / zoom);
  // On the screen a bubble has full size from zoom 0.5 upwards and shrinks below that. At 0.25 it
  // is 0.4 + 0.3 = 0.7 of its size, which takes a scale of 0.7 / 0.25 = 2.8.
  if (bubble_) bubble_->setScale(std::min(1.f, 0.4f + 0.6f * zoom / kNear) / zoom);
}

void ConsortiaBattleElement::setFocus(bool focused) {
  // Everything is put back first, whether focus comes or goes, so that an effect broken off midway
  // leaves no odd size or colour.
  displayContainer->stopAllActions();
  displayContainer->setScale(1);
  displayContainer->setColor(C3_WHITE);
  if (!focused) return;
  displayContainer->setScale(1.2f);
  displayContainer->runAction(act::scaleTo(0.3f, 1));
  lightAndDark(displayContainer.get(), 5, 125);
}

Rect ConsortiaBattleElement::getElementRect() const { return touched_; }

bool ConsortiaBattleElement::collicDisplay(Vec2 point) const {
  if (!isVisible()) return false;
  Rect box = getElementRect();
  // The point is given in the coordinates of the element's parent, like position(). The margin
  // widens the area on all four sides.
  Vec2 at = point - position();
  float margin = touchMargin();
  return at.x >= box.x - margin && at.x < box.x + box.width + margin && at.y >= box.y - margin &&
         at.y < box.y + box.height + margin;
}

bool ConsortiaBattleElement::isNameAt(Vec2 point) const {
  // Brings the point into the label's unscaled coordinates, where nameTouched_ was measured: at a
  // label scale of 2, a point 60 to the right is 30 there.
  return isVisible() && nameLabel && nameLabel->isVisible() &&
         nameTouched_.contains((point - position() - nameLabel->position()) * (1 / nameLabel->scaleX()));
}

bool ConsortiaBattleElement::isBubbleAt(Vec2 point) const {
  // The content is tested apart from the bubble, because the boss hides only the content while he
  // can't be fought.
  return isVisible() && bubble_ && bubble_->isVisible() && bubbleContent_->isVisible() &&
         bubbleTouched_.contains((point - bubblePlace()) * (1 / bubble_->scaleX()));
}

void ConsortiaBattleElement::onClick() {
  g_mediaManager->playEffect("GameCommonBtnClick");
  onOpen();
}

void GuildBattleDecorate::ctor(const Row& model) {
  ConsortiaBattleElement::ctor(model);
  addPicture(picture(model.integer("image")));
  addAnimation(model.integer("action"));
}

// --- camps

void ConsortiaBattleCampsite::ctor(const Row& model, const WarGuildInfo& guild) {
  ConsortiaBattleElement::ctor(model);
  // A copy, since update clears guildList and a reference into it would no longer hold.
  guild_ = guild;
  area_->setName("war_camp_" + toText(guild.index));
  const float facing = model.number("px") < WarMap::kSize / 2 ? -1 : 1;  // all look to the middle of the sea
  Sprite& camp = addPicture(picture(model.integer("image")));
  // Mirrors the sprite after its size has been counted. The touch area is symmetrical, so it fits
  // either way.
  camp.setScaleX(facing);
  addAnimation(model.integer("action"));
  // Index 0 is a camp without a guild: it is only a picture, and onOpen ignores it too.
  if (!guild.index) return;
  auto badge = createSprite(g_load_assets + "consortia/10000.png", 230, 300);
  badge->setScale(0.4f);
  camp.addChild(badge);
  auto flag = flagOf(guild.index);
  // The flag isn't a child of the camp's sprite and so isn't mirrored with it; its side has to
  // follow by hand. For a width of 400 it stands 120 to the right or to the left.
  flag->setPosition(facing * getElementRect().width * 0.3f, 60);
  displayContainer->addChild(flag);
  addName(guild.name, getColorByCampsiteIndex(guild.index), getElementRect().height + 20,
          g_load_ui + "sociatyBattle/situation/item_icon" + toText(guild.index) + ".png");
}

void ConsortiaBattleCampsite::onOpen() {
  if (guild_.index) openGuild(guild_.member);
}

// --- islands

void WarIsland::ctor(const Row& model, Color color) {
  ConsortiaBattleElement::ctor(model);
  area_->setName("war_island_" + model.text("entry"));
  addPicture(picture(model.integer("image")));
  addAnimation(model.integer("action"));
  Vec2 place = coordsOf(model);
  // The table gives percent: 80 becomes 0.8. The mine's picture and its animation share place and
  // scale so that they stay together.
  float scale = float(model.integer("mine_scale")) / 100;
  addPicture(picture(model.integer("mine_image")), place, scale);
  addAnimation(model.integer("mine_action"), place, scale);
  addName(model.text("name"), color, -16);
  // Set from the final height, after both pictures; a pop of 0 means no bubble.
  if (int64_t pop = model.integer("pop"); pop > 0) addBubble(picture(pop), getElementRect().height - 105);
}

// From far away the names would lie over each other.
void WarIsland::setZoom(float zoom) {
  ConsortiaBattleElement::setZoom(zoom);
  // Mines are asked for again at each zoom, so an island that has none stays without a name
  // however near it is.
  if (nameLabel) nameLabel->setVisible(hasMines() && zoom > 0.25f);
}

void GuildBattleIsland::ctor(const Row& model, const WarGuildInfo& owner) {
  WarIsland::ctor(model, getColorByCampsiteIndex(owner.index));
  owner_ = owner;
  auto flag = flagOf(owner.index);
  flag->setPosition(coordsOf(model) + Vec2{50, 0});
  displayContainer->addChild(flag);
}

void GuildBattleIsland::onOpen() { g_systemEventManager->openUI(UI_ISLANDS, IslandsOpen{modelData(), owner_}); }

void ConsortiaBattleIsland::ctor(const Row& model) {
  WarIsland::ctor(model, C3_WHITE);
  // The node has to exist before updateIslandInfo, which empties and fills it.
  occupancy_ = make<Node>();
  occupancy_->setY(-52);
  addChild(occupancy_, kInfoZ);
  keepSize(occupancy_);
  updateIslandInfo();
}

// Needs the first war's data in g_war. An island that isn't in islandList counts as one without
// mines.
bool ConsortiaBattleIsland::hasMines() const {
  auto& islands = firstWar()->islandList;
  auto found = islands.find(int(modelData().integer("entry")));
  return found != islands.end() && found->second.mines > 0;
}

// A strip with a piece in the holder's colour for each mine, grey ones for those that nobody holds. The richest islands
// have no strip.
void ConsortiaBattleIsland::updateIslandInfo() {
  constexpr float kPiece = 16, kHeight = 28;
  bool mines = hasMines();
  if (nameLabel) nameLabel->setVisible(mines);
  if (bubble()) bubble()->setVisible(mines);
  occupancy_->removeAllChildren();
  if (!mines || modelData().integer("level") == 3) return;
  // hasMines has just found this entry, so the brackets don't create a new one.
  auto& island = firstWar()->islandList[int(modelData().integer("entry"))];
  constexpr size_t kMost = 40;  // no island has more
  std::vector<int> pieces;
  for (auto& held : island.guild_occupancys) {
    const WarGuildInfo* guild = g_war->getGuildInfoByMember(held.member());
    // Negative numbers count as 0, and the holders together get at most 40 pieces, so the
    // subtraction can't fall below 0.
    size_t count = std::min(size_t(std::max(0, held.occupancy())), kMost - pieces.size());
    // A holder that isn't among the guilds gets 0, the grey piece, like a mine that nobody holds.
    pieces.insert(pieces.end(), count, guild ? guild->index : 0);
  }
  // Fills up with 0 for the free mines: of 12 mines with 5 and 4 held, 3 pieces are grey. The
  // outer max keeps the holders' pieces if they are more than the mines told.
  pieces.resize(std::max(pieces.size(), std::min(size_t(island.mines), kMost)));
  float width = kPiece * float(pieces.size());
  occupancy_->addChild(
      createScale9Sprite(g_load_ui + "sociaty_battle_guild_bg.png", {13, 13, 13, 13}, {width + 20, kHeight + 8}));
  for (size_t i = 0; i < pieces.size(); ++i) {
    // The picture is a row of pieces, each 16 wide, with the guild's index as the column: index 3
    // is cut out from x 48.
    auto piece =
        make<Sprite>(g_load_ui + "sociaty_battle_guild_icon.png", Rect{kPiece * float(pieces[i]), 0, kPiece, kHeight});
    // Centres the strip: 12 pieces are 192 wide, so the first is at 8 - 96 = -88 and the last at
    // 88.
    piece->setPosition(kPiece * (float(i) + 0.5f) - width / 2, 0);
    occupancy_->addChild(piece);
  }
}

void ConsortiaBattleIsland::setZoom(float zoom) {
  WarIsland::setZoom(zoom);
  // The strip needs a nearer view than the name, which already shows above 0.25.
  occupancy_->setVisible(zoom > 0.5f);
}

void ConsortiaBattleIsland::onOpen() {
  if (hasMines()) openIsland(int(modelData().integer("entry")));
}

// --- the boss

void ConsortiaBattleBoss::ctor(const Row& model) {
  ConsortiaBattleElement::ctor(model);
  area_->setName("war_boss");
  addPicture(picture(model.integer("image")));
  addAnimation(model.integer("action"));
  // The face from the island's row stands in until the server has told which boss this guild
  // meets.
  face_ = make<MMHeroItem>(HeroFace(int(model.integer("mine_image")), kBossQuality));
  face_->setStarVisible(false);
  cdLabel = createMMLabel("", 26, {0, -90});
  head_ = make<Node>();
  head_->setY(110);
  head_->addChild(face_);
  head_->addChild(cdLabel);
  addBubble(head_, getElementRect().height, {-75, 0, 150, 180});
  // addBubble has made the whole head breathe. That is stopped and only the face breathes, so that
  // the countdown below it stays still and readable.
  head_->stopAllActions();
  breath(face_.get(), {.forever = true, .scale = 1.2f, .duration = 2, .baseScale = 1.1f});
  updateTimeShow();
  addEventListener(WAR_BOSS_TOLD, this, &ConsortiaBattleBoss::showFace);
  // Called at once as well, because the boss may have been told before this element began to
  // listen.
  showFace();
}

void ConsortiaBattleBoss::showFace() {
  auto& told = g_warEntry->boss(g_war->war);
  Row boss = told ? bossOf(g_war->war, told->guildrank()) : Row();
  // Without news of the boss, or without a row for the guild's rank, the face shown so far stays.
  if (!boss) return;
  face_->init(HeroFace(int(boss.integer("boss_image")), kBossQuality));
  face_->setStarVisible(false);
}

void ConsortiaBattleBoss::updateTimeShow() {
  auto [start, end] = bossTime(g_war->war);
  int64_t now = g_timeManager->getTime();
  // Two variables in one declaration: waits is now < start, active is start > 0 && now < end. With
  // 1000 and 1600, at 900 it counts to 1000 in yellow, at 1200 to 1600 in green, and from 1600 on
  // it is hidden. A start of 0 hides it too.
  bool waits = now<start, active = start> 0 && now < end;
  head_->setVisible(active);
  if (!active) return cdLabel->stopCountDown();
  cdLabel->setColor(waits ? C3_YELLOW : C3_GREEN);
  // At its end the countdown calls this method again, which first turns from waiting to fighting
  // and then hides the head.
  cdLabel->countDown(
      waits ? start : end,
      {.format = [key = waits ? "x05054" : "x05055"](int64_t left) { return getTxt(key, getTimeStr5(left)); },
       .finished = [this] { updateTimeShow(); }});
}

void ConsortiaBattleBoss::onOpen() {
  auto [start, end] = bossTime(g_war->war);
  int64_t now = g_timeManager->getTime();
  // Only the second war refuses outside the boss's time; in the first the gate opens at any hour.
  if (g_war->war == War::Second && (now <= start || now >= end)) return g_alertManager->floatMsg(getTxt("x06019"));
  openBossGate(g_war->war);
}

// --- events

void ConsortiaBattleEventEle::ctor(const Row& model, const proto::WarEvent& event, int posIndex) {
  ConsortiaBattleElement::ctor(model);
  event_ = event;
  posIndex_ = posIndex;
  int type = int(model.integer("type"));
  area_->setName(std::string("war_event_") + (type == WarEventKind::Gift      ? "gift"
                                              : type == WarEventKind::Monster ? "monster"
                                                                              : "bottle"));
  if (int64_t image = model.integer("image_id"); image > 0) addPicture(picture(image));
  addAnimation(model.integer("action"));
  // Gifts and bottles differ only in the bubble's picture and end here; what follows is for
  // monsters.
  if (type == WarEventKind::Gift || type == WarEventKind::Bottle)
    return addBubble(picture(type == WarEventKind::Gift ? 105 : 106), getElementRect().height - 30, 0.7f);
  if (type != WarEventKind::Monster) return;
  // A monster of level 0 stays on the map but hidden, and a hidden element can't be hit.
  setVisible(event.level() > 0);
  // The event's level is the entry of the stage that is fought, and that row gives the face.
  // Without an icon there is no bubble.
  if (int64_t icon = g_dataManager->getRow("stage_info", event.level(), "entry").integer("hero_icon"); icon > 0) {
    auto head = make<MMHeroItem>(HeroFace::npc(int(icon)));
    head->setStarVisible(false);
    head->setY(50);
    addBubble(head, getElementRect().height, {-60, 0, 120, 110}, 0.7f);
  }
}

void ConsortiaBattleEventEle::onOpen() {
  switch (modelData().integer("type")) {
    // The gift isn't taken off the map here. The reply shows the prizes and announces its id as
    // gone, and it uses nothing of this element, only what it carries itself. The service number
    // sends the request to the war that is open.
    case WarEventKind::Gift: {
      proto::WarGiftReq request;
      request.set_id(event_.id());
      g_socketManager->request<proto::WarGiftRes>(request, this,
                                                  [](const proto::WarGiftRes& reply) {
                                                    showRewards(reply.prizes());
                                                    qx_eventManager->dispatchEvent(WAR_EVENT_GONE, reply.id());
                                                  },
                                                  {}, {.service = kindOf(g_war->war).service});
      break;
    }
    case WarEventKind::Monster: g_systemEventManager->openUI(UI_ROB_EVENT, event_); break;
    case WarEventKind::Bottle: openBottle(event_.id()); break;
  }
}

}  // namespace zaro
