// The arena's line-ups: the one that others meet, and the one that attacks.
#pragma once
#include "features/arena/arena_data.h"
#include "features/lineup/line_frame.h"

namespace zaro {

class ArenaLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnter() override;
  void checkLineupInfo() override { placeLineUp(defenceOf(**g_arenaData)); }
  void onEnterFight() override;
  std::string getNotFullTipText() const override;
  void onBackHandler() override { onCloseHandler(); }  // nothing is saved

 private:
  void onRealBackHdr();
};

// Opens with the ArenaEnemy to attack.
class ArenaBattleLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnterFight() override;

 private:
  void onFought(const proto::ArenaFightRes& reply);

  proto::ArenaEnemy enemy_;
};

}  // namespace zaro
