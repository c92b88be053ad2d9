// The player's tasks: those of the day and the achievements, in two tabs. Opens where it is told to (tasks_open.h),
// else on the day's tasks as long as there are any.
#pragma once
#include "features/tasks/task_cell.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

struct TaskChange;

class TaskUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onEnter() override;
  virtual Ref<MMListView> createList(float x, float y, float width, float height);
  virtual void sendOut(int index, std::function<void()> done);  // a row that has been handed in

  TaskGroup group_ = TaskGroup::Sort;
  Ref<MMListView> list_;

 private:
  void buildTabs();
  TaskCatalog catalog() const { return tabs_->getSelectIndex() == 1 ? TaskCatalog::Daily : TaskCatalog::Achievement; }
  void lookAt(int entry);
  void selectHdr();
  std::vector<ClientEvent> getRows(TaskCatalog catalog) const;
  void showRows();
  void showBtnNum();
  void act(TaskCell& cell);
  void retire(int entry);
  void onTaskChange(const TaskChange& change);
  void onRecord();
  void onMinute(const bool&);

  int ready_ = 0;  // tasks of the day that can be handed in

  Ref<MMSTabGroup> tabs_;
  Ref<MMSBtnWithNum> dailyTab_, achieveTab_;
  Ref<Node> finished_;
  int leaving_ = 0;  // rows on their way out: the list waits for them
};

// The same with one row for each kind of task, also those that the other keeps off; what is handed in slides away.
class TaskUI2 : public TaskUI {
 public:
  TaskUI2() { group_ = TaskGroup::Kind; }

 protected:
  Ref<MMListView> createList(float x, float y, float width, float height) override;
  void sendOut(int index, std::function<void()> done) override;
};

}  // namespace zaro
