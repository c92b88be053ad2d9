// The player's artifacts: what is worn and what it gives to all heroes. A tap on a place opens its artifact, or the bag
// with what would fit.
#pragma once
#include <optional>

#include "features/artifacts/artifact_view.h"
#include "features/artifacts/artifacts_told.h"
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
  void updateUI();
  void onWorn();
  void openSlot(const ArtifactSlot& slot);
  void onArtifact();
  void closeView();
  void onStrength(const proto::ArtifactStrengthNtf& change);

  Ref<Node> overview_;
  Ref<ArtifactTotalPower> totalPowerPanel_;
  Ref<ArtifactPandectView> pandectView_;
  std::vector<int64_t> worn_;  // the ids of what the ring shows
  std::optional<OneArtifact> artifact_;
  Ref<ArtifactView> artifactView_;
};

}  // namespace zaro
