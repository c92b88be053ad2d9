// From which player level on a feature is open, by its function id in the table functions.
#pragma once
#include "server/game_server.h"

namespace zaro::server {

enum Feature {
  CrossArenaFeature = 10110,
  GuildFeature = 10250,
  MysteryShopFeature = 10350,
  LegendsShopFeature = 10370,
  TowerFeature = 50000,
  GuildWarFeature = 55006,
};

inline int openLevel(GameServer& server, Feature feature) {
  return int(server.row("functions", "entry", feature).integer("unlock_level"));
}
inline bool isOpenTo(GameServer& server, Player& player, Feature feature) {
  return player.info().level() >= openLevel(server, feature);
}

}  // namespace zaro::server
