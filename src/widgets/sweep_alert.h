// What sweeps brought in: cell after cell, the rewards pop out. The box can be closed when all are shown.
#pragma once
#include <string>
#include <vector>

#include "widgets/dialog.h"
#include "widgets/drop.h"
#include "widgets/mm_list_view.h"

namespace zaro {

struct SweepCell {
  std::string title;
  int64_t exp = 0, gold = 0;
  struct Rewards {
    DropList drops;  // when there are none, a text says so
    std::string title{};
  };
  std::vector<Rewards> rewards;
  bool finished = false;  // carries the stamp that all is done: beside the title, or alone when there is none
};

class SweepAlert : public MMDialog {
 public:
  void ctor(std::vector<SweepCell> cells);
  void close() override;

 private:
  void reveal(int index);
  void onListPlayEnd();

  Ref<MMListView> list_;
  bool canClose_ = false;
};

}  // namespace zaro
