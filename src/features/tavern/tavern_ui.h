// The tavern: heroes and items are drawn here.
#pragma once
#include <memory>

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
  void onPlayer(const FieldChanges& changes);
  void onItems(const ItemChange&) { showPrices(); }  // tickets pay as well
  void showPrices();
  void raiseResources(bool raised);

  Ref<TavernFg> tavernFg_;
  Ref<TavernStage> tavernStage_;
  std::string oldMusic_;
  std::weak_ptr<void> drawing_;  // the server is asked for one
  Timer free_;                   // until the next free draw
};

}  // namespace zaro
