// What the server has told of the player's guild, and of those that he may join. Lives from login to logout; every
// screen draws from it.
#pragma once
#include "model/told.h"
#include "proto/change.h"
#include "proto/guild.pb.h"
#include "widgets/mm_button.h"

namespace zaro {

inline constexpr Event<> GUILD_TOLD{"GUILD_TOLD"};
inline constexpr Event<> GUILD_HALL_TOLD{"GUILD_HALL_TOLD"};
inline constexpr Event<> GUILD_LIST_TOLD{"GUILD_LIST_TOLD"};
inline constexpr Event<> GUILD_RESEARCH_TOLD{"GUILD_RESEARCH_TOLD"};
inline constexpr Event<> GUILD_CAMP_TOLD{"GUILD_CAMP_TOLD"};
inline constexpr Event<> GUILD_MERCENARIES_TOLD{"GUILD_MERCENARIES_TOLD"};
inline constexpr Event<> GUILD_HELP_TOLD{"GUILD_HELP_TOLD"};
inline constexpr Event<> GUILD_TRAINING_TOLD{"GUILD_TRAINING_TOLD"};
inline constexpr Event<> GUILD_PARTY_CHANGE{"GUILD_PARTY_CHANGE"};
inline constexpr Event<> GUILD_PARTY_PRICES_TOLD{"GUILD_PARTY_PRICES_TOLD"};

inline constexpr int kLeastReviewLevel = 22;  // a lower one counts as this

class OwnGuild : public EventTarget {
 public:
  OwnGuild();

  Told<proto::GuildInfoReq, proto::GuildInfoRes> info{GUILD_TOLD};       // what it is, who is in it, who wants to be
  Told<proto::GuildHallReq, proto::GuildHallRes> hall{GUILD_HALL_TOLD};  // buildings and banquet tables
  Told<proto::ResearchReq, proto::ResearchRes> research{GUILD_RESEARCH_TOLD};
  Told<proto::MyMercenariesReq, proto::MyMercenariesRes> camp{GUILD_CAMP_TOLD};
  Told<proto::MercenariesReq, proto::MercenariesRes> mercenaries{GUILD_MERCENARIES_TOLD};  // of all members
  Told<proto::HelpInfoReq, proto::HelpInfoRes> help{GUILD_HELP_TOLD};
  Told<proto::MemberTrainingReq, proto::MemberTrainingRes> training{GUILD_TRAINING_TOLD};  // of the member shown
  Told<proto::BanquetReq, proto::BanquetRes> party{GUILD_PARTY_CHANGE};  // at the table that the player looks at
  Told<proto::BanquetPricesReq, proto::BanquetPricesRes> partyPrices{GUILD_PARTY_PRICES_TOLD};
  Told<proto::GuildListReq, proto::GuildListRes> others{GUILD_LIST_TOLD}, found{GUILD_LIST_TOLD};  // by a search

  const proto::Guild& guild() const { return info->guild(); }
  const proto::GuildMember& self() const;  // empty before anything is known
  int getSelfPlace() const;                // a GuildRole
  bool isOfficer() const { return getSelfPlace() < proto::GUILD_MEMBER; }

  void leave(MMSButton& button);

 private:
  void forget();
  void onPlayerChange(const FieldChanges& changes);
  void onRedPoints(const proto::ChangeNotification& record);

  std::string farewell_;  // what the player is told when he leaves by himself
};

extern OwnGuild* g_guild;

}  // namespace zaro
