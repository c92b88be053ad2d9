// The sky over the campaign's map: clouds that drift by, and those that close over it while it changes.
#pragma once
#include <functional>

#include "engine/scheduler.h"
#include "qx/mm_node.h"
#include "widgets/armature_box.h"
#include "widgets/mm_alert.h"

namespace zaro {

class LevelCloud : public MMNode {
 public:
  void ctor();

  // `closed` is called when the clouds hide everything. Nothing can be touched until they are open again.
  void playSwitchEffect(std::function<void()> closed);
  void playOpenEffect();  // they are closed already, and open

 protected:
  void onExit() override;

 private:
  void begin();
  void open(float frameSeconds);
  void end();

  Ref<MMArmatureBox> clouds_;
  Ref<MMAloneLayer> lock_;
  Timer latest_;  // ends the clouds if their animation never does
  std::function<void()> closed_;
};

}  // namespace zaro
