// The sea of a guild war with all that stands on it. The player drags and flings it, a double tap brings it nearer or
// takes it away, a tap chooses what lies under the finger.
#pragma once
#include <functional>
#include <map>

#include "features/guildwar/war_elements.h"
#include "widgets/mm_camara_2d.h"

namespace zaro {

class WarMap : public MMNode {
 public:
  static constexpr float kSize = 5620;
  struct Zooms {
    float far, near;
  };
  void ctor(Zooms zooms);

  // Elements stand where their row says, or at the given place.
  void add(const Ref<ConsortiaBattleElement>& element, std::optional<Vec2> place = {});
  ConsortiaBattleElement* find(int entry) const;  // a camp, an island, the boss or a rock
  void setEvents(const google::protobuf::RepeatedPtrField<proto::WarEvent>& events);
  void removeEventEle(const int& id);
  template <class Element, class Call>
  void each(Call call) const {
    for (auto& element : elements_)
      if (auto* one = dynamic_cast<Element*>(element.get())) call(*one);
  }

  // The camera: which point of the map the window's middle shows, and how large. It never leaves the map.
  float mapScale() const { return camera_.zoom(); }
  void focusAt(Vec2 point, float seconds = 0, float zoom = 0);  // zoom 0: as it is
  void focusAtBuild(const ConsortiaBattleElement& element, float seconds, float zoom = 0, float xOffset = 0);
  bool isBuildInScreen(const ConsortiaBattleElement& element) const;
  void onSettled(std::function<void()> handler) { settled_ = std::move(handler); }  // it has come to rest

  bool takesDrag(Vec2 moved) const override { return moved.length() > 5; }

 protected:
  void onEnter() override;

 private:
  bool handleTouch(TouchPhase phase, Vec2 point);
  bool touchEnd(Vec2 point);
  void choose(ConsortiaBattleElement* element);
  ConsortiaBattleElement* getBuildsAt(Vec2 window) const;
  void onMoved();
  void take(ConsortiaBattleElement* element);
  Vec2 freePlace(const Row& kind, int event, int& slot) const;

  Zooms zooms_{};
  Ref<Node> sceneLayer;  // in map pixels
  Ref<Node> waterWave;
  std::vector<Ref<ConsortiaBattleElement>> elements_;
  std::map<int, Ref<ConsortiaBattleEventEle>> events_;
  Weak<ConsortiaBattleElement> lastFocus;
  std::function<void()> settled_;
  MMCamara2D camera_;
  bool flying_ = true;    // to a place of the game's choice: until then no finger moves it
  bool follows_ = false;  // the map follows the finger; a flight ends that
  float shownZoom_ = 0;   // by what stands on the map
  Vec2 startFocus_, startTouch_;
  int64_t lastClickTime = 0, lastMoveTime = 0;  // milliseconds
};

}  // namespace zaro
