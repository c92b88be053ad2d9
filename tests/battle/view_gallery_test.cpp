// Plays real fights and saves pictures from their middle, to be looked at.
#include "battle/view_stage.h"

namespace zaro {

class ViewGallery : public ViewStage {
 protected:
  ViewGallery() : ViewStage(true) {}
};

TEST_F(ViewGallery, SixAgainstSix) {
  fight({hero(100000, 1), hero(104000, 2), hero(210000, 3), hero(207000, 4), hero(300000, 5), hero(302000, 6), angel(500000)},
        {hero(101000, 1), hero(105000, 2), hero(208000, 3), hero(303000, 4), hero(305000, 5), hero(209000, 6), angel(702000)});
  int tick = 0;
  save("six_start");
  while (step()) {
    ++tick;
    if (tick % 40 == 0 && tick <= 800) save("six_" + std::to_string(tick));
  }
}

}  // namespace zaro
