// The record of the logged-in player: identity, level, currencies, memberships.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "model/game_constants.h"
#include "proto/change.h"
#include "qx/event_manager.h"

namespace zaro {

namespace proto {
class ServerPlayer;
}

// The fields that changed, with their new values.
inline constexpr Event<FieldChanges> INFO_CHANGE_NTF_PLAYER{"INFO_CHANGE_NTF_PLAYER"};

class ClientPlayer {
 public:
  int64_t id = 0;
  std::string username, nickname, guild_name, server_name;
  int64_t vip = 0, vip_expires = 0, vip_xp = 0, paycount = 0, paid_user = 0;
  int64_t xp = 0, level = 0, energy = 0, max_energy = 0;
  int64_t gold = 0, diamond = 0;
  int64_t arena_point = 0, angel_money = 0, battlefield_point = 0, guild_money = 0, toparena_money = 0,
          artifact_smelt = 0;
  int64_t change_nickname = 0, avatar = 0, avatar_type = 0;
  int64_t login_month = 0, login_flags = 0, award_flags = 0, login_award = 0;
  int64_t last_level = 0, last_elite = 0;  // the last common and elite stage passed
  int64_t gold_trails_cooldown = 0, guide_id = 0, vvip1 = 0;
  int64_t guild_id = 0, guild_level_time = 0, nobility_exp = 0, nobility_level = 0;
  int64_t last_god_level = 0, is_draw = 0, last_god_chest = 0, fight_status = 0;
  int64_t district = 0;  // the server district, set at login
  int64_t bossStartTime = 0, bossEndTime = 0, bossStartTime2 = 0, bossEndTime2 = 0;

  // What the record holds under the same names, as far as it is a number.
  static const std::map<std::string_view, int64_t ClientPlayer::*>& numbers();
  void updateData(const proto::ServerPlayer& record, int festivalId);

  std::string getGroupHeadUrl() const { return getGroupHeadUrl(avatar, avatar_type); }
  static std::string getGroupHeadUrl(int64_t avatar, int64_t avatarType);
  static std::string getCostIcon(int64_t type);
  static std::string getCostNumBg(int64_t type);  // stands behind an amount
  int64_t getAssetNum(int64_t type) const;
  static std::string getAssetName(int64_t type);
  static bool checkTypeIsAsset(int64_t type);

  bool needShowDraw() const { return is_draw & 1; }
  bool isGodPveMonstorPass(int group) const { return fight_status >> group & 1; }
  // Whether an NPC tower chapter may be swept, and the index of the last one that may.
  struct TowerSweep {
    bool allowed = false;
    int64_t lastIdx = 0;
  };
  TowerSweep isCanSweepNpcTower(int64_t chapterEntry) const;
  int getNpcTowerLastPassLevel() const;  // the tower's stage that counts as passed last; else its first one

  void setChallengeCD(int64_t seconds);
  bool checkChallengeNotInCD() const;
  int64_t challengeCD() const { return challengeCD_; }  // when friendly fights may go on
  void saveGuildBossTime(int64_t start, int64_t end) {
    bossStartTime = start;
    bossEndTime = end;
  }
  void saveGuildBossTime2(int64_t start, int64_t end) {
    bossStartTime2 = start;
    bossEndTime2 = end;
  }

 private:
  int64_t challengeCD_ = 0;
};

}  // namespace zaro
