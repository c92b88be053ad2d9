/*
 * Copies the server's player message into the player's record and answers questions from it:
 * picture paths, currency amounts and names, tower progress and a cooldown. updateData fills the
 * number fields by walking the name-to-member map that numbers() builds, while the currency
 * lookups go through kAssets. The two tower methods combine last_god_level and fight_status with
 * the stage tables, so those two fields must belong to the same moment. The stage, table and time
 * managers are reached through globals, which must exist before the methods that use them are
 * called.
 */
#include "model/client_player.h"

#include <algorithm>

#include "base/log.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "proto/player_record.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/function_ids.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

// The amount points to a member, not to a value, so one constant table serves whichever player it
// is applied to. It is null for a type that has a name but no balance in this record.
struct Asset {
  int type;
  int64_t ClientPlayer::*amount;
  const char* name;
};
constexpr Asset kAssets[] = {
    {COST_COIN_TYPE, &ClientPlayer::gold, "d00243"},
    {COST_SPRITE_TYPE, &ClientPlayer::energy, "d00244"},
    {COST_CASH_TYPE, &ClientPlayer::diamond, "d00245"},
    {COST_ARENA_COIN_TYPE, &ClientPlayer::arena_point, "d00246"},
    {COST_ANGEL_TRY_COIN_TYPE, &ClientPlayer::angel_money, "d00247"},
    {COST_BAN_PICK_TYPE, nullptr, "d00248"},
    {COST_KUA_ARENA_TYPE, &ClientPlayer::battlefield_point, "d00250"},
    {COST_TOP_ARENA_TYPE, &ClientPlayer::toparena_money, "f00255"},
    {COST_SOCIATYSHOP_TYPE, &ClientPlayer::guild_money, "d01246"},
    {COST_ATRIFACT_TYPE, &ClientPlayer::artifact_smelt, "f00317"},
    {GUILD_XZ_TYPE, nullptr, "b00003"},
    {PLAYER_EXP_TYPE, nullptr, "d00249"},
    {HERO_EXP_TYPE, nullptr, "d00251"},
    {ANGEL_EXP_TYPE, nullptr, "d00252"},
};

const Asset* findAsset(int64_t type) {
  for (auto& asset : kAssets)
    if (asset.type == type) return &asset;
  return nullptr;
}

// During the Temp_Chiris festival avatar 702000 is shown as 7020001; other avatars, and other
// festival ids, pass through unchanged.
int64_t festivalAvatar(int64_t avatar, int festivalId) {
  return festivalId == FunctionIds::Temp_Chiris && avatar == 702000 ? 7020001 : avatar;
}

}  // namespace

