/*
 * Clouds move themselves 10 units to the left each second and leave their parent once x is below
 * -400, so one placed at x = 600 lasts about 100 seconds.
 */
#include "widgets/float_cloud.h"

#include "base/text.h"
#include "services/lists.h"
#include "widgets/gui_creator.h"

namespace zaro {

void LevelFloatCloud::ctor(int type) {
  Sprite::ctor(g_load_ui + "level_float_cloud_" + toText(type) + ".png");
  scheduleUpdate();
}

void LevelFloatCloud::addTo(Node& sky, float x, int lowest, int highest) {
  auto cloud = make<LevelFloatCloud>(randomBetween(1, 2));
  cloud->setPosition(x, float(randomBetween(lowest, highest)));
  sky.addChild(cloud);
}

void LevelFloatCloud::update(float seconds) {
  setX(x() - 10 * seconds);
  if (x() < -400) removeFromParent();
}

}  // namespace zaro
