/*
 * Turns the data of a fight into what the simulation needs, and leads the player out of the battle
 * afterwards. createFight() gathers attackers, waves of defenders and options, preferring the
 * server's team records to what the client knows. At the end onReply() reports a fight the server
 * saw differently, then shows the result or leaves. Leaving opens the main scene or sends
 * FIGHT_END to whoever started the fight, depending on how the fight was run. A recorded fight
 * takes the same way, but its result comes from the record.
 */
#include "battle/scene/battle_factory_base.h"

#include "base/log.h"
#include "base/text.h"
#include "battle/scene/battle_scene.h"
#include "battle/scene/fight_extras.h"
#include "model/error_report.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/battle_test_open.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/mm_alert.h"

namespace zaro {

extern const char simulationDigest[];  // made by the build

// The input is moved into data, so the later initializers read data and not fight. Stage 0 means
// the stage of the fight's own levelEntry.
BattleFactoryBase::BattleFactoryBase(FightInput fight, int stage)
    : data(std::move(fight)),
      fightType(data->fightType),
      stageInfo(g_dataManager->getRow("stage_info", stage ? stage : data->levelEntry, "entry")),
      allDrops(data->drops),
      playerLevel(g_roleData->player.level),
      playerExp(g_roleData->player.xp) {}

// --- the fight

static UnitAttributes attributesOf(const ClientHeroUnit& record) {
  UnitAttributes attributes;
  // The table pairs each name in the record with a field, so an attribute missing from it isn't
  // carried into the fight.
  for (auto& it : kUnitAttributes) attributes.*it.field = record.get(it.name);
  return attributes;
}

// Place, hit points and energy are left open here; fightersOf() takes them from the team entry.
static ServerFightUnit fighterOf(const ClientHero& hero) {
  return {.type = FIGHTER_HERO,
          .refer = hero.entry,
          .level = hero.level,
          .star = hero.star,
          .quality = hero.quality,
          .ability = hero.ability,
          .spells = {hero.spells.begin(), hero.spells.end()},
          .unit = attributesOf(hero.unit)};
}

static ServerFightUnit fighterOf(const proto::ServerAngel& angel) {
  ServerFightUnit unit{.type = FIGHTER_ANGEL,
                       .refer = angel.angel_entry(),
                       .level = angel.level(),
                       .star = angel.star(),
                       .ability = angel.ability(),
                       .spells = {angel.spells().begin(), angel.spells().end()}};
  // Auras go behind the spells in the same list, so the spells keep their indexes: with two spells
  // and three auras, the auras have indexes 2 to 4.
  unit.spells.insert(unit.spells.end(), angel.auras().begin(), angel.auras().end());
  return unit;
}

// As the client itself knows a fighter. The server's record of the team, where there is one, knows better.
static ServerFightUnit fighterOf(const FightUnitEntry& entry) {
  // One overload for each way a team entry can describe its fighter; std::visit picks the one that
  // fits.
  struct Make {
    ServerFightUnit operator()(const Ref<ClientHero>& hero) const { return fighterOf(*hero); }
    // Of a hired hero just the entry is filled in here; his level and attributes can come from the
    // server's record in fightersOf().
    ServerFightUnit operator()(const HiredHero& hero) const { return {.refer = hero.entry}; }
    ServerFightUnit operator()(const OwnAngel& angel) const {
      ClientAngel* own = g_roleData->getAngelByEntry(angel.angel_entry);
      // The angel may be unknown or lack its server record; then type and entry have to do.
      return own && own->serverInfo ? fighterOf(*own->serverInfo)
                                    : ServerFightUnit{.type = FIGHTER_ANGEL, .refer = angel.angel_entry};
    }
    ServerFightUnit operator()(const proto::ServerFightUnit& unit) const { return toFighter(unit); }
    ServerFightUnit operator()(const proto::ServerHero& hero) const { return fighterOf(*make<ClientHero>(hero)); }
    ServerFightUnit operator()(const proto::ServerAngel& angel) const { return fighterOf(angel); }
    ServerFightUnit operator()(const NpcHero& npc) const {
      return {.type = FIGHTER_NPC_HERO, .refer = int(npc.npc_info.integer("entry"))};
    }
    ServerFightUnit operator()(const NpcAngel& npc) const {
      return {.type = FIGHTER_NPC_ANGEL, .refer = int(npc.angel_info.integer("entry"))};
    }
  };
  return std::visit(Make(), entry.info);
}

static Fighters fightersOf(const std::vector<FightUnitEntry>& entries, const LineTeam* server = nullptr) {
  Fighters fighters;
  for (auto& entry : entries) {
    // Team entries mark the angel by a slot of its own, which is translated to the place the
    // simulation uses.
    int place = entry.pos == kAngelSlot ? ANGEL_PLACE : entry.pos;
    ServerFightUnit fighter = fighterOf(entry);
    if (server) {
      // A record for the same place replaces the client's fighter entirely. Angels are matched by
      // their type, whatever position the record gives them.
      for (auto& unit : server->units)
        if ((isAngelFighter(unit.type()) ? ANGEL_PLACE : unit.position()) == place) fighter = toFighter(unit);
    }
    // Position 0 counts as not set; a position given by the record stays.
    if (!fighter.position) fighter.position = place;
    // These come from the entry and must be set after the record has replaced the fighter, or they
    // would be lost with the old one.
    fighter.hp = entry.hp;
    fighter.energy = entry.energy;
    fighter.hire = entry.isHired();
    fighter.renter_id = entry.renter_id;
    fighters.push_back(std::move(fighter));
  }
  return fighters;
}

static Fighters fightersOf(const LineTeam& team) {
  Fighters fighters;
  for (auto& unit : team.units) fighters.push_back(toFighter(unit));
  return fighters;
}

Fighters BattleFactoryBase::getAttackers() {
  const LineTeam* team = data->attackerLineTeam ? &*data->attackerLineTeam : nullptr;
  // Without a list of attackers the record is the whole team. With one, the list decides who
  // fights and the record only adds detail: somebody who is in the record alone stays out.
  return team && data->attacker.empty() ? fightersOf(*team) : fightersOf(data->attacker, team);
}

std::vector<FightWave> BattleFactoryBase::initDefenderList() {
  std::vector<FightWave> waves;
  for (auto& team : data->defenderLineTeams) {
    FightWave& wave = waves.emplace_back(fightersOf(team));
    wave.name = team.name;
    wave.level = team.level;
    wave.buffs = toBuffs(team.buffs);
    wave.deltas = toDeltas(team.deltas);
  }
  // The client's own list of defenders serves only when the server sent no teams. These waves get
  // no name here; createFight() fills it in.
  if (waves.empty())
    for (auto& wave : data->defenders) waves.emplace_back(fightersOf(wave));
  return waves;
}

// True just for a watched fight seen from the defender's side; in other fights the player's side
// attacks.
bool BattleFactoryBase::isDefended() const {
  auto* watched = data->extraAs<WatchedFight>();
  return watched && watched->defended;
}

BattleOptions BattleFactoryBase::createOptions() {
  BattleOptions options;
  options.urandom = data->randoms;
  options.mode = MODE_GLOBAL_MANUAL;
  options.attackerBaseBuffs = toBuffs(data->attackerBaseBuffs);
  // The base buffs are passed on in any case, these only when there is a team record.
  if (data->attackerLineTeam) options.attackerBuffs = toBuffs(data->attackerLineTeam->buffs);
  options.max_tick = data->max_tick;
  options.max_score = data->max_score;
  options.flag = data->flag;
  options.startTexts = true;
  return options;
}

WaveFight BattleFactoryBase::createFight() {
  WaveFight fight;
  fight.attackers = getAttackers();
  fight.attackerName = data->attackerLineTeam ? data->attackerLineTeam->name : g_roleData->player.nickname;
  fight.attackerLevel = getTeamLevel();
  if (data->attackerLineTeam) fight.attackerDeltas = toDeltas(data->attackerLineTeam->deltas);
  fight.waves = initDefenderList();
  for (auto& wave : fight.waves) {
    // A nameless wave takes both name and level from the stage, so a level it had without a name
    // is replaced.
    if (wave.name.empty()) {
      wave.name = stageInfo.text("name");
      wave.level = int(stageInfo.integer("unlock_level"));
    }
  }
  fight.options = createOptions();
  // The callback keeps a pointer to this object, which must therefore outlive the fight.
  fight.strengthen = [this](BattleTeam& defenders) { onBeforeFight(defenders); };
  return fight;
}

int BattleFactoryBase::getTeamLevel() const {
  // A record with level 0 has no usable level, so the player's own counts: record 0 and player 35
  // give 35.
  return data->attackerLineTeam && data->attackerLineTeam->level > 0 ? data->attackerLineTeam->level : int(playerLevel);
}

// BattleUI stores the setting under the same two keys, fight type and user name, so a click there
// is seen here at the next call.
bool BattleFactoryBase::isAuto() const { return FightType::getAuto(fightType, g_roleData->player.username); }

std::pair<bool, int> BattleFactoryBase::fixResult(bool win, int score) {
  // What was computed here counts only in a fight of one's own. A replay takes the recorded
  // outcome, and a lost one scores 0 whatever score the record holds.
  if (!data->isReporter) return {win, score};
  bool won = data->fight_result == proto::FIGHT_WON;
  return {won, won ? data->fight_score : 0};
}

std::string BattleFactoryBase::musicName() const {
  std::string music = stageInfo ? stageInfo.text("default_music") : "";
  // A stage may have no row, no music or "0" as its music; all three lead to the same default.
  return music.empty() || music == "0" ? "BGM_Battle_Raid" : music;
}

// --- the end

void BattleFactoryBase::onReply(const BattleEndData& end, bool counts, const proto::FightCheck& check) {
  // A fight that doesn't count shows no result: the player gets a message and goes out as if he
  // had quit.
  if (!counts) {
    MMAlert::show(getTxt("x01024"));
    return quitFight();
  }
  // Before leaving or showing the result, while the scene still has the battle that the report
  // describes.
  if (check.upload()) reportMismatch(check.reporter_id());
  if (end.left) leave(end);
  else showResult(end);
}

void BattleFactoryBase::dispose() {
  releaseListeners();
  result_.stop();
}

// Returns 0 for an empty place, for a unit marked as temporary and for one whose hire doesn't
// match the question. An angel is named by base_entry, as in its portrait.
int BattleFactoryBase::ownFighter(int place, bool hired) const {
  BattleUnit* unit = scene->fight().fullAttackers()[size_t(place)].get();
  if (!unit || unit->isTemp || bool(unit->getValue(UnitKey::hire)) != hired) return 0;
  return int(unit->getValue(unit->isAngel() ? UnitKey::base_entry : UnitKey::entry));
}

void BattleFactoryBase::showResult(const BattleEndData& end) {
  // keepResult() sets this flag for a result that is to be handed in without a result screen.
  if (end.onlyKept) return;
  scene->clearRoles();
  scene->uiContainer().addChild(makeBattleResult(*scene, end), 1000);
}

void BattleFactoryBase::leave(const BattleEndData& end) {
  g_systemEventManager->playerUpgrade();
  // A loop over logs opens the test window again for the next fight. Like an unheard fight, it
  // goes to the main scene and sends no FIGHT_END.
  bool next = data->run == FightData::Run::LogLoop;
  if (next || data->run == FightData::Run::Unheard) {
    g_systemEventManager->openScene(SCENE_MAIN);
    if (next) g_systemEventManager->openUI(BATTLE_TEST_UI, BattleTestOpen{.isLoopFight = true});
    return;
  }
  qx_eventManager->dispatchEvent(FIGHT_END, {.fight = data, .win = end.win, .star = end.star, .result = end.reply});
}

void BattleFactoryBase::quitFight() {
  if (data->run == FightData::Run::Unheard) return g_systemEventManager->openScene(SCENE_MAIN);
  result_.leave();  // first: listeners of FIGHT_END ask the server what came of the fight
  // isCancel tells listeners that there is no win, star or reply to read.
  qx_eventManager->dispatchEvent(FIGHT_END, {.fight = data, .isCancel = true});
}

void BattleFactoryBase::keepReport() {
  // A replay has nothing to keep, and reportIfLeft() may also have nothing to give.
  if (auto report = data->isReporter ? nullptr : reportIfLeft()) result_.keep(*report);
}

// end is a copy, so the flag doesn't reach the caller's data.
void BattleFactoryBase::keepResult(BattleEndData end) {
  end.onlyKept = true;
  requestResultHandle(end);
}

bool BattleFactoryBase::showStop() const {
  // Watching can be stopped at any level; a fight of one's own needs the function to be open at
  // the team's level.
  return data->isReporter || g_functionType->checkIsOpend(FunctionIds::FIGHT_PAUSE, false, getTeamLevel());
}

void BattleFactoryBase::pauseShow() {
  // The fight stands still while the question is open, so each answer must either resume it or
  // leave.
  scene->pauseFighting(true);
  auto leave = [this] {
    // A battle that is decided, with nothing being waited for, isn't left: it goes on to its
    // proper end.
    if (scene->battle()->done && !scene->isWaiting()) scene->resumeFighting();
    else onLeave();
  };
  MMAlert::show(getTxt(data->isReporter ? "battle_stop_watching" : leaveQuestion()),
                {.ok = leave, .isCancel = true, .cancel = [this] { scene->resumeFighting(); }, .target = scene});
}

// The whole last wave, for finding out where client and server part.
void BattleFactoryBase::reportMismatch(int64_t record) {
  // Other kinds of fight are passed over silently when client and server differ.
  static constexpr int kinds[] = {
      FightType::MAIN_LINE_COPY, FightType::GOLD_TRY,          FightType::ANGEL_TRY,
      FightType::HERO_TRY,       FightType::GUILD_SPARDA_MINE, FightType::GUILD_SPARDA_BOSS,
      FightType::TOP_ARENA_TYPE, FightType::GOD_PVE,           FightType::GUILD_SPARDA_MINE_AUTO};
  Battle* battle = scene->battle();
  if (!battle || std::find(std::begin(kinds), std::end(kinds), fightType) == std::end(kinds)) return;
  BattleResult result = scene->fight().engine.result();
  std::string text = std::string("[logic md5=") + simulationDigest + ",noFileList:]execute err info" + battle->error;
  // The teams as they were at the start; further down come the same two sides as they are now.
  // With the random state and the commands between them, both ends of the computation can be
  // compared.
  for (auto& team : battle->startTeamsString) text += "\n" + team;
  text += "\nurandom" + BattleLog::joined(result.urandom);
  text += format("\nbattle=%d\nround=%d\nresult,score=%d,%d", result.ticks, result.round, battle->result, result.score);
  for (int side : {SideAttacker, SideDefender}) text += "\n" + battle->team(side).String();
  text += "\nop=" + BattleLog::joined(result.commands);

  REPORT_SERVER_ERR({.priority = 2,
                     .component = "battle",
                     .category = toText(fightType),
                     .reason = "BattleDisMatch",
                     .description = toText(record),
                     .attachments = text});
  // int64_t isn't long long on every platform, and %lld requires exactly that.
  trace("the server saw fight %lld end differently: reported", static_cast<long long>(record));
}

}  // namespace zaro
