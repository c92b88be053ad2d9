// Changing: the artifacts that could take the place of the one that is worn.
#pragma once
#include "features/artifacts/artifact_view.h"

namespace zaro {

// One cell of a grid of artifacts: its icon, and a frame while it is the chosen one.
class ArtifactCell : public MMNode {
 public:
  static constexpr Size kSize{124, 124};
  void ctor(const ArtifactInfo& artifact, std::function<void(ArtifactCell& cell)> tapped);
  const ArtifactInfo& artifact() const { return artifact_; }
  void setSelected(bool selected);
  void setMissing(bool missing) {
    icon_->setGrey(missing);
    icon_->dark(missing);
  }
  void refresh();  // what the bag holds of it
  void onItemClick() { tapped_(*this); }

 private:
  ArtifactInfo artifact_{0};
  std::function<void(ArtifactCell&)> tapped_;
  Ref<MMPieceItem> icon_;
  Ref<Node> frame_;
};

class ChangePanel : public MMNode {
 public:
  void ctor(const proto::ArtifactRes& data, const ArtifactView::Window& window);
  void update(const proto::ArtifactRes& data);

 private:
  void select(ArtifactCell& cell);
  void change();

  ArtifactView::Window window_;
  Ref<MMListView> listview_;
  Ref<ArtifactCell> selectedBox_;
  Ref<MMSButton> btnChange_;
  Ref<Node> empty_;
};

// Asks to wear an artifact.
void equipArtifact(const ArtifactInfo& artifact, MMSButton& button, EventTarget* owner);

}  // namespace zaro
