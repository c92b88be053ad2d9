// Widgets with the game's own pictures, texts and tables, a made-up player, and no server. Pictures of what a test
// shows go to build/gallery/.
#pragma once
#include "engine/label.h"
#include "engine/touch.h"
#include "proto/record.pb.h"
#include "services/media_player.h"
#include "support/services_test.h"
#include "widgets/gui_creator.h"

namespace zaro {

class WidgetTest : public ServicesTest {
 protected:
  // Fills the role through updateData() with a record in the form of a server reply: level 20,
  // 5000 gold, 300 diamonds and one angel, 500000. Tests rely on these values, for instance on
  // that angel being owned.
  explicit WidgetTest(bool video = false) : ServicesTest("res/data/split", video) {
    language_.load("Language_cn");
    g_mediaManager = &media_.emplace();
    proto::PlayerRes record;
    record.mutable_player()->set_level(20);
    record.mutable_player()->set_gold(5000);
    record.mutable_player()->set_diamond(300);
    auto* angel = record.add_angels();
    angel->set_angel_entry(500000);
    angel->set_star(3);
    angel->set_level(12);
    role_->updateData(record);
  }
  // This runs before the base class's destructor, so the nodes have to be cleared here already,
  // while the media player still exists.
  ~WidgetTest() override {
    engine_.director().clear();
    media_.reset();
    g_mediaManager = nullptr;
  }

  Node& screen() { return *g_LayerManager->uiLayer; }
  // Returns the node it was given, so that a call can go on with it, as in
  // add(...)->setEnabled(false).
  template <class T>
  Ref<T> add(const Ref<T>& node, float x, float y) {
    node->setPosition(x, y);
    screen().addChild(node);
    return node;
  }

  void touch(TouchPhase phase, Vec2 at) { engine_.touches().handle(1, phase, at); }
  void tap(Node& node) {
    // The point is taken once, before the press, so both phases hit the same place even if the
    // press moves or scales the node.
    Vec2 at = node.worldRect().center();
    touch(TouchPhase::Began, at);
    touch(TouchPhase::Ended, at);
  }

  std::optional<MediaPlayer> media_;
};

}  // namespace zaro
