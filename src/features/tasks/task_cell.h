// One task in a list: picture, title, reward, how far it has come, and the button that hands it in or leads on.
#pragma once
#include <functional>

#include "features/tasks/task_rules.h"
#include "proto/record.pb.h"
#include "widgets/mm_button.h"

namespace zaro {

class TaskCell : public MMNode {
 public:
  static constexpr Size kSize{870, 142};
  void ctor(const ClientEvent& task, std::function<void(TaskCell& cell)> act);

  const ClientEvent& task() const { return task_; }
  MMSButton* button() const { return button_.get(); }  // null where there is nothing to do but wait
  // Asks for the reward of a finished task. `done` comes once the player has it, unless the owner has gone by then.
  void handIn(EventTarget* owner, std::function<void(int entry)> done);
  void showFlash(std::function<void()> done);  // it has been handed in: light, a stamp, and the row leaves

 private:
  void addTexts();
  void addReward();
  void addAction(std::function<void(TaskCell& cell)> act);

  ClientEvent task_{proto::TaskRecord()};
  Ref<MMSButton> button_;
};

}  // namespace zaro
