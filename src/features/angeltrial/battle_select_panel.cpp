#include "features/angeltrial/battle_select_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "engine/clip.h"
#include "features/angeltrial/trial_unit_icon.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "tables/trial_worth.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/main_scene_role_box.h"

namespace zaro {
namespace {

constexpr Size kCard{320, 500};
constexpr float kStep = 360;

class AngelTrainBattleSelectRender : public MMNode {
 public:
  void ctor(int difficulty, const Row& floor, const proto::TrialEnemy* enemy,
            const std::function<void(const TrialChoice&)>& chosen) {
    setAnchor(0.5f, 0.5f);
    setContentSize(kCard);
    setName("trial_enemy_" + toText(difficulty));
    float x = kCard.width / 2;
    std::string number = toText(difficulty + 1);
    auto ground = createScale9Sprite(g_load_ui + "angel_train_boss_select_renderBg" + number + ".png", {60, 60, 60, 60},
                                     kCard, {0, 0});
    addChild(ground);
    add_img(g_load_ui + "angel_train_boss_select_lv" + number + ".png", "", x, kCard.height - 44, this);
    TrialWorth fightWorth(floor, difficulty);
    TrialChoice choice{difficulty, fightWorth.points, TrialWorth::levelRate(int(g_roleData->player.level))};
    auto worth = createContentNode(
        {{.text = getTxt("d00060") + " ", .fontSize = 22, .color = C3_GRAY},
         {.text = toText(int64_t(choice.points * choice.levelRate + 1e-6)), .color = C3_YELLOW_GOLD, .gap = 24},
         {.text = getTxt("d00061") + " ", .fontSize = 22, .color = C3_GRAY},
         {.picture = g_load_ui + "hero_train_progress_star.png", .scale = 0.7f, .gap = 4},
         {.text = "x" + toText(fightWorth.stars), .color = C3_YELLOW_GOLD}});
    worth->setAnchor(0.5f, 0.5f);
    worth->setPosition(x, 104);
    window_ = make<ClipRect>(Rect{8, 84, kCard.width - 16, 346});  // between the picture above and the button
    addChild(window_, 1);
    worth_ = worth;
    window_->addChild(worth_, 2);
    auto fight =
        add_btn(g_load_ui + "btn_red.png", "btn_trial_fight_" + toText(difficulty), x, 56, this, getTxt("c00001"));
    fight->setOnClickHandlerWithSound([=] { chosen(choice); });
    if (!enemy || enemy->team().units().empty()) {
      fight->setEnabled(false);
      setGrey(true);
      add_img(g_load_ui + "angelTrainBattleSelectLock.png", "", x, kCard.height / 2 + 20, this);
      return;
    }
    showEnemy(*enemy);
    showTeam(*enemy);
    auto touch = createTransparentButton(x, kCard.height / 2, kCard.width, kCard.height);
    touch->setPressScale(1);
    touch->onClick([this] { place(kTurn); });
    addChild(touch, -1);
  }

 private:
  // The figure of the strongest fighter, and the name, level and power of the team.
  void showEnemy(const proto::TrialEnemy& enemy) {
    front_ = make<MMNode>();
    window_->addChild(front_, 1);
    float x = kCard.width / 2;
    const proto::ServerFightUnit* strongest = nullptr;
    for (auto& unit : enemy.team().units())
      if (unit.type() != UnitKind::Angel && (!strongest || unit.ability() >= strongest->ability())) strongest = &unit;
    Row npc = strongest ? g_dataManager->getNpcByQuality(strongest->refer(), strongest->quality()) : Row();
    if (npc) {
      auto figure = make<MainSceneRoleBox>(FigureKind::Hero, npc.text("image_id"));
      figure->setPosition(x, 138);
      figure->setScale(1.1f * float(npc.number("image_zoom_rate")));
      figure->setTouchEnableHdr(false);
      front_->addChild(figure);
    }
    add_txt(26, enemy.team().name(), x, 408, front_.get(), {.maxWidth = kCard.width - 40});
    auto power = createContentNode({{.text = "Lv" + toText(enemy.team().level()), .fontSize = 22, .gap = 18},
                                    {.picture = g_load_ui + "ability.png", .scale = 0.6f, .gap = 4},
                                    {.text = getShowNum(enemy.team().fightability()), .color = C3_ORANGE_3}});
    power->setAnchor(0.5f, 0.5f);
    power->setPosition(x, 374);
    front_->addChild(power);
  }

  // As they stand in the fight: the front row to the left, towards the player, and the angel behind. At first they wait
  // outside the card.
  void showTeam(const proto::TrialEnemy& enemy) {
    for (auto& column : columns_) {
      column = make<MMNode>();
      window_->addChild(column);
    }
    float x = kCard.width / 2;
    for (auto& unit : enemy.team().units()) {
      auto left = std::ranges::find_if(enemy.units(), [&](auto& state) {
        return state.type() == kindOf(unit.type()) && state.refer() == unit.refer();
      });
      if (unit.type() == UnitKind::Angel) {
        auto angel = make<MMAngelItem>(AngelFace(unit.refer(), unit.star(), unit.level()));
        angel->setScale(0.6f);
        angel->setPosition(kCard.width - 62, 376);
        angel->showLevel(unit.level(), {}, 30);
        columns_[1]->addChild(angel);
        continue;
      }
      auto icon = make<TrialUnitIcon>(HeroFace(unit), left == enemy.units().end() ? nullptr : &*left);
      icon->showLevel(unit.level());
      icon->setScale(0.6f);
      bool front = unit.position() <= 3;
      icon->setPosition(x + (front ? -78.f : 12.f), 376 - 98 * float((unit.position() - 1) % 3));
      columns_[front ? 0 : 1]->addChild(icon);
    }
    place(0);
  }

  // Slides the strongest fighter and the fight's worth away to show the team, or back.
  void place(float seconds) {
    constexpr float kAside = 300;
    shown_ = !shown_;
    auto move = [seconds](Node& node, Vec2 to) {
      if (seconds > 0) node.runAction(act::ease(Ease::BackOut, act::moveTo(seconds, to)));
      else node.setPosition(to);
    };
    move(*front_, {0, shown_ ? 0 : kCard.height});
    move(*worth_, {kCard.width / 2, shown_ ? 104.f : -40.f});
    move(*columns_[0], {shown_ ? -kAside : 0, 0});
    move(*columns_[1], {shown_ ? kAside : 0, 0});
  }

  static constexpr float kTurn = 0.3f;  // seconds
  Ref<Node> window_, front_, worth_, columns_[2];
  bool shown_ = false;  // the leader is
};

}  // namespace

void AngelTrainBattleSelectPanel::ctor(const proto::TriggerAngeltrialsEventRes& event,
                                       std::function<void(const TrialChoice&)> chosen) {
  FloorPanel::ctor("d00059");
  Row floor = g_dataManager->getRow("angeltrials_level_info", event.level(), "level");
  for (int difficulty = 0; difficulty < 3; ++difficulty) {
    auto enemy = std::ranges::find_if(event.enemies(), [=](auto& enemy) { return enemy.difficulty() == difficulty; });
    auto card = make<AngelTrainBattleSelectRender>(difficulty, floor,
                                                   enemy == event.enemies().end() ? nullptr : &*enemy, chosen);
    card->setPosition(kStep * float(difficulty - 1), -10);
    addChild(card);
  }
}

}  // namespace zaro
