// The result of a battle, told part by part: won or lost, the stars, what the player and the fighters learned, the
// rewards, and then the way on.
#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "battle/hud/battle_end_items.h"
#include "widgets/gui_creator.h"

namespace zaro {

inline constexpr char kWinTitle[] = "ui/battle_win_text.png";
inline constexpr char kDamageTitle[] = "ui/battle_end_coin_try_txt.png";  // there is no winner

// All that the screen tells. Kinds of battle have panels of their own: experience, or one of the optional ones.
struct BattleResultShow {
  bool win = false;
  int stage = 0;                  // of stage_info; 0: elsewhere
  std::optional<int> star{};      // absent: this kind has no stars
  std::string title = kWinTitle;  // below assets/

  ExpChange player{};
  int64_t gold = 0;
  std::vector<std::pair<AngelFace, ExpChange>> angels{};
  std::vector<std::pair<HeroFace, ExpChange>> heroes{};
  DropList drops{};

  struct GoldTry {
    int64_t damage, gold, bonus;
    bool limitHit;  // one fight gives no more
  };
  std::optional<GoldTry> goldTry{};
  std::optional<int64_t> bossDamage{};
  struct AngelTry {
    double points, starRate;
  };
  std::optional<AngelTry> angelTry{};

  std::function<void()> goOn{};    // the continue button
  std::function<void()> replay{};  // absent: there is nothing to see again
  bool goesOnByItself = false;     // the test tool's loop
};

class BattleEndLayer : public MMNode {
 public:
  void ctor(BattleResultShow show);

 protected:
  void onEnter() override;

 private:
  void showEndEffect();
  void showStars();
  void showPanel();
  void showExperience();
  void showGold(float x);
  void showRoles();
  void showStrongest();
  void showAward(float y);
  void showGoldTry();
  void showBoss();
  void showAngelTry();
  void showLose();
  void showOptionBtns();
  void clickReturn();

  void later(float seconds, void (BattleEndLayer::*step)());
  Ref<Node> add(const Ref<Node>& node, Vec2 at, int z = 0);
  void addPlate(float y, float height, float width = 860);
  void addLine(float seconds, float y);
  void addCount(float seconds, const std::string& caption, int64_t number, float y, Color color, bool gold);

  BattleResultShow show_;
  Ref<MMSButton> returnBtn_;
  float middle_ = 0;
};

}  // namespace zaro
