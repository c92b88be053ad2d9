/*
 * Loads animated figures, hides them outside the window and walks them to a point in small timed
 * steps. A FightRole keeps its action, loop and facing as state, and updateShowAction turns these
 * into a movement of the armature whenever one changes or the armature finishes loading. moveTo
 * starts the walk and updatePos carries it on until stopMove ends it and returns the figure to
 * "idle". initByInfo has to come before setNameShow, because it makes the label.
 */
#include "develop/role_sprites.h"

#include <cmath>

#include "engine/action.h"
#include "services/game_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kLookInterval = 0.15f, kStepInterval = 0.04f;  // seconds
// At one step in 0.04 seconds this makes 250 units a second.
constexpr float kSpeed = 10;                                   // a step

// --- on the display or not

void ActionSprite::ctor() {
  MMNode::ctor();
  setOutAutoInvisible(true);
}

void ActionSprite::loadAvt(const std::string& path) {
  if (animation_) animation_->removeFromParent();
  animation_ = make<Armature>();
  addChild(animation_);
  animation_->load(g_load_assets + path, [this](bool good) {
    if (good) animationCompleteInit();
  });
}

void ActionSprite::gotoAndPlay(const std::string& action) {
  if (action == curAction_) return;
  curAction_ = action;
  if (animation_) animation_->play(action, Armature::Loop::Forever);
}

void ActionSprite::setOutAutoInvisible(bool hides) {
  if (hides == bool(autoSchedule_)) return;
  // The check above leaves only the case where a schedule exists, so the pointer isn't null here.
  if (!hides) stopAction(autoSchedule_.get());
  autoSchedule_ = hides ? schedule([this] { checkPosition(); }, kLookInterval) : nullptr;
}

bool ActionSprite::checkPosition() {
  if (!parent()) return false;
  Vec2 corner = g_gameManager->getLeftBottomPos(), at = parent()->toWorld(position());
  Size window = g_gameManager->winSize;
  at = {at.x - corner.x, at.y - corner.y};
  // Sets the visibility at each check, so a value given through isShow lasts only until the next
  // one while the schedule runs. The margins let a figure stand a little outside, for instance
  // down to 100 below the lower edge, before it disappears.
  setVisible(at.x > -50 && at.x < window.width && at.y > -100 && at.y < window.height + 50);
  return isVisible();
}

// --- walking

void FightRole::initByInfo(int id, const std::string& path) {
  id_ = id;
  nameLabel_ = createMMLabel("", 20);
  addChild(nameLabel_);
  loadAvt(path);
}

void FightRole::setNameShow(const std::string& text) {
  nameLabel_->setText(text);
  nameLabel_->setPosition(0, -nameLabel_->height());
}

void FightRole::playAction(const std::string& action, bool loop, std::function<void()> ended) {
  // Stored before the early return, so asking for the action that already plays replaces its
  // callback without restarting it. A call without `ended` drops the earlier callback.
  actionEndHandle_ = std::move(ended);
  if (action == actionType_ && loop == actionLoop_) return;
  actionType_ = action;
  actionLoop_ = loop;
  updateShowAction();
}

// A figure that is drawn for one side only is mirrored for the other, whichever way it goes.
void FightRole::updateShowAction() {
  // Nothing is lost before the armature has loaded: the fields keep the wish, and
  // animationCompleteInit calls this again.
  if (!animation_ || !animation_->isLoaded()) return;
  int facing = int(faceType_);
  bool left = facing > 90 && facing < 270, straight = facing % 180 == 90;
  // Mirrors a left facing to its right counterpart: SouthWest gives (540 - 135) % 360 = 45, West
  // gives 0. With the action "move" the first looks for "move45" and falls back to "move". North
  // and South keep the mirroring they had.
  int drawn = left ? (540 - facing) % 360 : facing;
  if (!straight) animation_->setScaleX(left ? -1 : 1);
  std::string own = actionType_ + std::to_string(drawn);
  animation_->onComplete([this](const std::string&) {
    // Taken out before the call, so it runs once even for a looping action, and a handler that
    // starts another action can set a new callback.
    if (auto ended = std::exchange(actionEndHandle_, {})) ended();
  });
  animation_->play(animation_->hasMovement(own) ? own : actionType_,
                   actionLoop_ ? Armature::Loop::Forever : Armature::Loop::Once);
}

void FightRole::faceTo(Facing facing) {
  if (facing == faceType_) return;
  faceType_ = facing;
  updateShowAction();
}

void FightRole::faceAt(Vec2 point) {
  // The y difference is turned round because facings count clockwise while y grows upwards. A
  // point straight above gives -90, which the next line brings to 270, North.
  double angle = std::atan2(double(y() - point.y), double(point.x - x())) * 180 / M_PI;
  faceTo(Facing((int(std::lround(angle / 45)) * 45 + 360) % 360));
}

void FightRole::moveTo(Vec2 to, bool keepFacing) {
  moveDestPos_ = to;
  playAction("move", true);
  if (!keepFacing) faceAt(to);
  // A walk under way keeps its schedule and just heads for the new point; a second schedule would
  // double the speed.
  if (!updateAction_) updateAction_ = schedule([this] { updatePos(); }, kStepInterval);
}

void FightRole::stopMove() {
  moveDestPos_.reset();
  if (updateAction_) stopAction(updateAction_.get());
  updateAction_ = nullptr;
  playAction("idle", true);
}

void FightRole::updatePos() {
  if (!moveDestPos_) return;
  Vec2 way = *moveDestPos_ - position();
  float length = way.length();
  // A whole step is taken only while at least one is left, which also keeps a length of zero out
  // of the division. The rest, say 4 units, is covered by landing exactly on the goal.
  if (length >= kSpeed) return setPosition(position() + way * (kSpeed / length));
  setPosition(*moveDestPos_);
  stopMove();
}

}  // namespace zaro
