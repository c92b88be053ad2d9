// The modal box of the whole game, and the layer that takes every touch while something must not be disturbed.
//
//   MMAlert::show(getTxt("d00123", price), {.ok = [this] { buy(); }, .isCancel = true, .target = this});
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/label.h"
#include "qx/mm_node.h"
#include "services/layer_manager.h"

namespace zaro {

struct AlertOptions {
  std::function<void()> ok{};
  bool isCancel = false;  // with a cancel button
  std::function<void()> cancel{};
  bool cancelGivesUp = false;           // it costs something: the back key only closes the box
  std::string okBtnStr{}, cancelStr{};  // other button titles
  bool isGuide = true;                  // the guide stands back meanwhile; false: the guide may press OK
  bool showClose = false;               // with a close button in the corner
  HAlign alertAlign = HAlign::Center;
  bool emptyClose = false;  // a tap beside the buttons closes
  Owner target;             // who asks: when he goes, so does the box, and neither ok nor cancel is called
};

// One is in view at a time. A question that waits for its answer comes back when the box that covers it has gone; a
// mere notice, and an earlier question of the same `target`, are replaced.
class MMAlert : public MMNode {
 public:
  static MMAlert* show(const std::string& text, AlertOptions options);
  static MMAlert* show(const std::string& text) { return show(text, {.target = nullptr}); }
  // A node of the caller's, placed around the middle of the box.
  static MMAlert* show(const Ref<Node>& content, AlertOptions options);
  static MMAlert* current();

  void ctor(const Ref<Node>& content, AlertOptions options);
  void clear();

 protected:
  void onEnter() override;
  void onExit() override;

 private:
  void close(const std::function<void()>& answer);
  bool outlives(const AlertOptions& next) const;

  AlertOptions options_{.target = nullptr};
  std::optional<OpenBox> box_;
  bool open_ = false;
};

// Takes every touch while it is shown, over a shade or none, with a text or none.
class MMAloneLayer : public MMNode {
 public:
  void ctor(float shade = 0);  // opacity 0 to 255
  // Puts a new one on the display.
  static Ref<MMAloneLayer> create(float shade = 0);

  void show(const std::string& text = "");
  void show(const Ref<Node>& content);
  void hide() { setVisible(false); }
  void dispose() { removeFromParent(); }
  // Called when a touch ends.
  std::function<void()> clickHandle;

 protected:
  void update(float seconds) override;

 private:
  Ref<Node> content_;
};

}  // namespace zaro
