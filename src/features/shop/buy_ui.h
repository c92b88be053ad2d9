// The pop-ups that sell gold and energy for diamonds, so many times a day.
#pragma once
#include <deque>

#include "model/told.h"
#include "proto/purchases.pb.h"
#include "shell/base_ui.h"
#include "widgets/number_picker.h"

namespace zaro {

inline constexpr Event<> ENERGY_SALE_TOLD{"ENERGY_SALE_TOLD"}, GOLD_SALE_TOLD{"GOLD_SALE_TOLD"};

struct EnergySale : Told<proto::QueryBuyEnergyReq, proto::QueryBuyEnergyRes> {
  EnergySale() : Told(ENERGY_SALE_TOLD) { changedBy<proto::BuyEnergyRes>({"used", "max", "diamond"}); }
};
struct GoldSale : Told<proto::QueryBuyGoldReq, proto::QueryBuyGoldRes> {
  GoldSale() : Told(GOLD_SALE_TOLD) { changedBy<proto::BuyGoldRes>({"used", "max"}); }
};
extern EnergySale* g_energySale;  // from login to logout
extern GoldSale* g_goldSale;

class BuyUI : public BaseUI {
 protected:
  void ctor(const OpenArgs& data, const char* titleKey);
  void onEnter() override;
  void close() override;

  // The lines below the title; an empty text takes one away.
  void showTip(const std::string& tip, const std::string& note, Color noteColor = C3_WHITE2);
  void showTimes(int used, int max);
  void showPrice(int64_t diamonds, int gainType, int64_t gain, bool isBonus);
  // Nothing is left today: higher VIP levels, if there are any, may buy more often.
  void showExhausted(int used, int max);

  struct Choice {
    const char* picture;
    const char* titleKey;
    std::function<void(MMSButton& button)> handler;
    bool enabled = true;
  };
  void setChoices(const Choice& left, const Choice& right);  // btn_cancel and btn_ok
  void setChoice(const Choice& only);                        // btn_cancel
  Choice closes() {
    return {"btn_red", "f00014", [this](MMSButton&) { onCloseHandler(); }};
  }
  // "获得500金币" over the window, with how many times over it came.
  void floatGain(const std::string& text, int crit = 1);

 private:
  void replace(Ref<Node>& old, const Ref<Node>& node, float y);
  void offer(Ref<MMSButton>& button, const char* name, const Choice& choice, float x);
  Ref<Node> tip_, note_, times_, price_;
  Ref<MMSButton> left_, right_;
  int64_t diamonds_ = 0;  // the price in view
  // What he pays with and what he gets, in front of the pop-up; a screen's own bar lies behind its shade.
  Ref<Node> resources_;
  bool coversBar_ = false;
};

// Energy. The server tells the next price and what it brings.
class StrengthUI : public BuyUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void updateUI();
  void buy(MMSButton& button);
};

// Gold, one at a time or several at once. What each purchase brought is listed beside the window.
class DigUI : public BuyUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

  static int64_t getAddDiamondNum(int number);  // the price of a day's purchase
  static double getAddGoldNum(int number);      // and what it brings this player
  // As many as cost the same from here on.
  static int getDefaultMulitNum(int used, int max);

 private:
  struct Result {
    int64_t coin, gold;
    int crit;
  };
  void updateUI();
  void digMany(bool many);           // or one at a time
  int64_t priceOf(int times) const;  // of the next ones together
  void updataMulitRelateNum();
  void buy(MMSButton& button, int times);
  void showNextResult();
  void addResult(const Result& result);

  bool isMulitUse_ = false;
  int proposedAt_ = -1;         // the day's purchases when the number was set for him
  std::deque<Result> results_;  // that are still to be shown
  Ref<NumberPicker> count_;
  Ref<MMListView> list_;
};

}  // namespace zaro
