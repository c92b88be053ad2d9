// Advancing: what the next stage of an artifact is called and opens, and what it takes.
#pragma once
#include "features/artifacts/artifact_view.h"

namespace zaro {

class AdvancePanel : public MMNode {
 public:
  void ctor(const proto::ArtifactRes& data, const ArtifactView::Window& window);
  void update(const proto::ArtifactRes& data);

 private:
  void show();
  void addStage(const ArtifactInfo& artifact, float x);
  void addRecipe(const ArtifactDataHelp::Recipe& recipe);
  void onAdvanceClick();

  ArtifactView::Window window_;
  ArtifactInfo artifact_{0};
  Ref<MMNode> content_;
  Ref<MMSButton> button_;
};

// The show after it: the stage before, the new one, and what has opened.
class ArtifactAdvSucPanel : public MMNode {
 public:
  void ctor(const ArtifactInfo& before, const ArtifactInfo& after);
};

}  // namespace zaro
