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
constexpr Vec2 kMiddle{kDoor.width / 2, kDoor.height / 2}, kLeft{130, 110}, kRight{430, 110};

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
    auto button = createTransparentButton(place.x, place.y + 35, 210, 240);  // the gift and the sign above it
    button->setName(name);
    button->setOnClickHandlerWithSound([tab = tab] {
      if (mayUsePackets()) g_systemEventManager->openUI(UI_REDPACK_SEND, tab);
    });
    door_->addChild(button, 10);
  }

  auto& store = engine().store();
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
  store.setString(seen, "1");
  store.flush();
  playOpening();
}

void RedPackEntryUI::play(const char* name, Vec2 position, float scale, std::function<void()> done) {
  auto effect = playEffect(*door_, name, "effect", position, 5);
  effect->setScale(scale);
  effect->registerMovementEvent("effect", [node = effect.get(), done = std::move(done)] {
    auto next = done;
    node->removeFromParent();
    if (next) next();
  });
}

void RedPackEntryUI::playOpening() {
  play("NY_dooropen", kMiddle, 1, [this] {
    play("NY_angel_appear", kMiddle, 1, [this] {
      play("NY_angel_style", kMiddle, 0.7f, {});
      play("gift_appear", kLeft, 1, [this] { play("gift_appear", kRight, 1, [this] { showGifts(); }); });
    });
  });
}

void RedPackEntryUI::showGifts() {
  for (auto& [place, gift, note] :
       {std::tuple{kLeft, "gift_effect_left", "entrynote1"}, {kRight, "gift_effect_right", "entrynote2"}}) {
    auto effect = createEffect(gift);
    effect->setPosition(place);
    effect->playAnimation("effect", true);
    door_->addChild(effect, 1);
    add_img(g_load_ui + "NewYearImg/red_packet.png", "", place.x, place.y - 8, door_.get())->setZOrder(1);
    auto sign = add_img(g_load_ui + "NewYearImg/" + note + ".png", "", place.x, place.y + 90, door_.get());
    sign->setZOrder(2);
    sign->runAction(act::repeatForever(act::jumpBy(1, {0, 0}, 20, 1)));
  }
}

}  // namespace zaro
