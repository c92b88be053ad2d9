// What differs between the kinds of battle: who fights with which rules, what the HUD counts, what the server is told
// at the end, what the player gets. One is made for each fight (battle_type_factory.h).
//
// A kind answers `createFight` without any display, so that a server or a test can run the same fight. The scene shows
// it, and asks and tells the kind the rest.
#pragma once
#include <map>
#include <memory>
#include <optional>

#include "battle/scene/battle_hud.h"
#include "battle/scene/result_request.h"
#include "fights/wave_fight.h"
#include "model/fight_data.h"
#include "model/fight_end.h"
#include "proto/battle.pb.h"
#include "services/kinds.h"
#include "tables/row.h"

namespace zaro {

struct BattleResultShow;

// Level and experience after the fight, where the server told them.
struct BattleExpInfo {
  std::optional<proto::UnitProgress> owner{};
  std::map<int, proto::UnitProgress> heros{}, angel{};  // by entry, by angel kind
};
// Replies tell them in the same fields.
template <class Reply>
BattleExpInfo expInfoOf(const Reply& reply) {
  BattleExpInfo info;
  if (reply.has_owner()) info.owner = reply.owner();
  for (auto& hero : reply.heroes()) info.heros[hero.refer()] = hero;
  if (reply.has_angel()) info.angel[reply.angel().refer()] = reply.angel();
  return info;
}

// How it ended, as the result screen shows it: what the server says, where it was asked.
struct BattleEndData {
  bool win = false;
  int star = 0;
  bool left = false;                      // by the player, who sees no result screen
  bool onlyKept = false;                  // for the device alone: nothing is sent or shown yet
  int64_t damage = 0, addition_gold = 0;  // of fights that count the damage
  BattleExpInfo told{};
  std::shared_ptr<const Message> reply{};  // the server's answer
};

// What a fight is worth to the player and to each who fights.
struct BattleExp {
  int64_t player = 0, hero = 0, angel = 0;
};

// Grounds and music of fights that no stage of their own has.
namespace BorrowedStage {
inline constexpr int Arena = 1000040, Tower = 1000050, WarSea = 3200000;
}

class BattleFactoryBase : public EventTarget {
 public:
  explicit BattleFactoryBase(FightInput fight, int stage = 0);  // another stage than the fight's: ground and music only
  virtual ~BattleFactoryBase() = default;

  const FightInput data;
  const int fightType;
  const Row stageInfo;
  std::vector<proto::Drop> allDrops;             // what the player gets
  int64_t gold = 0;                              // and the stage's gold
  const int64_t playerLevel, playerExp;          // before the fight
  std::vector<std::vector<uint32_t>> manualOps;  // what the player did, wave by wave
  BattleScene* scene = nullptr;                  // none when the fight is only computed

  // --- the fight
  virtual WaveFight createFight();
  virtual int getTeamLevel() const;
  virtual bool canManual() const { return !data->isReporter && FightType::isManual(fightType); }
  bool isAuto() const;
  virtual std::string getBattleDescText() const { return ""; }  // all that it takes to fight it again, for its log
  // What counts at the end of a wave: in a replay, what the record says.
  virtual std::pair<bool, int> fixResult(bool win, int score);

  // --- the show
  virtual std::string musicName() const;
  virtual BattleUIStyle uiStyle() const { return {.coins = false, .boxes = false}; }  // enemies drop nothing
  virtual bool playsStory() const { return false; }                                   // before and after waves
  virtual bool showEndAction() const { return true; }                                 // the winners cheer
  bool isDefended() const;  // the player watches from the other side
  virtual bool showEnergyFullTip() const { return !isAuto(); }

  // --- while it goes on
  virtual void onHeroSpFull(Node& /*heroItem*/) {}  // a hero can cast, the angel can
  virtual void onAngelSpFull(Node& /*spellButton*/) {}
  virtual void onEnergyChange(const BattleUnit&) {}
  virtual void onOutDamChange(const BattleUnit& /*source*/, const BattleUnit& /*target*/, double /*damage*/) {}
  // What an enemy who died leaves behind.
  virtual std::vector<DropRecord> getDropAwards(bool /*cleared*/, int /*roleType*/) { return {}; }

