// Feeding: things from the bag raise an artifact's level, for gold.
#pragma once
#include "features/artifacts/artifact_view.h"
#include "widgets/feed_grid.h"

namespace zaro {

class PromotPanel : public MMNode {
 public:
  void ctor(const proto::ArtifactRes& data, const ArtifactView::Window& window);
  void update(const proto::ArtifactRes& data);

 private:
  LevelGain gainOf(int64_t exp) const;
  void showChoice();
  void swallowBtnClick();
  void sureSwallow();

  ArtifactView::Window window_;
  ArtifactInfo artifact_{0};
  Ref<GrowthBar> bar_;
  Ref<FeedGrid> listview_;
  Ref<ResIconNum> cost_;
  Ref<MMSButton> button_;
};

}  // namespace zaro
