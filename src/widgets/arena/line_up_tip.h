// Another player's line-up, shown while a finger rests on that player:
//
//   setPressTip(*row, [enemy] { return make<CommonLayout>(enemy.heroes(), enemy.angel()); });
#pragma once
#include "proto/arena.pb.h"
#include "widgets/portrait.h"
#include "widgets/tips.h"

namespace zaro {

using ArenaHeroes = google::protobuf::RepeatedPtrField<proto::ArenaHero>;

HeroFace faceOf(const proto::ArenaHero& hero);
// Heroes by their places; missing ones are empty.
void showLineUp(MMLineUpCell& cell, const ArenaHeroes& heroes, const proto::ArenaAngel& angel);

class CommonLayout : public Tip {
 public:
  void ctor(const ArenaHeroes& heroes, const proto::ArenaAngel& angel, const std::string& name = "");
};

}  // namespace zaro
