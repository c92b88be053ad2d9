// The features of the game by their ids: buttons, tasks, items, the guide and the server name them so. Each has a row
// in the table `functions` with its name and the level that opens it. Here are those that the shell or several rooms
// name; a new feature's own stands beside its screens' names in shell/open/, where a change recompiles few files.
#pragma once

namespace zaro {

struct FunctionIds {
  enum Id {
    Temp_Chiris = 1,
    Chinese_New_Year = 3,  // festivals; the second also opens the red packets

    GET_HERO_CARD_TYPE = 10010,
    TASK_TYPE = 10020,
    STORE_TYPE = 10030,
    TRAIN_TYPE = 10040,
    COIN_TRAIN_TYPE_1 = 10070,
    ARENA_TYPE = 10080,
    TOP_ARENA_TYPE = 10081,
    ANGEL_TRAIN_TYPE_1 = 10090,
    HERO_TRY = 10091,
    GOD_CHALLENGE = 10098,
    First_Recharge_Reward = 10100,
    KUA_SERVER_ARENA = 10110,
    RESCUE_ANGEL_TYPE = 10120,
    ANGEL_FARM_TYPE = 10130,
    BAN_PICK_TYPE = 10140,
    RUNE = 10170,
    STAR_TYPE = RUNE,
    CHAT_TYPE = 10190,
    MAIL_TYPE = 10200,
    SIGN_TYPE = 10210,
    CHARGE_TYPE = 10220,
    COPY_TYPE = 10230,
    TRY_PROTISE_TYPE = 10240,
    FRACTION_TYPE = 10250,
    DIG_TYPE = 10260,
    PACK_TYPE = 10270,
    HERO_TYPE = 10290,
    ANGEL_TYPE = 10300,
    ARENA_SELECT_TYPE = 10310,
    HERO_TRAIN = 10320,
    FIGHT_PAUSE = 10330,
    AUTO_FIGHT = 10331,
    STRENGTHUI_TYPE = 10340,
    MYSTERYSTORE_TYPE = 10350,
    WONDERFUL_ACTIVITY = 10360,
    LEGENDS_TYPE = 10370,
    SEVEN_LOGIN_TYPE = 10410,
    USUAL_TASK_TYPE = 10430,
    LEVEL_SWEEP = 10440,

    Sociaty_Wharf2 = 20080,
    NPC_TOWER = 50000,
    ARTIFACT_TYPE = 50010,
    Top_Panel = 57001,
    EDUCATION_FUN = 60000,
    NewYear_ENTRY = 61001,
    NewYear_REDPACK = 61002,
  };

  // The player level that opens a feature; 9999 for one without a row.
  static int getOpenLevel(int function);
};

// What is one thing at Christmas, another at the Chinese New Year, and a third on all other days.
template <class T>
T byFestival(int festival, T christmas, T newYear, T otherwise) {
  return festival == FunctionIds::Temp_Chiris        ? christmas
         : festival == FunctionIds::Chinese_New_Year ? newYear
                                                     : otherwise;
}

}  // namespace zaro
