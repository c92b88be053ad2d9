/*
 * Plays one movement at a time on an armature and decides what follows when it completes. Every
 * movement passes through play(), which notes whether it loops and drops a `done` still waiting.
 * When a movement that does not loop completes, the armature's callback runs `done_` or, without
 * one, goes back to idle. Taps and, in the main scene, a timer start such single movements with
 * randomly chosen actions.
 */
#include "widgets/main_scene_role_box.h"

#include "base/text.h"
#include "engine/engine.h"
#include "services/kinds.h"
#include "services/lists.h"
#include "services/media_player.h"

namespace zaro {

void MainSceneRoleBox::ctor(FigureKind kind, const std::string& avtID, bool isMainScene) {
  MMNode::ctor();
  kind_ = kind;
  avtID_ = avtID;
  isMainScene_ = isMainScene;
  body_ = make<Armature>();
  std::string folder = kind == FigureKind::Angel ? "assets/avt/angel1/" : "assets/avt/hero1/";
  body_->load(folder + avtID + "/" + avtID);
  body_->onComplete([this](const std::string&) {
    if (loops_) return;
    // Emptied before the call, because `done` may start the next movement with playAction2 and
    // store a new `done_`, which must survive.
    auto done = std::exchange(done_, {});
    if (done) done(*this);
    else playIdle();
  });
  addChild(body_);
  playIdle();
  setTouchRect({-45, 0, 90, 150});
  setTouchHandler([this](TouchPhase phase, Vec2) {
    if (!answersTaps_) return false;
    if (phase == TouchPhase::Began) {
      std::string action = randomAction({"move", "fidle", "attack", "skill0", "win", "style"});
      playActionEffect(action);
      playUserAction(action);
    }
    return phase == TouchPhase::Began;  // "false" at the end: the tap has changed nothing
  });
}

void MainSceneRoleBox::onEnter() {
  if (isMainScene_) waitForRandomAction();
}

void MainSceneRoleBox::onExit() {
  randomAction_.cancel();
  MMNode::onExit();
}

// Draws until the action differs from the movement now playing, so the list needs at least one
// other action or the loop does not end. For an angel "attack" is replaced before the comparison
// and counts as SKILL1.
std::string MainSceneRoleBox::randomAction(std::initializer_list<const char*> actions) const {
  for (;;) {
    std::string action = actions.begin()[randomBetween(0, int(actions.size()) - 1)];
    if (kind_ == FigureKind::Angel && action == ActionType::ATTACK) action = ActionType::SKILL1;
    if (action != body_->movement()) return action;
  }
}

void MainSceneRoleBox::waitForRandomAction() {
  randomAction_ = engine().scheduler().after(float(randomBetween(15, 20)), [this] {
    // A figure that is hidden or busy misses its turn; the timer is set again either way, until
    // onExit cancels it.
    if (isVisible() && body_->movement() == ActionType::IDLE) {
      playUserAction(kind_ == FigureKind::Princess ? randomAction({"skill0", "attack", "win", "style"})
                                                   : randomAction({"style", "win"}));
    }
    waitForRandomAction();
  });
}

void MainSceneRoleBox::play(const std::string& action, bool loops) {
  loops_ = loops;
  done_ = {};
  body_->play(action, loops ? Armature::Loop::Forever : Armature::Loop::Once);
}

void MainSceneRoleBox::playAction2(const std::string& action, bool loops, std::function<void(MainSceneRoleBox&)> done) {
  play(action, loops);
  // Set after play(), which clears `done_`.
  done_ = std::move(done);
}

void MainSceneRoleBox::playUserAction(const std::string& action) { play(action, false); }
void MainSceneRoleBox::playIdle() { play(ActionType::IDLE, true); }

void MainSceneRoleBox::playStyle() {
  playUserAction(ActionType::STYLE);
  playActionEffect(ActionType::STYLE);
}

void MainSceneRoleBox::playFIdle(bool silent) {
  play(ActionType::FIDLE, true);
  if (!silent) playActionEffect(ActionType::FIDLE);
}

void MainSceneRoleBox::playMove(bool silent) {
  play(ActionType::MOVE, true);
  if (!silent) playActionEffect(ActionType::MOVE);
}

void MainSceneRoleBox::playActionEffect(const std::string& action) {
  // This movement has no sound, so a tap that draws it plays silently.
  if (action == ActionType::WIN) return;
  g_mediaManager->playEffect(
      ActionType::getActionSoundByEntryAndType(int(toInt(avtID_)), action, kind_ == FigureKind::Angel));
}

void MainSceneRoleBox::setFlip(bool mirrored, std::optional<float> scale) {
  float size = scale.value_or(1);
  // Without a scale the height keeps its present factor while the width becomes 1 or -1. With 0.8
  // and mirrored, the factors are -0.8 and 0.8.
  setScale(mirrored ? -size : size, scale ? size : scaleY());
}

}  // namespace zaro
