/*
 * Runs the one action that a battle figure is in. A new action is checked against the old one,
 * stored with its data and started; from there it goes on in two ways, by the callback of a
 * movement played once or by the clock in update, which moves runs and fires timed follow-ups.
 * Both lead back into set, often to FIDLE. The type, data, start point and times belong to the
 * current action alone, because set replaces them together.
 */
#include "battle/view/role_action.h"

#include "battle/view/battle_host.h"
#include "battle/view/battle_role.h"
#include "battle/view/effect_nodes.h"
#include "engine/action.h"
#include "services/kinds.h"
#include "services/lists.h"

namespace zaro {

static constexpr ActionTag kFade;

// Whoever has fallen doesn't get up for a blow.
static bool canFollow(BattleRoleAction::Type now, BattleRoleAction::Type next) {
  switch (now) {
    case BattleRoleAction::DIE: return next == BattleRoleAction::DISPOSE || next == BattleRoleAction::WAIT_FUHUO;
    case BattleRoleAction::LOSE: return next == BattleRoleAction::DISPOSE;
    case BattleRoleAction::DISPOSE: return false;
    default: return true;
  }
}

bool BattleRoleAction::set(Type type, Data data, bool force) {
  if (!force && !canFollow(type_, type)) return false;
  // Only a forced call gets here from DISPOSE. Stopping the sequence also drops the dispose call
  // at its end, which would otherwise remove a figure that is in use again.
  if (type_ == DISPOSE && role_.actionByTag(kFade)) {
    role_.stopActionByTag(kFade);
    role_.setOpacity(255);
  }
  type_ = type;
  data_ = std::move(data);
  start_ = role_.position();
  // Cleared before the switch, because some cases set until_ for themselves.
  time_ = until_ = 0;
  const BattleUnit& unit = *role_.data();
  switch (type) {
    case NONE: break;
    case FIDLE: refresh(); break;
    case ATTACK: playOnce(data_.action.empty() ? unit.getSkillAction(data_.skillId) : data_.action); break;
    case HIT:
      role_.stagger();
      playOnce(ActionType::HIT);
      break;
    case DIE:
    case LOSE: playOnce(ActionType::DIE); break;
    case FUHUO: role_.updateHpShow(true); [[fallthrough]];
    case WIN: playOnce(ActionType::WIN); break;
    case STYLE: playOnce(ActionType::STYLE); break;
    case MOVE: role_.playAction(ActionType::MOVE, true); break;
    case IDLE:
      role_.playAction(ActionType::IDLE, true);
      until_ = 10 + 0.05f * float(randomBetween(0, 100));
      break;
    case DISPOSE: until_ = 1.5f; break;
    case WAIT_FUHUO:
      make<BattleDataResEffect>("be3022100")->show2(role_, role_.getCenterPos());
      // Becomes FIDLE within the same call, so type_ doesn't stay WAIT_FUHUO.
      return set(FIDLE, {}, true);
    case TRANSFERBACK:
      data_.dest = role_.host().getStartPosition(unit.side(), unit.place());
      data_.face = towardsEnemy(unit.side());
      [[fallthrough]];
    case TRANSFER: run(); break;
  }
  return true;
}

void BattleRoleAction::refresh() {
  if (type_ != FIDLE) return;
  const char* movement = role_.data()->isWeak() ? ActionType::WEAK : ActionType::FIDLE;
  if (role_.movement() != movement) role_.playAction(movement, true);
}

void BattleRoleAction::playOnce(const std::string& movement) {
  role_.playAction(movement, false, [this] { ended(); });
}

void BattleRoleAction::ended() {
  switch (type_) {
    case DIE:
    case LOSE:
      // One that waits for its revival lies where it fell.
      if (!role_.host().staysFallen(*role_.data()) && (type_ == LOSE || role_.data()->died(true)))
        set(DISPOSE, {}, true);
      break;
    case WIN:
      role_.playAction(ActionType::IDLE, true);
      // Counted from time_, which has run on since set: a cheer that ends at 2 s is repeated at
      // 3.5 s.
      until_ = time_ + 1.5f;
      break;
    case STYLE: set(data_.next, {}, true); break;
    default: set(FIDLE, {}, true);
  }
}

void BattleRoleAction::update(float seconds) {
  time_ += seconds;
  if (type_ == TRANSFER || type_ == TRANSFERBACK) {
    if (data_.isLogic) return;
    float part = data_.delay > 0 ? time_ * 1000 / data_.delay : 1;
    if (part >= 1) return arrive();
    // Fast at first, then slowing: at half the time the figure has covered 0.5 * 1.5 = 0.75 of the
    // way. The after-image below uses the plain share, 0.5, and so trails behind.
    role_.setPosition(start_ + (data_.dest - start_) * (part * (2 - part)));
    Vec2 left = data_.dest - role_.position();
    if (data_.shadow && std::max(std::abs(left.x), std::abs(left.y)) > 5)
      make<BattleShadowEffect>()->show(role_, start_ + (data_.dest - start_) * part, part * 0.5f);
    return;
  }
  if (until_ == 0 || time_ < until_) return;
  // Cleared first, so that the follow-up fires once and not on each later frame.
  until_ = 0;
  if (type_ == WIN) playOnce(ActionType::WIN);
  if (type_ == IDLE) set(STYLE, {.next = IDLE}, true);
  if (type_ == DISPOSE)
    role_.runAction(act::sequence({act::fadeOut(1), act::call([role = &role_] { role->dispose(); })}))->setTag(kFade);
}

// --- running

void BattleRoleAction::run() {
  bool near = (data_.dest - start_).length() < 5;
  if (!near) role_.faceAt(data_.dest.x);
  role_.playAction(near ? ActionType::FIDLE : ActionType::MOVE, true);
}

void BattleRoleAction::updateLogic(float progress, float journey) {
  if (!data_.isLogic) return;
  // A journey of 0 counts as arrived, which also avoids dividing by it.
  bool there = progress >= journey;
  role_.setPosition(there ? data_.dest : start_ + (data_.dest - start_) * (progress / journey));
  if (there && data_.face) role_.faceTo(data_.face);
}

void BattleRoleAction::arrive() {
  // Must come before set, which empties data_ and takes the position as the new start_.
  role_.setPosition(data_.dest);
  if (data_.face) role_.faceTo(data_.face);
  set(FIDLE, {}, true);
}

}  // namespace zaro
