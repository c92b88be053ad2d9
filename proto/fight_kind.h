// Kinds of fights, as messages number them.
#pragma once

namespace zaro {

struct FightKind {
  enum Kind {
    NONE = 0,
    FIGHT_TYPE_TEST = 1,
    MAIN_LINE_COPY = 2,
    GOLD_TRY = 3,
    ANGEL_TRY = 4,
    ARENA = 5,
    SAVEANGEL = 6,
    KF_ARENA = 7,
    HERO_TRY = 8,
    GUILD_BATTLE_RES = 9,
    GUILD_BATTLE_EVENT = 10,
    GUILD_BATTLE_BOSS = 11,
    GUILDWAR_PIRATES = 12,
    CHANGLLENGE = 13,
    GUILD_SPARDA_MINE = 14,
    GUILD_SPARDA_BOSS = 15,
    TOP_ARENA_TYPE = 16,
    GOD_PVE = 17,
    GUILD_SPARDA_MINE_AUTO = 18,
    // The client's own.
    GUIDE = 999,
    BOSS_COMING = 1013,  // 13 for the server, where it means a friendly challenge as well
  };
};

}  // namespace zaro
