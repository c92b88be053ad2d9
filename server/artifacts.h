// One player's artifacts: which there are, which are worn, and what these give.
#pragma once
#include <map>
#include <vector>

#include "proto/artifacts.pb.h"
#include "proto/artifacts_state.pb.h"
#include "server/game_server.h"

namespace zaro::server {

class Artifacts {
 public:
  Artifacts(GameServer& server, Player& player);

  const auto& all() const { return state_.artifacts(); }
  std::vector<const proto::Artifact*> worn() const;
  proto::Artifact* find(int64_t id);
  proto::Artifact& add(int entry);
  void remove(int64_t id);
  void wear(proto::Artifact& artifact);

  // --- what they give
  Row row(int entry) const { return server_.row("artifact_info", "entry", entry); }
  int quality(int entry) const { return int(server_.row("item_info", "entry", entry).integer("quality")); }
  int64_t need(int level, int quality) const;  // experience to leave a level
  int64_t totalExp(const proto::Artifact& artifact) const;

  proto::ArtifactSummary summary() const;  // of all that are worn
  proto::ArtifactSummary summary(const proto::Artifact& artifact) const;
  proto::ArtifactSummary nextAdvance(proto::Artifact artifact) const;  // empty at the last one

  // --- the collection: a kind counts once its first artifact has been had
  void collect();
  void tell(proto::ArtifactCollection& collection);

  template <class List>
  void tellWorn(List& list) const {
    for (auto* artifact : worn()) *list.Add() = *artifact;
  }

 private:
  using Attributes = std::map<int, int64_t>;  // by their ids
  Attributes attributes(const proto::Artifact& artifact) const;
  std::vector<proto::ArtifactTier> tiers() const;

  GameServer& server_;
  Player& player_;
  proto::ArtifactState& state_;
};

// What made-up players begin with: worn artifacts of a set (1 to 5) on the first `worn` places, and some to spare.
void giveArtifacts(GameServer& server, Player& player, int set, int worn, int advance, int level);

}  // namespace zaro::server
