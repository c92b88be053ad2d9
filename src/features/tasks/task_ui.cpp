/*
 * Runs the task screen: two tabs over one list, with the number of finished rows on each tab. A
 * tap goes through act, which either hands the task in or follows it. After a reward, retire sends
 * the row out, and the list is rebuilt when the last such row has left. leaving_ counts these rows
 * and holds back rebuilds in the meantime, whereas the numbers on the tabs are updated at once.
 * TaskUI2 differs in its kind of list and in how a row leaves it.
 */
#include "features/tasks/task_ui.h"

#include <algorithm>

#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/tasks_open.h"
#include "shell/ready_tasks.h"
#include "widgets/guide_points.h"
#include "widgets/list_refresh.h"
#include "widgets/mm_task_list_view.h"

namespace zaro {

constexpr Size kWindow{960, 600};
constexpr int kBackSteps[] = {10420, 10620}, kRowSteps[] = {10410, 10610};  // of the guide
constexpr int kGuidedTask = 10920;                                          // or, when it is long done, another

void TaskUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "taskUIBigBg",
                      .backgroundSize = kWindow,
                      .title = getTxt("d00265"),
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true});
  // The list has to exist before buildTabs, because choosing a tab fills it through selectHdr.
  list_ = createList((kWindow.width - TaskCell::kSize.width) / 2, 24, TaskCell::kSize.width, 490);
  list_->setCellSize(TaskCell::kSize);
  addChild(list_);
  buildTabs();
  showBtnNum();
  addEventListener(INFO_TASK_CHANGE, this, &TaskUI::onTaskChange);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &TaskUI::onRecord);
  addEventListener(SUVO_CHANGE_MAIN_CITY_BG_EVENT, this, &TaskUI::onMinute);
}

// If daily tasks are not open yet, their tab is hidden and the other one moves up into its place.
void TaskUI::buildTabs() {
  bool dailyOpen = g_functionType->checkIsOpend(FunctionType::USUAL_TASK_TYPE, false);
  auto tab = [](const char* titleKey) {
    auto button = make<MMSBtnWithNum>(g_load_ui + "btn/tab_btn21.png", 0.f, 0.f, getTxt(titleKey),
                                      g_load_ui + "btn/tab_normal.png");
    button->title().setFontSize(24);
    button->title().setBox({58, 0});  // two signs a line
    button->title().setHAlign(HAlign::Center);
    return button;
  };
  dailyTab_ = tab("d00265");
  achieveTab_ = tab("d00266");
  dailyTab_->setVisible(dailyOpen);
  tabs_ = make<MMSTabGroup>(0.f, 0.f, [this](int, int) { selectHdr(); });
  tabs_->addTab(dailyTab_, -30, 430);
  tabs_->addTab(achieveTab_, -30, dailyOpen ? 290 : 430);
  addChild(tabs_, -200);
  // What the screen was opened with decides the tab: a TaskOpen leads to its task, a number other
  // than 0 names the tab, and otherwise the daily tab is chosen if it has any rows.
  if (auto* task = data_.get<TaskOpen>()) return lookAt(task->entry);
  int wanted = data_.getOr<int>();
  bool hasDaily = dailyOpen && !getTaskRows(TaskCatalog::Daily, {.hidden = true}).empty();
  tabs_->setSelectIndex(wanted ? wanted : hasDaily ? 1 : 2);
}

void TaskUI::lookAt(int entry) {
  ClientEvent* wanted = g_roleData->getTaskData(entry);
  tabs_->setSelectIndex(wanted && wanted->vo.integer("catalog") == TaskCatalog::Daily ? 1 : 2);
  auto rows = getRows(catalog());
  // Compares the sort column and not the entry, since the wanted task may be folded into a row
  // that shows another one of its group.
  auto at = std::ranges::find_if(
      rows, [&](auto& task) { return wanted && task.vo.integer("sort") == wanted->vo.integer("sort"); });
  list_->showCell(int(at - rows.begin()));
}

void TaskUI::selectHdr() {
  setTitle(getTxt(catalog() == TaskCatalog::Daily ? "d00265" : "d00266"));
  // Each tab has its own picture for an empty list, so the old one is replaced; showRows decides
  // whether it can be seen.
  if (finished_) finished_->removeFromParent();
  finished_ =
      createSprite(g_load_ui + (catalog() == TaskCatalog::Daily ? "finishTaskIcon.png" : "finishAchiveIcon.png"),
                   kWindow.width / 2, kWindow.height / 2 - 40);
  addChild(finished_);
  // The count belongs to the rows of the tab just left. Kept above 0, it would stop onTaskChange
  // from showing the new ones.
  leaving_ = 0;
  list_->jumpToTop();
  showRows();
}

