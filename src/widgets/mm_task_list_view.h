// A list of one column whose rows slide: away when they are done, in between others, over each other.
#pragma once
#include "widgets/mm_list_view.h"

namespace zaro {

class MMTaskListView : public MMListView {
 public:
  void removeCellByIndex(int index, std::function<void()> done = {});  // to the left; what lies below follows up
  void insertCell(const Ref<Node>& cell, int index);
  void replaceCellByIndex(int index, std::function<Ref<Node>()> make);  // the new one is made once the old one is gone
  void changeCellPos(int from, int to);                                 // at once ...
  void changeCellPos2(int from, int to);                                // ... or gliding

 private:
  void slideAway(int index, std::function<void(Node& cell)> done);
  void reorder(int from, int to);
  int indexOf(const Node& cell) const;
  void closeUp(float seconds);
};

}  // namespace zaro
