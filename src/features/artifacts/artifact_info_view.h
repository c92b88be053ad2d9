// The left column of an artifact's window: what it is and what it gives, with blinking marks for what is about to come.
#pragma once
#include "features/artifacts/artifact_attr.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

class ArtifactInfoView : public MMNode {
 public:
  static constexpr Size kSize{440, 610};
  void ctor(float footer = 0);  // leaves so much room at the lower end

  void update(const proto::ArtifactSummary& artifact);  // one that is worn
  void update(const ArtifactInfo& candidate);           // one that could be, pieces, or a kind by itself
  void clear();
  // What it would be with that entry and level; entry 0 ends it.
  void preview(int entry, int level);

 private:
  void showHead(const ArtifactInfo& artifact);
  void showPiece(const ArtifactInfo& piece);

  Ref<MMNode> head_;
  Ref<MMScrollPanel> body_;
  Ref<ArtifactBaseAttr> attributes_;  // of a worn one
  Ref<MMLabel> nextLevel_, morePower_;
  int level_ = 0;
  int64_t ability_ = 0;
};

}  // namespace zaro
