// The line-up before a campaign fight.
#pragma once
#include "features/lineup/line_frame.h"

namespace zaro {

namespace proto {
class LevelIntoRes;
}
struct Stage;

class LevelLine : public LineFrame {
 public:
  void ctor(const OpenArgs& data);  // a LevelLineOpen

 protected:
  void startFight() override;
  void onEnterFight() override;

 private:
  void enter(const proto::LevelIntoRes& reply);
  void backToMap(const char* why);

  Stage* levelInfo_ = nullptr;
};

}  // namespace zaro
