/*
 * Draws one task as a row and carries out the visible part of handing it in. The ctor adds texts,
 * reward and action in turn, with the wording taken from the task rules. What a tap does is
 * decided by the callback from the list's owner, which may call handIn here; showFlash then plays
 * the row out and reports when it has gone.
 */
#include "features/tasks/task_cell.h"

#include "engine/action.h"
#include "engine/touch.h"
#include "model/role_data.h"
#include "proto/tasks.pb.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/button_glow.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/spend.h"

namespace zaro {

constexpr float kMiddle = TaskCell::kSize.height / 2, kTextX = 140, kActionX = 758;

void TaskCell::ctor(const ClientEvent& task, std::function<void(TaskCell&)> act) {
  task_ = task;
  setContentSize(kSize);
  bool daily = task.vo.integer("catalog") == TaskCatalog::Daily;
  addChild(createSprite(g_load_ui + (daily ? "task_bottom.png" : "task_bottom2.png"), kSize.width / 2, kMiddle));
  if (auto icon = task.vo.text("icon"); !icon.empty())
    addChild(createSprite(g_load_assets + "img/icon/task/" + icon + ".png", 76, kMiddle));
  addTexts();
  addReward();
  addAction(std::move(act));
}

void TaskCell::addTexts() {
  auto name = createMMLabel(task_.vo.text("name"), 28, {kTextX, 98}, {.anchor = {0, 0.5f}, .color = C3_ORANGE2});
  addChild(name);
  // The description starts 16 after the measured end of the name and stops at 650, short of the
  // action. A name 120 wide gives x = 276 and leaves 374 for the text.
  float x = kTextX + name->width() + 16;
  addChild(
      createMMLabel(getTaskDesc(task_), 22, {x, 97}, {.anchor = {0, 0.5f}, .color = C3_WHITE2, .maxWidth = 650 - x}));
}

void TaskCell::addReward() {
  auto frame = createScale9Sprite(g_load_ui + "task_reward_frame.png", {14, 14, 14, 14}, {510, 48}, {0, 0.5f});
  frame->setPosition(kTextX, 44);
  addChild(frame);
  addChild(createMMLabel(getTxt("c00071"), 22, {kTextX + 14, 44}, {.anchor = {0, 0.5f}, .color = C3_GRAY}));
  auto reward = make<MMRewardPanelRender>(int(task_.vo.integer("drops")), RewardRowStyle{.iconHeight = 32});
  reward->setPosition(kTextX + 72, 44);
  addChild(reward);
  // Anchored at its right end, 14 inside the frame, which matches the margin on the left.
  addChild(createMMLabel(getTaskBonus(task_), 20, {kTextX + 496, 44}, {.anchor = {1, 0.5f}, .color = C3_GREEN}));
}

// Without an action the progress stands on a grey plate and button_ stays null. Otherwise the
// progress goes above the button, or, if it is empty, the button moves to the middle.
void TaskCell::addAction(std::function<void(TaskCell&)> act) {
  std::string progress = getTaskProgress(task_);
  Color color = task_.done ? C3_GREEN : C3_WHITE;
  if (!hasTaskAction(task_)) {
    addChild(createSprite(g_load_ui + "btn_grey.png", kActionX, kMiddle));
    addChild(createMMLabel(progress, 24, {kActionX, kMiddle + 2}, {.color = color}));
    return;
  }
  if (!progress.empty()) addChild(createMMLabel(progress, 22, {kActionX, 108}, {.color = color}));
  button_ = createButton(g_load_ui + (task_.done ? "task_button_2.png" : "task_button_1.png"), "",
                         {kActionX, progress.empty() ? kMiddle : 54}, "BTN_" + toText(task_.entry),
                         getTxt(task_.done ? "b00080" : "c00072"));
  button_->setOnClickHandlerWithSound([this, act = std::move(act)] { act(*this); });
  addChild(button_);
  if (!task_.done) return;
  addGlow(*button_);
  TouchDispatcher::setQuick(*button_);  // one reward after the other
}

// Needs button_, so it is for finished tasks only: hasTaskAction is true for each of those. The
// entry passed to done is the one in the reply.
void TaskCell::handIn(EventTarget* owner, std::function<void(int)> done) {
  g_mediaManager->playEffect("common_awardvoice");
  proto::TaskPrizeReq request;
  request.set_entry(task_.entry);
  spend<proto::TaskPrizeRes>(*button_, request, owner,
                             [done = std::move(done)](const proto::TaskPrizeRes& reply) { done(reply.entry()); });
}

// The row starts to leave at 1.1 seconds, while the stamp is still fading, and done is called at
// 1.35. The button is switched off first so that the row cannot be tapped again on its way.
void TaskCell::showFlash(std::function<void()> done) {
  if (button_) button_->setEnabled(false);
  auto light = createSprite(g_load_ui + "task_flash.png");
  light->setAdditive(true);
  // The mask cuts the light off at the row's edges. It starts 160 to the left and travels 1030,
  // which brings it to the right edge at 870.
  addChild(make<MMRectMask>(Size{kSize.width - 12, kSize.height - 16}, Vec2{6, 8}, light, Vec2{-160, 3}));
  light->runAction(act::moveBy(0.6f, {kSize.width + 160, 0}));

  bool daily = task_.vo.integer("catalog") == TaskCatalog::Daily;
  auto stamp = createSprite(g_load_ui + (daily ? "task_task_ok.png" : "task_achive_ok.png"), kSize.width / 2, kMiddle);
  addChild(stamp, 10);
  stamp->runAction(
      act::sequence({act::scaleTo(0.1f, 1.4f), act::scaleTo(0.1f, 1), act::delay(0.1f), act::fadeOut(0.9f)}));
  auto leave = act::spawn({act::ease(Ease::QuadIn, act::moveBy(0.25f, {kSize.width, 0})), act::fadeOut(0.25f)});
  // done comes last in the sequence because the owner may rebuild the list in it.
  runAction(act::sequence({act::delay(1.1f), leave, act::call(std::move(done))}));
}

}  // namespace zaro
