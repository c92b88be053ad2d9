// The choice between angel trial, gold trial, hero trial and tower. Opens with TrialSelectOpen or nothing.
#pragma once
#include "shell/base_ui.h"
#include "widgets/guide_points.h"
#include "widgets/mode_carousel.h"

namespace zaro {

class TryTypeSelectUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnter() override;

 private:
  void initNewGuide();

  Ref<TryTypeSelectBasePanel> tryTypeSelectPanel_;
};

}  // namespace zaro
