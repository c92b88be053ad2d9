// A ring of cards from which the player chooses a game mode: the current one stands in front. Arrows, a drag or a flick
// turn it, the large button enters the mode. The screen says which modes there are and what entering does:
//
//   modes_ = make<TryTypeSelectBasePanel>(std::vector<GameMode>{...}, CarouselStyle{.title = getTxt("d00241")});
//   modes_->onGetIn([](const GameMode& mode) { g_functionType->openUIById(mode.function); });
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "widgets/mm_button.h"
#include "widgets/mode_help.h"

namespace zaro {

namespace proto {
class ChangeNotification;
}

class MMLabel;

struct GameMode {
  int function = 0;
  int entry = 0;  // its place in the tables' lists of opening times and rewards, from 0
  std::string name{};
  int picture = 1;
  TryTypeHelpPanel::Type help = TryTypeHelpPanel::HELP_TYPE_ANGEL_TRAIN;
  enum { Never, HeroTrial, AngelTrial } doubled = Never;  // whose times of double rewards its card tells
  const char* closed = nullptr;  // the key of what stands in place of its hours, while nobody gets in
};

struct CarouselStyle {
  std::string title{};
  std::string rewards = "TRIALSELECT";  // the constant that lists what each mode gives
  int moveIndex = 1;                    // the card in front, counted from 1
};

// One card. Its position is its middle.
class TryTypeBaseRender : public MMNode {
 public:
  void ctor(const GameMode& mode, const std::string& rewards, std::function<void()> help);
  void setRenderEnable(bool selected, bool open);
  void showBtnHdr(bool show);  // the look of the card in front
  void showRewardHdr(bool show);
  // A badge with news about the mode, told in full on the card in front.
  void setAlertMsg(const std::string& text, const std::string& flagPicture = "");
  void setNewShow(bool shown);

 private:
  void addButton(Ref<MMSButton>& button, const char* picture, const char* name, std::function<void()> click);
  void addRewards(const std::string& types);
  void onDoubleChange(const proto::ChangeNotification& change);
  void isShowDoubleActivityIcon(bool show);
  void showAlert();

  GameMode mode_;
  bool isOpen_ = false, isRewardShow_ = false;
  std::optional<bool> isBtnShow_;
  Ref<Node> picture_, plate_, buttons_, fan_, alert_, double_, new_;
  Ref<MMSButton> helpBtn_, rewardBtn_;
  std::vector<Ref<Node>> rewards_;
  std::string alertStr_, alertFlagUrl_;
};

class TryTypeSelectBasePanel : public MMNode {
 public:
  void ctor(std::vector<GameMode> modes, const CarouselStyle& style);
  void onGetIn(std::function<void(const GameMode&)> handler) { getIn_ = std::move(handler); }
  void onHelp(std::function<void(bool open)> handler) { help_ = std::move(handler); }
  void onMoveComplete(std::function<void(const GameMode&)> handler) { moved_ = std::move(handler); }

  const GameMode* current() const { return modes_.empty() ? nullptr : &modes_[size_t(curIndex_) - 1]; }
  TryTypeBaseRender* card(int function) const;  // null when the mode isn't offered
  void enter();                                 // what the large button does
  void moveOneHdr(int step) {
    if (!isHeld_) turn(step);
  }
  MMSButton& leftBtn() { return *leftBtn_; }
  MMSButton& rightBtn() { return *rightBtn_; }
  MMSButton& getInBtn() { return *getInBtn_; }

 private:
  struct Place {
    Vec2 position;
    float scale;
  };
  static Place getPosByAngle(float angle);
  float restingAngle(size_t card, int current) const;
  void addControls(const std::string& title);
  bool touchHdr(TouchPhase phase, float x);
  void moveItemHdr(float distance);
  int nearestCard(float distance) const;
  void turn(int step);
  void moveEndHdr(int target, bool instant = false);
  void autoMoveComplete();
  std::vector<std::string> openTime(const GameMode& mode) const;  // whether it is open, and when
  bool isOpen(const GameMode& mode) const;
  void setOpenTimeHdr();

  std::vector<GameMode> modes_;
  std::vector<std::string> openTimeAry_;
  std::vector<Ref<TryTypeBaseRender>> renderAry_;
  std::function<void(const GameMode&)> getIn_, moved_;
  std::function<void(bool)> help_;
  int curIndex_ = 1;
  bool isMoving_ = false, isHeld_ = false;  // by itself; by a finger
  float beganTouchX_ = 0;
  std::optional<int64_t> firstMove_;  // when the finger of this drag first moved, in milliseconds
  Ref<Node> ring_;
  Ref<MMSButton> leftBtn_, rightBtn_, getInBtn_;
  Ref<MMLabel> infoTfd_;
};

}  // namespace zaro