  // --- the end
  virtual void requestResultHandle(const BattleEndData& end) { showResult(end); }
  virtual BattleExpInfo toExpInfo(const BattleEndData& end) const { return end.told; }
  virtual BattleExp experience() const {
    if (data->run == FightData::Run::Unheard) return {};
    return {stageInfo.integer("player_xp"), stageInfo.integer("unit_xp"), stageInfo.integer("angel_xp")};
  }
  virtual void fillResult(BattleResultShow& /*show*/, const BattleEndData&) const {}  // with panels of its own
  void leave(const BattleEndData& end);                                               // the player has seen the result
  virtual void quitFight();                                                           // without a result
  void keepReport();                           // while it goes on: of how it would end if it were left now
  virtual void keepResult(BattleEndData end);  // once it is over: the program may end before the result is shown
  void dispose();                              // the scene goes: nothing more is heard or told

  // The stop button.
  bool showStop() const;
  virtual const char* leaveQuestion() const = 0;  // names what leaving such a fight costs
  virtual void pauseShow();

 protected:
  virtual Fighters getAttackers();
  virtual std::vector<FightWave> initDefenderList();
  virtual BattleOptions createOptions();
  virtual void onBeforeFight(BattleTeam& /*defenders*/) {}
  virtual void onLeave() { quitFight(); }  // the player has said yes to the question
  // What the server is told of a fight that is left, by the player or by the program's end. Null where it sees by
  // itself that nothing came.
  virtual std::unique_ptr<Message> reportIfLeft() const { return nullptr; }

  int ownFighter(int place, bool hired = false) const;  // its hero or angel kind; 0 when nobody such stood there
  // What many results name: the player's heroes at places 1 to 6, the angel's kind, and the commands of every wave.
  template <class Request>
  void fillTeam(Request& request) const {
    for (int place = 1; place <= 6; ++place) request.add_heroes(ownFighter(place));
    request.set_angel(ownFighter(ANGEL_PLACE));
    for (auto& wave : manualOps) request.add_ops()->mutable_op()->Add(wave.begin(), wave.end());
  }
  // ... and the heroes hired for the fight.
  template <class Request>
  void fillHired(Request& request) const {
    request.add_renter_units(0);
    for (int place = 1; place <= 6; ++place) request.add_renter_units(ownFighter(place, true));
    for (auto& entry : data->attacker)
      if (entry.isHired()) request.set_renter(entry.renter_id);
  }

  void showResult(const BattleEndData& end);
  template <class Request>
  Request named(Request request) const {
    request.set_refer(data->attackerTeamRefer);
    return request;
  }
  // Tells the server how it ended. `take` reads the answer into the end; false when the server refuses the fight.
  template <class Reply, class Request>
  void requestServerInfo(const Request& request, const BattleEndData& end,
                         std::function<bool(BattleEndData&, const Reply&)> take) {
    if (end.onlyKept) return result_.keep(named(request));
    auto answered = [=, this](const Reply& reply) {
      BattleEndData told = end;
      told.reply = std::make_shared<Reply>(reply);
      bool counts = take(told, reply);
      if constexpr (requires { reply.fight(); }) onReply(told, counts, reply.fight());
      else onReply(told, counts, {});
    };
    result_.send<Reply>(named(request), answered, [this](ResultRequest::Unanswered why) {
      if (why == ResultRequest::Unanswered::Refused) quitFight();
      else qx_eventManager->dispatchEvent(FIGHT_END, {.fight = data, .isCancel = true, .toCity = true});
    });
  }

 private:
  void onReply(const BattleEndData& end, bool counts, const proto::FightCheck& check);
  void reportMismatch(int64_t record);

  ResultRequest result_;
};

}  // namespace zaro
