// The player's artifacts: what is worn and what it gives to all heroes. A tap on a place opens its artifact, or the bag
// with what would fit. Opens with the server's answer (ArtifactsRes).
#pragma once
#include "features/artifacts/artifact_view.h"
#include "features/artifacts/pandect_view.h"
#include "shell/base_ui.h"

namespace zaro {

class ArtifactUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;  // from one artifact back to the overview

 private:
  void addButtons();
  void updateUI(const proto::ArtifactsRes& worn);
  void openSlot(const ArtifactSlot& slot);
  void openView(const proto::ArtifactRes& artifact);
  void closeView();
  void onEquiped(const proto::ArtifactEquipRes& reply);
  void onStrength(const proto::ArtifactStrengthNtf& change);

  Ref<Node> overview_;
  Ref<ArtifactTotalPower> totalPowerPanel_;
  Ref<ArtifactPandectView> pandectView_;
  Ref<ArtifactView> artifactView_;
};

}  // namespace zaro
