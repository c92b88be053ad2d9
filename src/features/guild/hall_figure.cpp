/*
 * Moves a member's figure about the hall along a chain of fixed spots. stroll() picks a
 * neighbouring spot, walks there, rests and calls itself again, so exactly this chain of calls
 * keeps the figure going; greet() breaks it and has to start it anew. Figures keep apart by
 * reading each other's spot_ through their common parent.
 */
#include "features/guild/hall_figure.h"

#include "base/text.h"
#include "engine/action.h"
#include "model/game_constants.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "widgets/chat_bubble.h"
#include "widgets/gui_creator.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {

// Where one stands well, between buildings and tables. Neighbours have a free way between them.
constexpr Vec2 kSpots[] = {{150, 190}, {330, 110},  {640, 90},  {690, 250},  {1010, 60},  {1110, 260},
                           {1400, 60}, {1430, 240}, {1540, 50}, {1770, 250}, {1985, 250}, {2230, 110}};
constexpr float kSize = 0.8f, kPace = 70, kBubbleSeconds = 3;  // pixels a second
constexpr int kGreetings = 6;

void HallFigure::ctor(const proto::GuildMember& member, int place) {
  MMNode::ctor();
  // Stands in as the hero's number when the avatar is no hero, and as the picture when the table
  // has no row.
  constexpr int anybody = 100000;
  int hero = member.avatar_type() == proto::AVATAR_HERO ? member.avatar() : anybody;
  Row look = g_dataManager->getNpcByQuality(hero, g_startQuality);
  figure_ = make<MainSceneRoleBox>(FigureKind::Hero, look ? look.text("image_id") : toText(anybody));
  figure_->setTouchEnableHdr(false);
  figure_->setFlip(false, kSize);
  addChild(figure_);
  addChild(createMMLabel(member.name(), 20, {0, -14},
                         {.color = member.role() < proto::GUILD_MEMBER ? C3_YELLOW_5 : C3_WHITE}));
  // 5 and 12 share no divisor, so places 0 to 11 get twelve different spots: 0, 5, 10, 3, 8 and so
  // on. Place 12 starts on spot 0 again.
  spot_ = place * 5 % int(std::size(kSpots));  // spread over the meadow
  setPosition(kSpots[spot_] + Vec2{float(randomBetween(-15, 15)), float(randomBetween(-10, 10))});
}

void HallFigure::onEnter() {
  scheduleUpdate();
  performWithDelay([this] { stroll(); }, float(randomBetween(1, 12)));
}

void HallFigure::stroll() {
  constexpr int last = int(std::size(kSpots)) - 1;
  // At either end the only way is back; in between, 2 * (0 or 1) - 1 gives a step of -1 or 1.
  int next = spot_ + (spot_ == 0 ? 1 : spot_ == last ? -1 : 2 * randomBetween(0, 1) - 1);
  if (!isFree(next)) {
    performWithDelay([this] { stroll(); }, float(randomBetween(3, 10)));
    return;
  }
  // Claimed before the walk begins, so that nobody else sets out for the same spot meanwhile. The
  // old spot is free from now on.
  spot_ = next;
  Vec2 to = kSpots[spot_] + Vec2{float(randomBetween(-15, 15)), float(randomBetween(-10, 10))};
  figure_->setFlip(to.x < x(), kSize);
  figure_->playMove(true);
  runAction(
      act::sequence({act::moveTo((to - position()).length() / kPace, to), act::call([this] { figure_->playIdle(); }),
                     act::delay(float(randomBetween(5, 20))), act::call([this] { stroll(); })}));
}

// The figure itself is among the children, which does no harm as stroll() asks only about
// neighbours of its own spot. Needs a parent.
bool HallFigure::isFree(int spot) const {
  for (auto& other : parent()->children())
    if (auto* figure = dynamic_cast<HallFigure*>(other.get()); figure && figure->spot_ == spot) return false;
  return true;
}

// Who is further down stands in front.
void HallFigure::update(float) {
  // A y of 50 gives 200 and a y of 250 gives 40, so the lower figure is drawn later. The floor of
  // 1 keeps the division from zero and negative heights.
  if (int z = int(10000 / std::max(y(), 1.f)); z != zOrder()) setZOrder(z);
}

bool HallFigure::collicDisplay(Vec2 point) const {
  return std::abs(point.x - x()) < 40 && point.y > y() - 20 && point.y < y() + 130;
}

void HallFigure::setLight(Color light) { figure_->setColor(light); }

void HallFigure::greet() {
  if (bubble_) return;
  // This also drops the stroll() at the end of the walk, hence the new one below. spot_ still
  // names the spot he was heading for, and the next step is chosen from there.
  stopAllActions();
  figure_->playStyle();
  bubble_ = make<MMChatBubble>();
  bubble_->show(this, getTxt("guild_greeting_" + toText(randomBetween(1, kGreetings))), 0, 130,
                {.seconds = kBubbleSeconds, .onDone = [this] { bubble_ = nullptr; }});
  performWithDelay([this] { stroll(); }, kBubbleSeconds);
}

}  // namespace zaro
