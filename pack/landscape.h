// Paints the campaign's map: grounds that run into each other, a road from stage to stage, woods, hills and mountains.
#pragma once
#include <filesystem>

#include "pack/campaign_map.h"
#include "pack/canvas.h"

namespace zaro::pack {

inline constexpr int kLandscapeVersion = 5;  // another number paints it anew

// `whole` is the map's place as the canvas sees it; `art` is the folder of the lands' pictures.
void paintLandscape(Canvas& canvas, const CampaignMap& map, const Box& whole, const std::filesystem::path& art);

}  // namespace zaro::pack
