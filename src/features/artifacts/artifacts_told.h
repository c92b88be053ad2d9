// What the server has told of the player's artifacts: those that are worn with all that they give, and every one that
// he has. From login to logout.
#pragma once
#include "model/told.h"
#include "proto/artifacts.pb.h"

namespace zaro {

inline constexpr Event<> ARTIFACTS_TOLD{"ARTIFACTS_TOLD"};
inline constexpr Event<> ARTIFACT_BAG_TOLD{"ARTIFACT_BAG_TOLD"};
inline constexpr Event<> ARTIFACT_TOLD{"ARTIFACT_TOLD"};
inline constexpr Event<> ARTIFACT_SMELT_TOLD{"ARTIFACT_SMELT_TOLD"};

struct WornArtifacts : Told<proto::ArtifactsReq, proto::ArtifactsRes> {
  WornArtifacts() : Told(ARTIFACTS_TOLD) {
    changedBy<proto::ArtifactEquipRes, proto::ArtifactFeedRes, proto::ArtifactAdvanceRes>();
  }
};
extern WornArtifacts* g_wornArtifacts;

struct OwnedArtifacts : Told<proto::ArtifactBagReq, proto::ArtifactBagRes> {
  OwnedArtifacts() : Told(ARTIFACT_BAG_TOLD) {
    changedBy<proto::ArtifactEquipRes, proto::ArtifactFeedRes, proto::ArtifactAdvanceRes, proto::ArtifactComposeRes,
              proto::ArtifactSmeltRes>();
  }
};
extern OwnedArtifacts* g_ownedArtifacts;

// The one that the player looks at, for as long as he does.
struct OneArtifact : Told<proto::ArtifactReq, proto::ArtifactRes> {
  explicit OneArtifact(int64_t id) : Told(ARTIFACT_TOLD, questionFor(id)) {
    changedBy<proto::ArtifactFeedRes, proto::ArtifactAdvanceRes>();
    ask();
  }

 private:
  static proto::ArtifactReq questionFor(int64_t id) {
    proto::ArtifactReq question;
    question.set_id(id);
    return question;
  }
};

}  // namespace zaro
