/*
 * Queues the entries of pushed task changes and shows them one at a time over the open screen. A
 * change event puts an entry into taskHintTable_, and next(), run by that event and by a timer,
 * takes entries out while hint_ is null. Only hide() sets hint_ back to null, so every way out of
 * a hint has to end there, or the queue stands still.
 */
#include "features/tasks/task_update_hint.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "shell/open/tasks_open.h"
#include "shell/rpg_game.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"
#include "widgets/reward_panel.h"

namespace zaro {

void TaskUpdateHint::ctor() {
  addEventListener(INFO_TASK_CHANGE, this, &TaskUpdateHint::onTaskChange);
  schedule([this] { next(); }, 1);
}

void TaskUpdateHint::onTaskChange(const TaskChange& change) {
  ClientEvent* task = g_roleData->getTaskData(change.entry);
  if (!task || !task->vo || task->vo.integer("push") != 1) return;
  taskHintTable_.push_back(change.entry);
  next();
}

void TaskUpdateHint::next() {
  BaseUI* top = g_RPGGame->getFirstUI();
  if (top && top->modelName == UI_TASK) {  // there the player sees it all
    taskHintTable_.clear();
    return hide();
  }
  // createHint sets hint_ and so ends the loop; it goes round again only when a queued task no
  // longer exists. Entries held up by a fight or a box stay queued for the timer.
  while (!hint_ && !taskHintTable_.empty() && OpenBox::count() == 0 && !g_RPGGame->isInFight()) {
    ClientEvent* task = g_roleData->getTaskData(taskHintTable_.front());
    taskHintTable_.pop_front();
    if (task) createHint(*task);
  }
}

void TaskUpdateHint::createHint(const ClientEvent& task) {
  hint_ = make<MMNode>();
  hint_->addChild(make<GameMaskPanel>([this] { hide(); }));
  addChild(hint_);
  auto cell = make<TaskCell>(task, [this](TaskCell& cell) { act(cell); });
  auto title = createSprite(g_load_ui + "task_small_title.png", TaskCell::kSize.width / 2, TaskCell::kSize.height + 16);
  title->addChild(createMMLabel(getTxt("c00076"), 26, {title->width() / 2, title->height() / 2}));
  cell->addChild(title);
  Vec2 corner = g_gameManager->getLeftBottomPos();
  // Starts out of sight, height + 50 under the window's lower edge. The moves below add up to
  // height + 50 - 20 + 30 - 10 = height + 50, so the cell comes to rest on that edge.
  cell->setPosition(corner.x + (g_gameManager->winSize.width - TaskCell::kSize.width) / 2,
                    corner.y - TaskCell::kSize.height - 50);
  cell->setTouchHandler(keepTouch);
  hint_->addChild(cell);
  playEffect(*cell, task.done ? "achievement_accomplished" : "achievement_enter", "effect",
             {TaskCell::kSize.width / 2, TaskCell::kSize.height / 2}, 10);
  cell->runAction(act::sequence({act::moveBy(0.3f, {0, TaskCell::kSize.height + 50}), act::moveBy(0.1f, {0, -20}),
                                 act::moveBy(0.15f, {0, 30}), act::moveBy(0.05f, {0, -10})}));
}

void TaskUpdateHint::act(TaskCell& cell) {
  // A copy, as hide() drops the hint with the cell before followTask needs the task.
  ClientEvent task = cell.task();
  if (!task.done) {
    hide();
    return followTask(task);
  }
  cell.handIn(this, [this, drops = int(task.vo.integer("drops"))](int) {
    // A tap on the mask may have closed the hint before the answer came.
    if (hint_) hint_->setVisible(false);  // the next one waits for the end of the rewards
    showRewards(drops, this, [this] { hide(); });
  });
}

void TaskUpdateHint::hide() {
  if (hint_) hint_->removeFromParent();
  hint_ = nullptr;
}

}  // namespace zaro
