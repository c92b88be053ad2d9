// Covers the screen while the game logs in or a scene loads: a bar that fills, and a line that tells what goes on.
#pragma once
#include <optional>
#include <string>

#include "engine/label.h"
#include "engine/progress.h"
#include "qx/mm_node.h"
#include "services/layer_manager.h"

namespace zaro {

class LoadingManager : public MMNode {
 public:
  void ctor();  // puts itself on the display
  void setStr(const std::string& text);
  void setPercent(float percent) { percent_ = std::max(percent_, percent); }
  void start();  // all is there: fills up and goes by itself
  void clear();

 protected:
  void update(float seconds) override;
  void onExit() override;

 private:
  Ref<ProgressBar> loadingBar_;
  Ref<Label> tipsTF_;
  float percent_ = 0;
  std::optional<OpenBox> cover_;
  bool finishing_ = false;
};

}  // namespace zaro