// The macro turns each member's name into its key, and updateData looks the record's field up by
// that same key, so renaming a member here also changes which field is read. Members that are left
// out, such as district and the boss times, are not touched by an update. The map is built on the
// first call and lives on, as do the literals behind its string_view keys.
const std::map<std::string_view, int64_t ClientPlayer::*>& ClientPlayer::numbers() {
#define NUMBER(name) \
  { #name, &ClientPlayer::name }
  static const std::map<std::string_view, int64_t ClientPlayer::*> all = {
      NUMBER(vip),
      NUMBER(vip_expires),
      NUMBER(paycount),
      NUMBER(xp),
      NUMBER(level),
      NUMBER(energy),
      NUMBER(max_energy),
      NUMBER(gold),
      NUMBER(diamond),
      NUMBER(login_month),
      NUMBER(login_flags),
      NUMBER(award_flags),
      NUMBER(last_level),
      NUMBER(last_elite),
      NUMBER(avatar),
      NUMBER(avatar_type),
      NUMBER(angel_money),
      NUMBER(arena_point),
      NUMBER(vvip1),
      NUMBER(battlefield_point),
      NUMBER(gold_trails_cooldown),
      NUMBER(login_award),
      NUMBER(vip_xp),
      NUMBER(paid_user),
      NUMBER(guild_id),
      NUMBER(nobility_level),
      NUMBER(nobility_exp),
      NUMBER(guild_money),
      NUMBER(toparena_money),
      NUMBER(artifact_smelt),
      NUMBER(change_nickname),
      NUMBER(guild_level_time),
      NUMBER(last_god_level),
      NUMBER(is_draw),
      NUMBER(last_god_chest),
      NUMBER(fight_status),
      NUMBER(guide_id),
  };
#undef NUMBER
  return all;
}

void ClientPlayer::updateData(const proto::ServerPlayer& record, int festivalId) {
  id = record.id();
  username = record.username();
  nickname = record.nickname();
  guild_name = record.guild_name();
  server_name = record.server_name();
  for (auto& [name, number] : numbers()) this->*number = int64_t(numberIn(record, name));
  // This has to follow the loop, which has just written the record's own avatar over the field.
  avatar = festivalAvatar(avatar, festivalId);
}

std::string ClientPlayer::getGroupHeadUrl(int64_t avatar, int64_t type) {
  constexpr const char* folders[] = {"img/icon/player/", "img/hero/head/", "img/angel/head/", "img/specialhead/"};
  // The type, less AVATAR_BASE, indexes the folders, so this check keeps the index inside the
  // array. A new type beyond AVATAR_SPECIAL needs a folder as well as a higher bound. With type
  // AVATAR_BASE and avatar 5 the path is assets/img/icon/player/5.png.
  if (type < proto::AVATAR_BASE || type > proto::AVATAR_SPECIAL) {
    trace("cant find img");
    return {};
  }
  return std::string("assets/") + folders[type - proto::AVATAR_BASE] + std::to_string(avatar) + ".png";
}

std::string ClientPlayer::getCostIcon(int64_t type) { return "assets/ui/img/costIcon" + std::to_string(type) + ".png"; }

std::string ClientPlayer::getCostNumBg(int64_t type) { return "assets/ui/img/numbg" + std::to_string(type) + ".png"; }

int64_t ClientPlayer::getAssetNum(int64_t type) const {
  const Asset* asset = findAsset(type);
  // An unknown type and one without a balance both give 0, so the result can't tell them from an
  // empty purse.
  return asset && asset->amount ? this->*asset->amount : 0;
}

std::string ClientPlayer::getAssetName(int64_t type) {
  const Asset* asset = findAsset(type);
  return getTxt(asset ? asset->name : "d00261");
}

// This list is separate from kAssets: a type that is added there gets a name but still gives false
// here.
bool ClientPlayer::checkTypeIsAsset(int64_t type) {
  constexpr int kinds[] = {COST_COIN_TYPE,     COST_SPRITE_TYPE,    COST_CASH_TYPE,       PLAYER_EXP_TYPE,
                           HERO_EXP_TYPE,      ANGEL_EXP_TYPE,      COST_ARENA_COIN_TYPE, COST_ANGEL_TRY_COIN_TYPE,
                           COST_BAN_PICK_TYPE, COST_KUA_ARENA_TYPE, COST_TOP_ARENA_TYPE,  COST_ATRIFACT_TYPE};
  return std::find(std::begin(kinds), std::end(kinds), type) != std::end(kinds);
}

// A bit for each group of monsters that guards a stage of the tower.
static int64_t groupsOf(const Row& stage) {
  // Bit i stands for group i, the layout that isGodPveMonstorPass reads from fight_status. A stage
  // with group0 and group2 gives 1 + 4 = 5.
  int64_t groups = 0;
  for (int i = 0; i < 3; ++i)
    if (stage.integer("group" + std::to_string(i)) > 0) groups |= 1 << i;
  return groups;
}

int ClientPlayer::getNpcTowerLastPassLevel() const {
  auto [stage, previous, next] = g_levelManager->getLevelData(int(last_god_level), kTowerChapters);
  if (!stage) return 0;
  // A stage counts as passed once the bits in fight_status equal those of its groups: with two
  // groups, 3 is needed, and 1 falls back to the previous stage. The test for a missing previous
  // stage also keeps the next line from following a null pointer.
  bool passed = last_god_level <= 0 || !previous || fight_status == groupsOf(stage->info);
  return (passed ? stage : previous)->entry;
}

ClientPlayer::TowerSweep ClientPlayer::isCanSweepNpcTower(int64_t chapterEntry) const {
  if (last_god_level <= 0) return {};
  Row last = g_dataManager->getRow("stage_info", last_god_level, "entry");
  Row chapter = g_dataManager->getRow("chapter_info", last.text("chapter"), "entry");
  int64_t highest = 0;
  for (auto& stage : g_dataManager->getTableData("stage_info", last.text("chapter"), "chapter"))
    highest = std::max(highest, stage.integer("idx"));
  // The chapter is complete when the player's stage has its highest idx and all of that stage's
  // groups are beaten. Otherwise the chapter before it is the last that may be swept: in chapter
  // idx 4, an unfinished stage gives lastIdx 3.
  bool whole = last.integer("idx") == highest && fight_status == groupsOf(last);
  int64_t lastIdx = chapter.integer("idx") - (whole ? 0 : 1);
  return {g_dataManager->getRow("chapter_info", chapterEntry, "entry").integer("idx") <= lastIdx, lastIdx};
}

// Keeps the moment of the end, not the duration, so nothing has to count down. The check succeeds
// from that very second on, and also before a cooldown was ever set, as the field starts at 0.
void ClientPlayer::setChallengeCD(int64_t seconds) { challengeCD_ = g_timeManager->getTime() + seconds; }
bool ClientPlayer::checkChallengeNotInCD() const { return g_timeManager->getTime() >= challengeCD_; }

}  // namespace zaro
