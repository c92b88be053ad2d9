/*
 * Builds a door with two tap areas and dresses it with effects in one of two ways. A stored flag
 * for each player picks the way: without it the opening plays as a chain of callbacks, one effect
 * starting the next, and ends in showGifts(); with it the looping angel and the gifts appear at
 * once. The parts are placed in the coordinates of door_, so moving or scaling that node carries
 * them along.
 */
#include "features/redpacket/red_pack_entry_ui.h"

#include "base/text.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "features/redpacket/packets.h"
#include "model/role_data.h"
#include "shell/open/redpacket_open.h"
#include "shell/system_event_manager.h"
#include "widgets/armature_box.h"

namespace zaro {

constexpr Size kDoor{560, 520};
constexpr Vec2 kMiddle{kDoor.width / 2, kDoor.height / 2}, kLeft{50, 110}, kRight{510, 110};  // before the dragons

void RedPackEntryUI::ctor(const OpenArgs& data) {
  uiLayerBg = "NewYearImg/miniBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false});
  door_ = make<MMNode>();
  door_->setContentSize(kDoor);
  door_->setAnchor(0.5f, 0.5f);
  door_->setPosition(width() / 2, height() / 2 - 14);
  door_->setScale(1.14f);
  addChild(door_);
  add_img(g_load_ui + "NewYearImg/entrydoor.png", "", kMiddle.x, kMiddle.y, door_.get());
  for (auto& [place, tab, name] :
       {std::tuple{kLeft, PacketTab::Send, "btn_send"}, {kRight, PacketTab::Grab, "btn_grab"}}) {
    // The tap areas are added before any effect starts, so they are there while the opening still
    // plays. Order 10 puts them over the effects at 5 and the gifts at 1 to 3.
    auto button = createTransparentButton(place.x, place.y + 35, 270, 240);  // the gifts and the sign above
    button->setName(name);
    button->setOnClickHandlerWithSound([tab = tab] {
      if (mayUsePackets()) g_systemEventManager->openUI(UI_REDPACK_SEND, tab);
    });
    door_->addChild(button, 10);
  }

  auto& store = engine().store();
  // The key begins with the player's id, so players who share a device each get their own opening.
  // An empty value and "0" both count as not seen.
  std::string seen = toText(g_roleData->player.id) + "First_RedPack13";
  std::string value = store.getString(seen);
  if (!value.empty() && value != "0") {
    auto angel = createEffect("NY_angel_style");  // who came out of it the first time
    angel->setPosition(kMiddle);
    angel->setScale(0.7f);
    angel->playAnimation("effect", true);
    door_->addChild(angel, 5);
    return showGifts();
  }
  // Stored and flushed before the opening plays, so leaving halfway doesn't bring it back the next
  // time.
  store.setString(seen, "1");
  store.flush();
  playOpening();
}

void RedPackEntryUI::play(const char* name, Vec2 position, float scale, std::function<void()> done) {
  auto effect = playEffect(*door_, name, "effect", position, 5);
  effect->setScale(scale);
  effect->registerMovementEvent("effect", [node = effect.get(), done = std::move(done)] {
    // A copy on the stack, because removing the effect can destroy this handler along with the
    // done it has captured. The node is captured as a raw pointer, since a counted one would have
    // the effect hold itself.
    auto next = done;
    node->removeFromParent();
    if (next) next();
  });
}

// The gate is paused rather than removed, so it stays as the background. After the angel has
// appeared, its second effect and the left gift start together; the right gift waits for the left
// one, and showGifts() comes last.
void RedPackEntryUI::playOpening() {
  auto gate = playEffect(*door_, "NY_dooropen", "effect", kMiddle, 5);
  gate->registerMovementEvent("effect", [this, gate = gate.get()] {
    gate->pauseAnimation();  // its leaves stay open
    play("NY_angel_appear", kMiddle, 1, [this] {
      play("NY_angel_style", kMiddle, 0.7f, {});
      play("gift_appear", kLeft, 1, [this] { play("gift_appear", kRight, 1, [this] { showGifts(); }); });
    });
  });
}

void RedPackEntryUI::showGifts() {
  struct Gift {
    const char* effect;
    Vec2 place;
    float scale, turn;
  };
  // The left side gets one packet and the right side a fan of three: at x 458 turned by -14, at
  // 562 turned by 14, and an upright one at 510.
  for (auto& gift :
       {Gift{"gift_effect_left", kLeft, 1, 0}, Gift{"gift_effect_right", kRight + Vec2{-52, -4}, 1.5f, -14},
        Gift{"gift_effect_right", kRight + Vec2{52, -4}, 1.5f, 14}, Gift{"gift_effect_right", kRight, 1.5f, 0}}) {
    auto effect = createEffect(gift.effect);
    effect->setPosition(gift.place);
    effect->setScale(gift.scale);
    effect->playAnimation("effect", true);
    door_->addChild(effect, 1);
    auto packet = add_img(g_load_ui + "NewYearImg/red_packet.png", "", gift.place.x, gift.place.y - 8, door_.get());
    packet->setRotation(gift.turn);
    packet->setZOrder(2);
  }
  for (auto& [place, note] : {std::pair{kLeft, "entrynote1"}, {kRight, "entrynote2"}}) {
    auto sign = add_img(g_load_ui + "NewYearImg/" + note + ".png", "", place.x, place.y + 90, door_.get());
    sign->setZOrder(3);
    // The jump has no net movement, so the sign is back in its place after each second and can
    // repeat without drifting.
    sign->runAction(act::repeatForever(act::jumpBy(1, {0, 0}, 20, 1)));
  }
}

}  // namespace zaro
