// Pictures shown in part: along a line (bars) or around the centre (cool-downs).
#pragma once
#include "engine/sprite.h"

namespace zaro {

class ProgressBar : public Sprite {
 public:
  enum class From { Left, Right, Bottom, Top };
  void ctor(const std::string& picture, From from = From::Left);
  // With margins the filled part keeps its round ends, else the picture is cut.
  void setMargins(Scale9Sprite::Margins margins);
  float percent() const { return percent_; }
  void setPercent(float percent);

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  Ref<Scale9Sprite> slices_;
  From from_ = From::Left;
  float percent_ = 100;
};

class RadialProgress : public Sprite {
 public:
  void ctor(const std::string& picture) { Sprite::ctor(picture); }
  float percent() const { return percent_; }
  void setPercent(float percent) { percent_ = percent; }
  void setReversed(bool reversed) { reversed_ = reversed; }  // anticlockwise from the top
  Ref<Action> run(float from, float to, float seconds);

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  float percent_ = 100;
  bool reversed_ = false;
};

// A line that a moving node leaves behind and that fades. Give it the positions, or make it follow one node.
class MotionStreak : public Node {
 public:
  void ctor(float fadeSeconds, float leastSegment, float width, Color color, const std::string& picture);
  void follow(Node* node) { followed_ = node; }
  void addPoint(Vec2 point);  // in this node's coordinates
  void reset() { points_.clear(); }

 protected:
  void onEnter() override { scheduleUpdate(); }
  void update(float seconds) override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Point {
    Vec2 at;
    float age;
  };
  std::vector<Point> points_;
  Weak<Node> followed_;
  Ref<Texture> texture_;
  float fade_ = 0, least_ = 0, width_ = 0;
};

}  // namespace zaro
