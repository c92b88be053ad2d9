#include "features/angeltrial/fast_battle.h"

#include <algorithm>

#include "battle/hud/battle_end_layer.h"
#include "model/role_data.h"
#include "qx/keypad_handler.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"
#include "widgets/star_panel.h"

namespace zaro {

constexpr Size kWindow{700, 420};
constexpr size_t kHeroes = 10, kAngels = 2;  // that the server wants to know of

void AngelTrainFastBattleDialog::ctor(Handlers handlers) {
  MMDialog::ctor(kWindow, getTxt("f00165"), {.closeButton = false, .closeOutside = false});
  handlers_ = std::move(handlers);
  auto closeAnd = [this](const std::function<void()>& goOn) {
    Ref<AngelTrainFastBattleDialog> self(this);
    close();
    goOn();
  };
  onBackKey(this, [this, closeAnd] {
    if (passing_.expired()) closeAnd(handlers_.leave);
    return true;
  });
  auto guard = make<MMHeroItem>(HeroFace::npc(AngelTrainViewData::kGuard));
  guard->setStarVisible(false);
  guard->setPosition(104, 190);
  addChild(guard);
  constexpr Size bubble{480, 190};
  auto says = createScale9Sprite(g_load_ui + "chat_bubble_bg_2_1.png", {58, 36, 58, 36}, bubble);
  says->setPosition(186 + bubble.width / 2, 232);
  addChild(says);
  float middle = bubble.width / 2;
  says->addChild(createMMLabel(getTxt("f00162"), 24, {middle, 156}, {.maxWidth = bubble.width - 40}));
  auto line = [&](const char* text, int floor, float y) {
    auto node = createContentNode({{.text = getTxt(text), .fontSize = 24},
                                   {.text = toText(floor), .fontSize = 28, .color = C3_GREEN},
                                   {.text = getTxt("d00067"), .fontSize = 24}});
    node->setAnchor(0.5f, 0.5f);
    node->setPosition(middle, y);
    says->addChild(node);
  };
  line("f00163", g_angelTrain->level(), 110);
  line("f00164", g_angelTrain->state->crashlevel(), 66);
  float x = kWindow.width / 2;
  normal_ = add_btn(g_load_ui + "common_big2.png", "btn_trial_normal", x - 140, 70, this, getTxt("f00166"));
  normal_->setOnClickHandlerWithSound([this, closeAnd] { closeAnd(handlers_.fight); });
  auto fast = add_btn(g_load_ui + "common_big1.png", "btn_trial_fast", x + 140, 70, this, getTxt("f00167"));
  fast->setOnClickHandlerWithSound([this, fast = fast.get()] { pass(*fast); });
  auto stars = make<MMStarPanel>(3);  // it counts as a full victory
  stars->setPosition(fast->x(), fast->y() + fast->height() / 2);
  addChild(stars, 1);
}

void AngelTrainFastBattleDialog::pass(MMSButton& button) {
  proto::AngeltrialsCrashLevelReq request;
  auto heroes = g_roleData->heroes;
  std::ranges::stable_sort(heroes, [](auto& a, auto& b) { return a->ability > b->ability; });
  for (size_t i = 0; i < std::min(heroes.size(), kHeroes); ++i) request.add_heroids(heroes[i]->entry);
  auto angels = g_roleData->angelManager.getCalledAngelTable();
  std::ranges::stable_sort(angels,
                           [](auto& a, auto& b) { return a->serverInfo->ability() > b->serverInfo->ability(); });
  for (size_t i = 0; i < std::min(angels.size(), kAngels); ++i) request.add_angelids(angels[i]->angel_entry);
  auto off = normal_->hold();
  auto done = [this, off](const proto::AngeltrialsCrashLevelRes& reply) {
    showAward(reply.points() - g_angelTrain->state->points(), reply);
  };
  passing_ = spend<proto::AngeltrialsCrashLevelRes>(button, request, this, done);
}

void AngelTrainFastBattleDialog::showAward(int64_t points, const proto::AngeltrialsCrashLevelRes& reply) {
  double rate = std::max(1.0, g_dataManager->getVariableNumber("ANGELTRIALS_POINTS_ADDITION_THREE_STAR"));
  struct Award {
    Weak<Node> layer;
    std::shared_ptr<void> pause;
  };
  auto award = std::make_shared<Award>(Award{{}, handlers_.pause()});
  auto goOn = [award, music = g_mediaManager->musicName()] {
    g_mediaManager->playBgMusic(music, true, true);
    Award seen = std::exchange(*award, {});
    if (seen.layer) seen.layer->removeFromParent();
  };
  auto layer =
      make<BattleEndLayer>(BattleResultShow{.win = true,
                                            .star = 3,
                                            .drops = reply.prizeentries(),
                                            .angelTry = BattleResultShow::AngelTry{double(points) / rate, rate},
                                            .goOn = goOn});
  award->layer = layer.get();
  Ref<AngelTrainFastBattleDialog> self(this);
  close();
  g_LayerManager->dragLayer->addChild(layer, nullptr);
}

}  // namespace zaro
