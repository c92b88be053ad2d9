// The player's guild (function FRACTION_TYPE), and the window of any guild (screen UI_SOCIATY_MAIN).
#pragma once
#include "proto/guild.pb.h"

namespace zaro {

// The hall's buildings, as function ids.
inline constexpr int Sociaty_Trian_Others = 10500;
inline constexpr int Sociaty_Main_Hall = 55000;
inline constexpr int Sociaty_Train = 55001;
inline constexpr int Sociaty_Camp = 55002;
inline constexpr int Sociaty_Party = 55003;
inline constexpr int Sociaty_Shop = 55004;
inline constexpr int Sociaty_Warehouse = 55005;
inline constexpr int Sociaty_Wharf = 55006;
inline constexpr int Sociaty_Research = 55007;
inline constexpr int Sociaty_RANK = 55008;

inline constexpr char UI_SOCIATY_TRAIN[] = "sociaty.SociatyTrainUI";
inline constexpr char UI_SOCIATY_TRAIN_OTHERS[] = "sociaty.TrainView";
inline constexpr char UI_SOCIATY_LIST[] = "sociaty.SociatyList";
inline constexpr char UI_SOCIATY_CAMP[] = "sociaty.SociatyCampUI";
inline constexpr char UI_SOCIATY_PARTYSTART[] = "sociaty.SociatyPartyStart";
inline constexpr char UI_SOCIATY_BANNERET[] = "sociaty.SociatyBanneretUI";
inline constexpr char UI_SOCIATY_PARTY[] = "sociaty.SociatyParty";
inline constexpr char UI_SOCIATY_MAIN[] = "sociaty.SociatyMain";
inline constexpr char UI_SOCIATY_RENTLINE[] = "sociaty.SociatyRentLineUI";
inline constexpr char UI_SOCIATY_RESEARCH[] = "sociaty.SociatyResearch";

struct ConsortiaOpen {
  bool isShowHall = false;  // opens the guild's window over its hall
};

// Another guild, to look at. Without this the window shows the player's own.
struct SociatyMainOpen {
  proto::Guild guild{};
  int64_t district = 0;
};

}  // namespace zaro
