// The furnace: up to five stacks of artifacts and pieces are smelted into points for the artifact shop, gold and
// potions. Opens with a Food that is chosen at once, or with nothing.
#pragma once
#include <array>

#include "features/artifacts/artifact_data_help.h"
#include "features/artifacts/artifacts_told.h"
#include "shell/base_ui.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"

namespace zaro {

class ArtifactComposeUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onExit() override;

 private:
  static constexpr int kSlots = 5;
  void buildFurnace();
  void buildList();
  void showList();
  void chooseFirst(const Food& food);
  bool allow(const Food& food, int count);
  void flyToSlot(const Food& food);
  void onChangeBagNum();
  void autoFill();
  void updateDropShow();
  void smelt();
  void onSmelted(const proto::ArtifactSmeltRes& reply);

  struct Slot {
    Ref<MMNode> place;
    Food food{};         // entry 0: empty
    bool flies = false;  // on its way there
  };
  Told<proto::ArtifactSmeltListReq, proto::ArtifactSmeltListRes> told_{ARTIFACT_SMELT_TOLD};
  ArtifactList artifacts_;  // those with a level of their own
  bool isFirstChosen_ = false;
  Ref<MMAloneLayer> blocker_;
  Ref<FoodGrid> list_;
  std::array<Slot, kSlots> equipItemList_;
  Ref<Node> furnace_, drops_;
  Ref<MMLabel> caption_, description_, nothing_;
  Ref<MMSButton> smeltBtn_;
};

}  // namespace zaro
