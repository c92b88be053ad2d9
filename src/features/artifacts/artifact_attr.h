// What artifacts give, as columns of a window show it: attributes, and the effects of sets.
#pragma once
#include "features/artifacts/artifact_data_help.h"

namespace zaro {

class MMLabel;

inline constexpr float kAttrWidth = 390;

// Two attributes a line. Those that open with a later advance are grey.
class ArtifactBaseAttr : public MMNode {
 public:
  void ctor(const std::vector<ArtifactAttr>& attributes);
  // Marks what would grow if the artifact were this one, and gives the power that it would have. Entry 0 ends it.
  double updatePreView(int entry, int level);

 private:
  struct Line {
    ArtifactAttr attr;
    Ref<MMLabel> mark;
  };
  std::vector<Line> lines_;
};

class AtrifactShowAttrPanel : public MMNode {
 public:
  void ctor(const std::vector<ArtifactSet>& sets);
};

}  // namespace zaro
