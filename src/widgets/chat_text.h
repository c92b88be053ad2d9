// What people say: words with little faces among them, and the list that such lines scroll in.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "engine/rich_text.h"
#include "engine/scroll_view.h"

namespace zaro {

// The words for the faces: "[微笑]" in a line shows as the first one.
const std::vector<std::string>& chatFaces();
std::string chatFacePicture(size_t index);  // from 0
// A line as it was sent (base/chat_markup.h). What players say has the given colour.
std::vector<RichPart> chatParts(const std::string& markup, float size, Color said = {});

// New lines come below the others; the oldest go when there are too many. A small list can show whole ones only, so
// that it doesn't begin in the middle of what somebody said.
class ChatText : public ScrollView {
 public:
  void ctor(Size size, size_t mostRows, float gap, bool wholeRows = false);
  void addRow(const Ref<Node>& row);  // scrolls along unless the player reads further up
  void clear();

 private:
  size_t mostRows_ = 0;
  float gap_ = 0, rest_ = 0;  // where the list stands when nobody scrolls
  bool wholeRows_ = false;
  std::deque<Ref<Node>> rows_;
};

}  // namespace zaro
