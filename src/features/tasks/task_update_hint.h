// Tells of tasks that have just moved on, whatever screen is open: one after the other slides in from below, with its
// reward and the button that takes it or leads on. Waits while a fight or a box over the screen wants the player's
// eyes.
#pragma once
#include <deque>

#include "features/tasks/task_cell.h"

namespace zaro {

struct TaskChange;

class TaskUpdateHint : public MMNode {
 public:
  void ctor();

 private:
  void onTaskChange(const TaskChange& change);
  void next();
  void createHint(const ClientEvent& task);
  void act(TaskCell& cell);
  void hide();

  std::deque<int> taskHintTable_;  // entries that wait, the oldest first
  Ref<Node> hint_;                 // on show, with the mask under it
};

}  // namespace zaro
