// The artifacts.
#pragma once

namespace zaro {

inline constexpr int ARTIFACT_COMPOSE = 59060;

inline constexpr char UI_ARTIFACT_COMPOSE[] = "artifact.ArtifactComposeUI";
// Unlike its two neighbours, this name has no artifact. prefix before the screen's name.
inline constexpr char UI_ARTIFACT[] = "ArtifactUI";
inline constexpr char UI_ARTIFACT_BAG[] = "artifact.ArtifactBag";

}  // namespace zaro
