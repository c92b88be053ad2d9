// The overview of what is worn: the ring of eight places, and the total that it gives to all heroes.
#pragma once
#include <array>

#include "features/artifacts/artifact_attr.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// One place of the ring, empty or with its artifact.
class ArtifactSlot : public MMNode {
 public:
  static constexpr float kSide = 130;
  void ctor(int place, std::function<void()> click);
  void refreshUI(const ArtifactInfo* artifact);
  void showLine(const std::string& effect);  // light from it to the middle of the ring; none for ""
  void setLineVisible(bool visible);
  const ArtifactInfo* artifact() const { return artifact_.entry ? &artifact_ : nullptr; }
  int place() const { return place_; }
  float towardsMiddle() const { return float(place_) * 45 + 45; }  // turns to there what points to the right

 private:
  int place_ = 0;
  ArtifactInfo artifact_{0};
  Ref<MMNode> content_;
  Ref<Node> line_;
};

inline constexpr int kPlaceSteps[] = {14030, 14050};  // of the guide: to wear an artifact, and to open it

// 640 pixels square; its position is its middle.
class ArtifactPandectView : public MMNode {
 public:
  using Click = std::function<void(const ArtifactSlot& slot)>;
  void ctor(Click click);
  void updatePandectView(const ArtifactDataHelp::Records& equiped);

 private:
  void onClick(int place) { click_(*slots_[size_t(place) - 1]); }
  void showOnceEffect(const std::string& colour);
  void showLights(bool shown);

  Click click_;
  std::array<Ref<ArtifactSlot>, kArtifactPlaces> slots_;
  Ref<Node> centre_, light_;
};

class ArtifactTotalPower : public MMNode {
 public:
  static constexpr Size kSize{430, 540};
  void ctor();
  void update(const proto::ArtifactSummary& total);

 private:
  Ref<MMScrollPanel> scrollPanel_;
  Ref<Node> noThingTxt_;
};

}  // namespace zaro
