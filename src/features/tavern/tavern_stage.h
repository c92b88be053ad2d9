// What a draw has brought: cards face down, turned one by one or all at once; behind each a reward, behind some a
// hero's entrance. At the end the player draws again or goes back.
#pragma once
#include <vector>

#include "features/tavern/draws.h"
#include "widgets/entrance_stage.h"

namespace zaro {

struct TavernStageOptions {
  DrawHandler drawAgain;
  std::function<void()> over;  // everything is shown: the player's resources may come back
  std::function<void()> back;
};

class TavernStage : public MMNode {
 public:
  // Fills its parent.
  void ctor(int gacha, const DropList& items, const proto::GachaInfoRes& tavern, TavernStageOptions options);
  void showPrice();  // of the next draw, once everything is shown
  bool isOver() const { return bar_ != nullptr; }

 private:
  struct Card {
    DropRecord reward;
    Ref<Sprite> face;
    Ref<TavernHeroStage> hero;  // built before it is needed
    bool turned = false;
  };
  void playIntro();
  void prepareHero(size_t index);  // and the next ones, a frame each
  TavernHeroStage& heroOf(size_t index);
  void deal();
  Ref<Sprite> createCard(size_t index);
  Vec2 placeOf(size_t index) const;
  void onLanded();
  void turn(size_t index);
  void turnAll();
  void showCoin(size_t index);
  void showBar();
  void shakeStage(float amplitude, int times);
  void burst(const char* effect, const char* movement, Vec2 position, float scale = 1);

  int gacha_ = 0;
  const proto::GachaInfoRes* tavern_ = nullptr;
  TavernStageOptions options_;
  std::vector<Card> cards_;
  Ref<MMNode> table_;  // what shakes
  Ref<Node> allButton_, bar_, price_;
  size_t closed_ = 0;    // cards not yet turned
  bool landed_ = false;  // the first card lies: taps count
  bool turnsAll_ = false;
  bool heroShown_ = false;  // everything else waits meanwhile
};

}  // namespace zaro
