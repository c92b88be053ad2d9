/*
 * Keeps what the server has told about the player's guild and knows when it is out of date. The
 * constructor names, for each answer, the messages that change it. Red points renew three of the
 * answers, and a new guild_id throws all of them away before any screen is told. leave() and
 * onPlayerChange() work together through farewell_, which tells a player who left from one who was
 * sent away.
 */
#include "features/guild/own_guild.h"

#include "features/guild/guild_ui.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/spend.h"

namespace zaro {

OwnGuild* g_guild = nullptr;

OwnGuild::OwnGuild() {
  // `info` and `hall` both tell the guild's members.
  auto members = [](auto&... told) {
    (told.template changedBy<proto::ReviewRes, proto::ReviewLevelRes, proto::KickMemberRes, proto::TransferGuildRes,
                             proto::ChangeRoleRes, proto::AnnouncementRes, proto::ActivityAwardRes, proto::DonateRes>(),
     ...);
  };
  members(info, hall);
  hall.changedBy<proto::HoldBanquetRes, proto::JoinBanquetRes, proto::AddIngredientRes>();
  hall.changedByOthers<proto::BanquetBeginNtf, proto::BanquetJoinNtf, proto::BanquetLeaveNtf, proto::BanquetOffNtf,
                       proto::IngredientNtf>();
  party.changedBy<proto::AddIngredientRes>();
  party.changedByOthers<proto::BanquetJoinNtf, proto::BanquetLeaveNtf, proto::IngredientNtf>();
  partyPrices.changedBy<proto::HoldBanquetRes>();
  research.changedBy<proto::DonateRes>();
  camp.changedBy<proto::SendMercenaryRes, proto::RecallMercenaryRes>();
  mercenaries.changedBy<proto::SendMercenaryRes, proto::RecallMercenaryRes>();
  help.changedBy<proto::HelpTrainingRes>();
  others.changedBy<proto::ApplyGuildRes>();
  found.changedBy<proto::ApplyGuildRes>();
  qx_eventManager->addEventListener(MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT, this, &OwnGuild::onRedPoints);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_PLAYER, this, &OwnGuild::onPlayerChange);
}

// Gives an empty record, with role 0, when the player is not among the members. The reference
// points into the answer of `info`, so it should not be kept beyond a renewal.
const proto::GuildMember& OwnGuild::self() const {
  for (auto& member : guild().member())
    if (member.player_id() == g_roleData->player.id) return member;
  return proto::GuildMember::default_instance();
}

// Role 0 counts as a plain member, so callers get a usable role before the members are known.
int OwnGuild::getSelfPlace() const { return self().role() ? self().role() : proto::GUILD_MEMBER; }

// The answers are named one by one: a new one has to be added here, or it would outlive a change
// of guild.
void OwnGuild::forget() {
  auto all = [](auto&... told) { (told.forget(), ...); };
  all(info, hall, research, camp, mercenaries, help, training, party, partyPrices, others, found);
}

// The server sends this red point to the members with every change among them, and to applicants who are refused. Both
// then ask anew.
void OwnGuild::onRedPoints(const proto::ChangeNotification& record) {
  // The red points are numbered from 1, the bits from 0.
  if (!changeHasBit(record, int(RedPointOf::GuildApplications) - 1)) return;
  for (ToldAnswer* told : {(ToldAnswer*)&info, (ToldAnswer*)&others, (ToldAnswer*)&found}) told->renew(true);
}

// The player has joined a guild, left it or was sent away. He is told on any screen; without a guild he leaves its
// scenes and windows.
void OwnGuild::onPlayerChange(const FieldChanges& changes) {
  if (!changes.has("guild_id")) return;
  // Comes before the event, so that listeners who look at the guild do not find the old one.
  forget();
  qx_eventManager->dispatchEvent(MAIN_BTN_ALERT_SERVER_REFRESH_EVENT);  // the old guild's red points say nothing more
  // Taken and cleared in one step, also when a guild was joined, so that a farewell is never shown
  // for a later departure.
  std::string left = std::exchange(farewell_, {});
  if (g_roleData->player.guild_id > 0) return g_alertManager->floatMsg(getTxt("guild_joined"), C3_YELLOW);
  if (isGuildScene()) {
    g_systemEventManager->closeAllUI();
    g_systemEventManager->openScene(SCENE_MAIN);
  } else if (dynamic_cast<GuildUI*>(g_systemEventManager->getFirstUI())) {
    g_systemEventManager->closeAllUI();
  }
  g_alertManager->floatMsg(left.empty() ? getTxt("guild_removed") : left, C3_YELLOW);
}

void OwnGuild::leave(MMSButton& button) {
  // Set before the request goes out, as onPlayerChange() takes an empty text to mean that the
  // player was removed. A reply with diamonds replaces it by a text that names the amount.
  farewell_ = getTxt("w10012");
  spend<proto::LeaveGuildRes>(
      button, proto::LeaveGuildReq(), this,
      [this](const proto::LeaveGuildRes& reply) {
        if (reply.return_diamond() > 0) farewell_ = replaceAll(getTxt("f00185"), "%d", toText(reply.return_diamond()));
      },
      [this](const RequestFailure& failure) {
        // When the request was lost the outcome is unknown and he may have left after all, so the
        // text stays. After a plain refusal it must go, or a later removal would be shown as his
        // own leaving.
        if (!failure.lost) farewell_.clear();
      });
}

}  // namespace zaro