// Grouping by kind also takes in the tasks that the list otherwise leaves out.
std::vector<ClientEvent> TaskUI::getRows(TaskCatalog catalog) const {
  return getTaskRows(catalog, {.group = group_, .hidden = group_ == TaskGroup::Kind});
}

// Picks the two rows the guide may point at before it makes the cells. One is the first finished
// task that leads to experience; the other is the guided task or, without it, the first finished
// row. An entry of 0 stands for none.
void TaskUI::showRows() {
  auto rows = getRows(catalog());
  finished_->setVisible(rows.empty());
  auto first = std::ranges::find_if(rows, [](auto& task) { return task.done && leadsToExperience(task); });
  int leads = first == rows.end() ? 0 : first->entry;
  auto guided = std::ranges::find(rows, kGuidedTask, &ClientEvent::entry);
  if (guided == rows.end()) guided = std::ranges::find_if(rows, &ClientEvent::done);
  int begins = guided == rows.end() ? 0 : guided->entry;
  refreshList(*list_, rows, [this, leads, begins](const ClientEvent& task, int) {
    auto cell = make<TaskCell>(task, [this](TaskCell& cell) { act(cell); });
    auto pointAt = [&](int step) {
      // The guide gets the same action as a tap on the row's button, so both ways run through act.
      g_newGuideManager->setCheckPoint(step, cell->button(), UI_TASK, [this, cell = cell.get()] { act(*cell); });
    };
    if (task.entry == begins) pointAt(kRowSteps[0]);
    if (task.entry == leads) pointAt(kRowSteps[1]);
    return cell;
  });
}

void TaskUI::showBtnNum() {
  // Kept so that onMinute can tell whether the number has changed.
  ready_ = getReadyNum(TaskCatalog::Daily, group_);
  dailyTab_->updateBtnData(ready_);
  achieveTab_->updateBtnData(getReadyNum(TaskCatalog::Achievement, group_));
}

// --- what a row does

void TaskUI::act(TaskCell& cell) {
  // A copy, so that the check after followTask does not depend on the row still being there.
  ClientEvent task = cell.task();
  if (task.done) return cell.handIn(this, [this](int entry) { retire(entry); });
  followTask(task);
  if (task.vo.integer("where") == FunctionType::FRACTION_TYPE) onBackHandler();
}

// With two rows handed in shortly after each other, leaving_ goes to 2, then 1, then 0, and only
// the second departure rebuilds the list. A rebuild after the first would cut the other one short.
// If no row shows the entry and none is leaving, the list is rebuilt straight away.
void TaskUI::retire(int entry) {
  showBtnNum();
  for (int i = 0; i < list_->count(); ++i) {
    auto* cell = list_->cell<TaskCell>(i);
    if (!cell || cell->task().entry != entry) continue;
    ++leaving_;
    return sendOut(i, [this] {
      if (--leaving_ == 0) showRows();
    });
  }
  if (leaving_ == 0) showRows();
}

Ref<MMListView> TaskUI::createList(float x, float y, float width, float height) {
  return createListView(x, y, width, height);
}

void TaskUI::sendOut(int index, std::function<void()> done) {
  list_->cell<TaskCell>(index)->showFlash(std::move(done));
}

void TaskUI::onRecord() {
  leaving_ = 0;  // the rows on their way are made anew as well
  showBtnNum();
  showRows();
}

// While rows are leaving only the numbers change; the last of those rows brings the list up to
// date.
void TaskUI::onTaskChange(const TaskChange&) {
  showBtnNum();
  if (leaving_ == 0) showRows();
}

// Some tasks, the meals, can be handed in at certain hours only.
void TaskUI::onMinute(const bool&) {
  // Rebuilds only when the number of finished daily rows differs from the one last shown.
  if (ready_ != getReadyNum(TaskCatalog::Daily, group_)) onTaskChange({});
}

// --- the guide, and leaving

void TaskUI::onEnter() {
  BaseUI::onEnter();
  for (int step : kBackSteps)
    g_newGuideManager->setCheckPoint(step, childByName("baseUIBackBtn"), UI_TASK, [this] { onBackHandler(); });
  // The row steps point at buttons inside the list, so they are checked once its cells are loaded.
  list_->onLoadComplete([] {
    for (int step : kRowSteps) g_newGuideManager->check(step);
  });
}

Ref<MMListView> TaskUI2::createList(float x, float y, float width, float height) {
  auto list = make<MMTaskListView>(Size{width, height});
  list->setPosition(x, y);
  return list;
}

// The cast relies on the list that TaskUI2::createList makes, so the two must change together.
void TaskUI2::sendOut(int index, std::function<void()> done) {
  static_cast<MMTaskListView&>(*list_).removeCellByIndex(index, std::move(done));
}

// Sends the notice before the base class closes the screen.
void TaskUI::close() {
  dispatchEvent(TASK_REFRESH_NOTIFY);
  BaseUI::close();
}

}  // namespace zaro
