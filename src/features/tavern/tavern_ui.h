// The tavern: heroes and items are drawn here.
#pragma once
#include "engine/scheduler.h"
#include "features/tavern/tavern_cards.h"
#include "features/tavern/tavern_stage.h"
#include "shell/base_ui.h"

namespace zaro {

class TavernUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onEnter() override;
  void onExit() override;
  void onBackHandler() override;

 private:
  void draw(int gacha, MMSButton& button);
  void onDrawn(int gacha, const proto::GachaRes& reply);
  void closeStage();
  void onTold();
  void raiseResources(bool raised);

  Ref<TavernFg> tavernFg_;
  Ref<TavernStage> tavernStage_;
  std::string oldMusic_;
  Timer free_;  // until the next free draw
};

}  // namespace zaro
