// The screen on which the player arranges heroes and an angel before a fight; the base of every line-up screen.
//
// A screen says where its line-up is saved and what its fight button does:
//
//   void CoinLine::ctor(const OpenArgs& data) { LineFrame::ctor(LineType::STORE_TYPE_GOLD_TRY, data); }
//   void CoinLine::onEnterFight() {
//     enterBy<GoldTryIntoRes>(request, [this](const GoldTryIntoRes& reply) { EnterFight(fightOf(reply)); });
//   }
//
// and redefines the hooks below where it differs: who is offered, in which order, who may go up.
#pragma once
#include "features/lineup/line_sides.h"
#include "model/fight_data.h"
#include "model/missed_gains.h"
#include "shell/base_ui.h"
#include "shell/open/mercenary_picker_open.h"
#include "widgets/guide_points.h"
#include "widgets/spend.h"

namespace zaro {

class LineFrame : public BaseUI, public LineEditor {
 public:
  // `lineType` names the saved line-up (services/kinds.h).
  void ctor(const std::string& lineType, const OpenArgs& data);

  // --- the line-up as it stands
  int heroNum() const { return lineRight->heroPanel().getVisibleNum(); }
  int angelID() const { return lineData->rightAngel ? lineData->rightAngel->entry : 0; }
  LineUp rightLineInfo() const;
  struct Hire {
    Ref<LineUnit> hero;
    int pos = -1;  // its place
  };
  Hire getHire() const;
  std::vector<FightUnitEntry> getLayoutTeam() const;
  int getLeftAliveHeroNum();                                              // heroes that could still go up
  int getPosByEntry(int entry, std::optional<LineUp> lineUp = {}) const;  // there, or as it stands now; 0: nowhere
  int getLeftHerosFightAbility() const;                                   // the power of all own heroes on offer
  Ref<LineLeft> lineLeft;
  Ref<LineRight> lineRight;
  int getLayFightAbility() const { return lineRight->heroPanel().getHerosFight() + lineRight->getAngelFight(); }

 protected:
  // --- hooks
  virtual std::string getLocalLinekey() const { return lineData->storeType; }  // where the line-up is restored from
  virtual std::vector<Ref<LineUnit>> checkLeftHeroes();                        // who is offered
  virtual std::vector<Ref<LineUnit>> checkLeftAngels();
  virtual void onInitHero(LineUnit&) {}  // marks a record
  virtual void onInitAngel(LineUnit&) {}
  virtual bool compareHero(const LineUnit& a, const LineUnit& b) const;  // whether a comes first
  virtual bool compareAngel(const LineUnit& a, const LineUnit& b) const;
  void refreshLeft();        // marks and sorts them anew
  virtual void initTitle();  // and the panels below it
  void addPanels();
  virtual void createOptionPanel();
  virtual void checkLineupInfo();          // puts up what was saved
  void placeLineUp(const LineUp& lineUp);  // those of it who may go up
  // `byHand`: the player tapped and is told why not.
  virtual bool canUpHero(const LineUnit& hero, bool byHand = false);
  virtual bool canUpAngel(const LineUnit& angel, bool byHand = false);
  virtual void freshUIInfo() { lineRight->refreshFight(); }  // somebody went up or down
  bool showHire() const override { return false; }
  bool mayHire() const override;
  void showHireList() override {}
  virtual void startFight();      // checks the line-up, then ...
  virtual void onEnterFight() {}  // ... asks the server
  virtual std::string getNotFullTipText() const;
  virtual void onInitFightHero(FightUnitEntry&) const {}  // what a fighter carries into the fight
  virtual void onInitFightAngel(FightUnitEntry&) const {}

  // --- editing
  struct Placing {
    int pos = 0;  // 0: where the hero's vocation belongs
    std::optional<LineRule> rule{};
    bool withVoice = false;
  };
  virtual int lineUpHero(const Ref<LineUnit>& hero, const Placing& placing);  // gives the place, 0 when there was none
  virtual void lineDownHero(const Ref<LineUnit>& hero);
  virtual void lineUpAngel(const Ref<LineUnit>& angel, bool withVoice = false);
  virtual void lineDownAngel();
  virtual void onUpHeroUpdateLeft(const Ref<LineUnit>& hero);  // marks the hero in the list
  void oneKeyLine();
  LineRule getLineRule() const;

  void onClickLeftHero(const Ref<LineUnit>& hero) override;
  void onClickLeftAngel(const Ref<LineUnit>& angel) override;
  void onClickRightHero(const Ref<LineUnit>& hero) override;
  void onClickRightAngel(const Ref<LineUnit>& angel) override;
  void onSwapHeroPos(int a, int b) override { lineData->swapRightPoses(a, b); }
  void onHeroesShown() override { btn_one->setEnabled(true); }

  // --- into the fight, or back
  std::shared_ptr<void> holdButtons();  // nobody begins another fight or leaves while one is asked for
  template <class Reply>
  void enterBy(const Message& request, std::function<void(const Reply&)> done,
               RequestOptions options = {.countsOnce = true}) {
    dispatchEvent(LINE_BEGIN_ENTER_FIGHT);
    auto heard = [this, done = std::move(done), off = holdButtons()](const Reply& reply) {
      unheard_.heard();
      done(reply);
    };
    auto failed = [this](const RequestFailure& failure) {
      dispatchEvent(LINE_END_ENTER_FIGHT);
      if (failure.lost) unheard_.lost();
    };
    spend<Reply>(*btn_fight, request, this, heard, failed, options);
  }
  void EnterFight(const FightInput& fight);
  void onRemove(bool startsFight = false);  // saves the line-up
  void onBackHandler() override;

  std::optional<std::string> storeType;  // set before ctor: the screen has this line type's background picture
  std::string place = "12";              // set before ctor: where the fight will be, as in world/places.csv
  Ref<LineUnit> soldier;                 // set before ctor: a mercenary who is hired already
  bool asksWhenNotFull = true;
  std::unique_ptr<LineData> lineData;
  Ref<Node> widgetBg;  // holds everything; screens add their own to it
  Ref<MMSButton> btn_one, btn_fight;

 private:
  void createFrame();
  void showHired(const Ref<LineUnit>& hired);
  void showPlace();
  void popup(const char* key);

  UnheardAnswer unheard_;  // to the last fight that was asked for
};

// The same with a mercenary of the player's guild: the hero list begins with a button that opens the picker.
class LineFrameHireGuild : public LineFrame {
 protected:
  bool showHire() const override { return true; }
  virtual MercenaryPickerOpen getHireGuildUIData();
  void showHireList() override;
  void selectedCompleteFun(const Ref<LineUnit>& hired);
};

}  // namespace zaro
