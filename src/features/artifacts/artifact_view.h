// One worn artifact: what it gives, and three tabs to feed it, to advance it, and to change it for another.
#pragma once
#include "features/artifacts/artifact_info_view.h"
#include "qx/event_manager.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

// Another artifact is worn now, as the server tells: whoever offered it closes.
inline constexpr Event<> equip_succees_from_bag_event{"equip_succees_from_bag_event"};

class ArtifactView : public MMNode {
 public:
  // What a tab may ask of the window around it.
  struct Window {
    Node* screen;  // over which boxes are shown
    std::function<void(int entry, int level)> preview;
    std::function<void(const ArtifactInfo& candidate)> showCandidate;
    std::function<void()> toFeeding;
  };
  void ctor(const proto::ArtifactRes& artifact, Node& screen);
  void update(const proto::ArtifactRes& artifact);  // it has grown

 private:
  enum Tab { Feeding = 1, Advance, Change };
  void selectPanle();
  template <class Panel>
  void showPanel();

  proto::ArtifactRes data_;
  Window window_;
  Ref<ArtifactInfoView> infoView_;
  Ref<MMSTabGroup> tabGroup_;
  Ref<MMNode> curPanel_;
  std::function<void()> updatePanel_;
};

// The box in the right half of the artifact screens, with a row of tabs. The group's parent takes their content.
inline constexpr Size kArtifactBox{724, 610};
Ref<MMSTabGroup> addArtifactTabs(Node& screen, const std::vector<const char*>& titles, std::function<void()> changed);
inline constexpr Size kArtifactTab{700, 520};  // the room that a tab's content has

}  // namespace zaro
