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
#include "fights/wave_fight.h"
#include "model/fight_end.h"
#include "net/net_manager.h"
#include "services/kinds.h"
#include "tables/row.h"

namespace zaro {

class BaseScript;

// How it ended, as the result screen shows it: what the server says, where it was asked.
struct BattleEndData {
  bool win = false;
  int star = 0;
  int64_t damage = 0, addition_gold = 0;   // of fights that count the damage
  std::shared_ptr<const Message> reply{};  // the server's answer
};

// Level and experience after the fight, where the server told them.
struct BattleExpInfo {
  std::optional<proto::UnitProgress> owner{};
  std::map<int, proto::UnitProgress> heros{}, angel{};  // by entry, by angel kind
};
// Replies tell them in the same fields.
template <class Reply>
BattleExpInfo expInfoOf(const Reply& reply) {
  BattleExpInfo info{.owner = reply.owner()};
  for (auto& hero : reply.heroes()) info.heros[hero.refer()] = hero;
  info.angel[reply.angel().refer()] = reply.angel();
  return info;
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
  // What counts at the end of a wave: in a replay, what the record says.
  virtual std::pair<bool, int> fixResult(bool win, int score);

  // --- the show
  virtual std::string musicName() const;
  virtual BattleUIStyle uiStyle() const { return {}; }
  virtual bool playsStory() const { return false; }    // before and after waves
  virtual bool showEndAction() const { return true; }  // the winners cheer
  virtual bool isDefended() const { return false; }    // the player watches from the other side
  virtual bool showEnergyFullTip() const { return !isAuto(); }

  // --- while it goes on
  virtual void onHeroSpFull(Node& /*heroItem*/) {}  // a hero can cast, the angel can
  virtual void onAngelSpFull(Node& /*spellButton*/) {}
  virtual void onEnergyChange(BattleUnit&) {}
  virtual void onOutDamChange(BattleUnit& /*source*/, BattleUnit& /*target*/, double /*damage*/) {}
  virtual std::vector<DropRecord> getDropAwards(bool /*cleared*/, int /*roleType*/) {
    return {};
  }  // of an enemy who died

  // --- the end
  virtual void requestResultHandle(const BattleEndData& end) { showResult(end); }
  virtual BattleExpInfo toExpInfo(const BattleEndData&) const { return {}; }
  virtual int64_t getStageAddExp() const { return stageInfo.integer("player_xp"); }
  virtual int64_t getStageAddHeroExp() const { return stageInfo.integer("unit_xp"); }
  virtual int64_t getStageAddAngelExp() const { return stageInfo.integer("angel_xp"); }
  virtual std::string getFightResultEndWinTitleUrl() const { return "ui/battle_win_text.png"; }
  void leave(const BattleEndData& end);  // the player has seen the result
  virtual void quitFight();              // without a result

  // The stop button.
  bool showStop() const;
  virtual const char* leaveQuestion() const { return "x01011"; }
  virtual void pauseShow();

 protected:
  virtual Fighters getAttackers();
  virtual std::vector<FightWave> initDefenderList();
  virtual BattleOptions createOptions();
  virtual void onBeforeFight(BattleTeam& /*defenders*/) {}
  // Takes in what the server's reply says; false when the server refuses the fight.
  virtual bool forceResult(BattleEndData& /*end*/) { return true; }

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
  // Tells the server how it ended. A lost result is sent again; the server counts it once.
  template <class Reply, class Request>
  void requestServerInfo(const Request& request, const BattleEndData& end) {
    send_ = [this, request, end] {
      g_socketManager->request<Reply>(
          request, this,
          [this, end](const Reply& reply) {
            if constexpr (requires { reply.fight(); }) onReply(end, std::make_shared<Reply>(reply), reply.fight());
            else onReply(end, std::make_shared<Reply>(reply), {});
          },
          [this](const RequestFailure& failure) { onNoReply(failure); }, {.safeToRepeat = true});
    };
    send();
  }

 private:
  static constexpr int kRetries = 2;
  static constexpr float kPatience = 6;  // seconds for an answer

  void send();
  void onReply(BattleEndData end, std::shared_ptr<const Message> reply, const proto::FightCheck& check);
  void onNoReply(const RequestFailure& failure);
  void reportMismatch(int64_t record);

  std::function<void()> send_;
  Timer patience_;
  int failTime_ = 0;
};

}  // namespace zaro
