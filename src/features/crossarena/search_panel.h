// The two who will fight: the player, and an enemy whom a spinning reel finds.
#pragma once
#include "proto/crossarena.pb.h"
#include "widgets/arena/ability_num.h"
#include "widgets/gui_creator.h"

namespace zaro {

class ClipRect;

// One player on a card. Without a record the own one.
class KFArenaHeroBox : public MMNode {
 public:
  static constexpr Size kSize{341, 144};
  void ctor();
  void ctor(const proto::BattlefieldEnemy& enemy);

 private:
  void build(const std::string& picture, int level, const std::string& district, const std::string& name,
             int64_t ability);
};

class KFArenaHeroInfoBox : public MMNode {
 public:
  void ctor();
  void start();                                                                        // spins until somebody is found
  void refresh(const proto::BattlefieldEnemy& enemy);                                  // at once
  void willStop(const proto::BattlefieldEnemy& enemy, std::function<void()> stopped);  // once it has spun long enough
  void cancel();                                                                       // nobody was found

 protected:
  void update(float seconds) override;

 private:
  void stop();

  Ref<ClipRect> window_;
  std::vector<Ref<KFArenaHeroBox>> infoList_;
  std::optional<proto::BattlefieldEnemy> found_;
  std::function<void()> stopped_;
  int timeIndex_ = 0;  // frames that it still has to spin
};

}  // namespace zaro
