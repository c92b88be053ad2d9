// The game's texts: labels that count, pairs of numbers, names that scroll in a narrow place, prices, text fields.
#pragma once
#include <functional>
#include <string>

#include "engine/clip.h"
#include "engine/label.h"
#include "engine/text_field.h"
#include "qx/mm_node.h"
#include "services/colors.h"

namespace zaro {

struct LabelStyle {
  Size dimensions{};  // wraps in this width; a height of 0 is free
  HAlign hAlign = HAlign::Left;
  VAlign vAlign = VAlign::Top;
  bool stroke = true;
  Vec2 anchor{0.5f, 0.5f};
  Color strokeColor = C3_BLACK2;
  Color color = C3_WHITE;
  float maxWidth = 0;  // a longer line is drawn narrower
};

struct RollOptions {
  std::function<void(int64_t target)> finished;
  std::function<std::string(int64_t number)> format;  // how each number is shown
};

struct CountdownOptions {
  std::function<std::string(int64_t seconds)> format;  // "04:59" when none is given
  std::function<void()> finished;                      // once, when the time has come
};

class MMLabel : public Label {
 public:
  void ctor(const std::string& text = "", float size = 24, const LabelStyle& style = {});

  // Counts from the number shown to the target, slowly first.
  void rollText(int64_t target, float seconds, RollOptions options = {});
  void clearRollAction();

  // Shows the time left until a point of the server's clock, every second anew.
  void countDown(int64_t endTime, CountdownOptions options = {});
  void stopCountDown();

 private:
  int64_t rollNum_ = 0;
};

// Two texts and what stands between them, each in its colour.
class MMNumPerNumLabel : public MMNode {
 public:
  void ctor(float size = 24);
  void updateShow(const std::string& left, const std::string& right, Color leftColor = C3_WHITE1,
                  Color rightColor = C3_WHITE1, const std::string& split = "/");
  // What the player has of what is needed: green when it is enough, else red.
  void showOwned(int64_t owned, int64_t needed);

 private:
  Ref<MMLabel> left_, split_, right_;
};

// A currency's icon and a number.
class ResIconNum : public MMNode {
 public:
  void ctor(int type, int64_t number, float size = 24);
  void updateNum(int64_t number);
  void updateResType(int type);
  void setIsIconLeft(bool left);  // else the number stands before its icon
  // A price: red while the player has less. Call it again when that may have changed.
  void markIfMissing();
  MMLabel& label() { return *label_; }

 private:
  void layout();
  Ref<Node> icon_;
  Ref<MMLabel> label_;
  int type_ = 0;
  int64_t number_ = 0;
  float size_ = 24;
  bool iconLeft_ = true;
};

// A name and its value.
struct RecordStyle {
  Vec2 valuePosition{};
  float size = 24;
  Color fieldColor = C3_WHITE, valueColor = C3_WHITE;
  bool fieldOutlined = true, valueOutlined = true;
};

class RecordText : public MMNode {
 public:
  // A field that names a .png is shown as that picture.
  void ctor(const std::string& field, const std::string& value, const RecordStyle& style);
  void setValue(const std::string& value) { value_->setText(value); }
  void setRecordAlignment(HAlign alignment);  // on which side of its place each of the two begins
  void setFieldImgScale(float scale);         // of a field that is a picture
  MMLabel& value() { return *value_; }

 private:
  Ref<MMLabel> field_, value_;
};

// Keeps content readable that is wider than its place: it runs through, or swings from one end to the other.
class MMAutoScrollLabel : public MMNode {
 public:
  void ctor(float x, float y, float width, float height, bool swings = false);
  // Shows a text (in the middle when it fits); every further one starts the movement anew.
  void setText(const std::string& text, float size = 24, Color color = C3_WHITE);
  void addScrollNode(const Ref<Node>& node, bool centre = false);
  void resize(Size size);  // another size for the place
  void setScrollSpeed(float pixelsPerSecond) { moveSpeed_ = pixelsPerSecond; }
  void startScroll();

 private:
  Ref<ClipRect> clipNode_;
  Ref<Node> scrollNode_;
  float moveSpeed_ = 70;
  bool swings_ = false, autoCenter_ = false;
};

class MMAutoSwingLabel : public MMAutoScrollLabel {
 public:
  void ctor(float x, float y, float width, float height) { MMAutoScrollLabel::ctor(x, y, width, height, true); }
};

class MMTextField : public TextField {
 public:
  void ctor(float size, const std::string& placeholder, Vec2 position, int maxLength, Vec2 anchor, Size touchSize);
};

}  // namespace zaro
