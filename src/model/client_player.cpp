#include "model/client_player.h"

#include <algorithm>
#include <unordered_map>

#include "base/log.h"
#include "model/role_data.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"

namespace zaro {
namespace {

using Field = int64_t ClientPlayer::*;

// What change records may set.
const std::unordered_map<std::string_view, Field>& fields() {
#define FIELD(name) \
  { #name, &ClientPlayer::name }
  static const std::unordered_map<std::string_view, Field> fields = {FIELD(vip),
                                                                     FIELD(vip_expires),
                                                                     FIELD(paycount),
                                                                     FIELD(xp),
                                                                     FIELD(level),
                                                                     FIELD(energy),
                                                                     FIELD(max_energy),
                                                                     FIELD(gold),
                                                                     FIELD(diamond),
                                                                     FIELD(login_month),
                                                                     FIELD(login_flags),
                                                                     FIELD(award_flags),
                                                                     FIELD(last_level),
                                                                     FIELD(last_elite),
                                                                     FIELD(avatar),
                                                                     FIELD(avatar_type),
                                                                     FIELD(angel_money),
                                                                     FIELD(arena_point),
                                                                     FIELD(vvip1),
                                                                     FIELD(battlefield_point),
                                                                     FIELD(gold_trails_cooldown),
                                                                     FIELD(login_award),
                                                                     FIELD(vip_xp),
                                                                     FIELD(paid_user),
                                                                     FIELD(guild_id),
                                                                     FIELD(nobility_level),
                                                                     FIELD(nobility_exp),
                                                                     FIELD(guild_money),
                                                                     FIELD(toparena_money),
                                                                     FIELD(artifact_smelt),
                                                                     FIELD(change_nickname),
                                                                     FIELD(guild_level_time),
                                                                     FIELD(last_god_level),
                                                                     FIELD(is_draw),
                                                                     FIELD(last_god_chest),
                                                                     FIELD(fight_status)};
#undef FIELD
  return fields;
}

struct Asset {
  int type;
  Field amount;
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

int64_t festivalAvatar(int64_t avatar, int festivalId) {
  return festivalId == 1 && avatar == 702000 ? 7020001 : avatar;
}

}  // namespace

void ClientPlayer::updateData(const proto::ServerPlayer& r, int festivalId) {
  id = r.id();
  username = r.username();
  nickname = r.nickname();
  vip = r.vip(), vip_expires = r.vip_expires(), vip_xp = r.vip_xp(), paycount = r.paycount(), paid_user = r.paid_user();
  xp = r.xp(), level = r.level(), energy = r.energy(), max_energy = r.max_energy();
  gold = r.gold(), diamond = r.diamond();
  change_nickname = r.change_nickname();
  avatar = festivalAvatar(r.avatar(), festivalId), avatar_type = r.avatar_type();
  award_flags = r.award_flags(), login_award = r.login_award();
  last_level = r.last_level(), last_elite = r.last_elite();
  arena_point = r.arena_point(), angel_money = r.angel_money(), battlefield_point = r.battlefield_point();
  guild_money = r.guild_money(), toparena_money = r.toparena_money(), artifact_smelt = r.artifact_smelt();
  gold_trails_cooldown = r.gold_trails_cooldown(), guide_id = r.guide_id(), vvip1 = r.vvip1();
  guild_id = r.guild_id(), guild_level_time = r.guild_level_time();
  nobility_exp = r.nobility_exp(), nobility_level = r.nobility_level();
  guild_name = r.guild_name();
  server_name = r.server_name();
  last_god_level = r.last_god_level(), is_draw = r.is_draw(), last_god_chest = r.last_god_chest();
  fight_status = r.fight_status();
}

bool ClientPlayer::updateValueByKey(std::string_view field, double value) {
  auto found = fields().find(field);
  if (found == fields().end()) return false;
  this->*found->second = int64_t(value);
  if (field == "avatar") avatar = festivalAvatar(avatar, g_roleData->getFestivalId());
  return true;
}

std::string ClientPlayer::getGroupHeadUrl(int64_t avatar, int64_t type) {
  constexpr const char* folders[] = {"img/icon/player/", "img/hero/head/", "img/angel/head/", "img/specialhead/"};
  if (type >= 1 && type <= 4) return std::string("assets/") + folders[type - 1] + std::to_string(avatar) + ".png";
  trace("cant find img");
  return {};
}

std::string ClientPlayer::getCostIcon(int64_t type) { return "assets/ui/img/costIcon" + std::to_string(type) + ".png"; }

int64_t ClientPlayer::getAssetNum(int64_t type) const {
  const Asset* asset = findAsset(type);
  return asset && asset->amount ? this->*asset->amount : 0;
}

std::string ClientPlayer::getAssetName(int64_t type) {
  const Asset* asset = findAsset(type);
  return getTxt(asset ? asset->name : "d00261");
}

bool ClientPlayer::checkTypeIsAsset(int64_t type) {
  constexpr int kinds[] = {COST_COIN_TYPE,     COST_SPRITE_TYPE,    COST_CASH_TYPE,       PLAYER_EXP_TYPE,
                           HERO_EXP_TYPE,      ANGEL_EXP_TYPE,      COST_ARENA_COIN_TYPE, COST_ANGEL_TRY_COIN_TYPE,
                           COST_BAN_PICK_TYPE, COST_KUA_ARENA_TYPE, COST_TOP_ARENA_TYPE,  COST_ATRIFACT_TYPE};
  return std::find(std::begin(kinds), std::end(kinds), type) != std::end(kinds);
}

ClientPlayer::TowerSweep ClientPlayer::isCanSweepNpcTower(int64_t chapterEntry) const {
  if (last_god_level <= 0) return {};
  Row last = g_dataManager->getRow("stage_info", last_god_level, "entry");
  Row chapter = g_dataManager->getRow("chapter_info", last.text("chapter"), "entry");
  int64_t groups = 0;
  for (int i = 0; i < 3; ++i)
    if (last.integer("group" + std::to_string(i)) > 0) groups |= 1 << i;
  int64_t highest = 0;
  for (auto& stage : g_dataManager->getTableData("stage_info", last.text("chapter"), "chapter"))
    highest = std::max(highest, stage.integer("idx"));
  bool whole = last.integer("idx") == highest && fight_status == groups;
  int64_t lastIdx = chapter.integer("idx") - (whole ? 0 : 1);
  return {g_dataManager->getRow("chapter_info", chapterEntry, "entry").integer("idx") <= lastIdx, lastIdx};
}

void ClientPlayer::setChallengeCD(int64_t seconds) { challengeCD_ = g_timeManager->getTime() + seconds; }
bool ClientPlayer::checkChallengeNotInCD() const { return g_timeManager->getTime() >= challengeCD_; }

}  // namespace zaro
