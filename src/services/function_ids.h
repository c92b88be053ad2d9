// The features of the game by their ids: buttons, tasks, items, the guide and the server name them so. Each has a row
// in the table `functions` with its name and the level that opens it.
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
    HERO_SKILL_TYPE = 10050,
    ANGEL_GLORY_TYPE = 10060,
    COIN_TRAIN_TYPE_1 = 10070,
    ARENA_TYPE = 10080,
    TOP_ARENA_TYPE = 10081,
    ANGEL_TRAIN_TYPE_1 = 10090,
    HERO_TRY = 10091,
    GOD_CHALLENGE = 10098,
    First_Recharge_Reward = 10100,
    Recharge_Reward_One = 10101,
    Recharge_Reward_Two = 10102,
    Recharge_Moon_Card = 10103,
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
    GROUP_SETTING_TYPE = 10280,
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
    GIFT_EXCHANGE = 10400,
    SEVEN_LOGIN_TYPE = 10410,
    USUAL_TASK_TYPE = 10430,
    LEVEL_SWEEP = 10440,
    Sociaty_Trian_Others = 10500,

    Hero_Big_Card = 20030,
    Sociaty_Wharf2 = 20080,
    NPC_TOWER = 50000,
    ARTIFACT_TYPE = 50010,
    ARTIFACT_COMPOSE = 59060,
    EDUCATION_FUN = 60000,
    NewYear_ENTRY = 61001,
    NewYear_REDPACK = 61002,

    // The guild hall's buildings.
    Sociaty_Main_Hall = 55000,
    Sociaty_Train = 55001,
    Sociaty_Camp = 55002,
    Sociaty_Party = 55003,
    Sociaty_Shop = 55004,
    Sociaty_Warehouse = 55005,
    Sociaty_Wharf = 55006,
    Sociaty_Research = 55007,
    Sociaty_RANK = 55008,

    // The first guild war.
    Sociaty_Battle_Island = 56000,
    Sociaty_Battle_Guild = 56001,
    Sociaty_Battle_All_Info = 56002,
    Sociaty_Battle_Result = 56003,
    Sociaty_Battle_Boss = 56004,
    Sociaty_Battle_Island_Teaminfo = 56007,
    Sociaty_Battle_Atack_Layout = 56008,
    Sociaty_Battle_Defence_Layout = 56009,
    Sociaty_Battle_Boss_Layout = 56010,
    Sociaty_Battle_Event_Activity = 56011,
    Sociaty_Battle_Event_Monstor = 56012,

    // The second one; the ranking screen shares its range.
    Sociaty_Battle_Island2 = 57000,
    Top_Panel = 57001,
    Sociaty_Battle_Guild2 = Top_Panel,
    Sociaty_Battle_All_Info2 = 57002,
    Sociaty_Battle_Result2 = 57003,
    Sociaty_Battle_Boss2 = 57004,
    Sociaty_Battle_Island_Teaminfo2 = 57007,
    Sociaty_Battle_Atack_Layout2 = 57008,
    Sociaty_Battle_Defence_Layout2 = 57009,
    Sociaty_Battle_Boss_Layout2 = 57010,
    Sociaty_Battle_Event_Activity2 = 57011,
    Sociaty_Battle_Event_Monstor2 = 57012,
  };

  // The player level that opens a feature; 9999 for one without a row.
  static int getOpenLevel(int function);
};

}  // namespace zaro
