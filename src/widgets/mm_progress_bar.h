// Bars. MMProcessBar fills smoothly, over full laps when levels are gained; MMProcessBar2 drops at once and lets a
// trail follow (hit points); MMProgressBar counts points towards a maximum that grows with each level.
#pragma once
#include <functional>
#include <string>

#include "engine/progress.h"
#include "widgets/mm_label.h"

namespace zaro {

struct BarMove {
  float speed = 0;  // the whole move takes 1 / speed seconds; 0: at once
  std::function<void()> finished;
  std::function<void()> lap;  // the bar was full and starts anew
  bool zeroAtLap = false;     // an end exactly on a full lap shows an empty bar
};

class MMProcessBar : public MMNode {
 public:
  void ctor(const std::string& background, const std::string& fill);
  void setText(const std::string& text, float size = 20, Color color = C3_WHITE);
  void setProgress(double current, double maximum, BarMove move = {});
  // A fraction; above 1 it counts whole laps: from 0.3 to 2.5 fills, starts anew twice and ends half full.
  void setProgress2(float target, BarMove move = {});
  float rate() const { return rate_; }
  void clearAction();
  ProgressBar& fore() { return *fore_; }
  float totalWidth() const { return fore_->width(); }

 protected:
  void show(float rate, bool zeroAtLap);

 private:
  Ref<ProgressBar> fore_;
  Ref<MMLabel> label_;
  float rate_ = 1;
};

class MMProcessBar2 : public MMNode {
 public:
  // Without a trail picture the trail is the front, paler.
  void ctor(const std::string& background, const std::string& front, const std::string& trail = "");
  void setProgress(double current, double maximum, float speed = 0, std::function<void()> finished = {});
  void setProgress2(float target, float speed = 0, std::function<void()> finished = {});
  float rate() const { return rate_; }
  void clearAction();

 private:
  Ref<ProgressBar> front_, trail_;
  float rate_ = 1;
};

class MMProgressBar : public MMNode {
 public:
  void ctor(const std::string& background, const std::string& fill, float x = 0, float y = 0);
  void setPercent(int64_t current, int64_t maximum);
  void setBarText(const std::string& text, bool full = true);  // in place of the numbers
  void showText(bool shown) { barTxt_->setVisible(shown); }
  void setTxtColor(Color color) { barTxt_->setColor(color); }

  // Half a second's way to the target. At every full bar `lap` gives the next maximum; 0 means that there is no next
  // level. While a move runs, a further one goes on from where it stands.
  using Lap = std::function<int64_t(int64_t maximum)>;
  void setProgress(int64_t target, int64_t maximum, Lap lap = {}, std::function<void()> finished = {});
  void addProgress(int64_t amount);
  bool isAnim() const { return frames_ > 0; }
  int64_t curNum() const { return curNum_; }
  int64_t maxNum() const { return maxNum_; }

 protected:
  void update(float seconds) override;

 private:
  void show(int64_t current, int64_t maximum);

  Ref<ProgressBar> fill_;
  Ref<MMLabel> barTxt_;
  Lap lap_;
  std::function<void()> finished_;
  double shown_ = 0, ahead_ = 0;  // the value on the way, and how much is still to come
  int64_t curNum_ = 0, maxNum_ = 0;
  int frames_ = 0;
};

}  // namespace zaro
