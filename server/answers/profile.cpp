// The player's own name and head, and gift codes.
#include "proto/profile.pb.h"

#include "base/text.h"
#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

constexpr int kLongestName = 6;
constexpr const char* kGiftCode = "ZARO";

void answerProfile(GameServer& server) {
  server.on<SetAvatarReq, SetAvatarRes>([](Session& session, const SetAvatarReq& request, SetAvatarRes& reply) {
    if (request.avatar_type() < 1 || request.avatar_type() > 4) return status::kBadRequest;
    session.player->info().set_avatar(request.avatar());
    session.player->info().set_avatar_type(request.avatar_type());
    reply.set_avatar(request.avatar());
    reply.set_avatar_type(request.avatar_type());
    return 0;
  });

  server.on<RenameReq, RenameRes>([&](Session& session, const RenameReq& request, RenameRes&) {
    Player& player = *session.player;
    std::string name = trim(request.nickname());
    if (name.empty() || characterCount(name) > kLongestName || name.find_first_of("<>&'\"") != std::string::npos)
      return status::kBadText;
    for (int64_t id : server.players().all())
      if (id != player.id() && server.players().find(id)->info().nickname() == name) return status::kNameTaken;
    if (player.info().change_nickname())  // the first time is free
      if (int refused = player.pay(COST_CASH_TYPE, server.variable("CHANGE_NAME_COST"))) return refused;
    player.info().set_nickname(name);
    player.info().set_change_nickname(1);
    return 0;
  });

  server.on<SpecialAvatarsReq, SpecialAvatarsRes>([](Session&, const SpecialAvatarsReq&, SpecialAvatarsRes& reply) {
    for (int avatar : {1, 2}) reply.add_avatars(avatar);
    return 0;
  });

  server.on<ExchangePackageReq, ExchangePackageRes>([](Session& session, const ExchangePackageReq& request,
                                                       ExchangePackageRes& reply) {
    Account& account = session.player->state<Account>();
    if (request.code() != kGiftCode) return status::kNotFound;
    if (account.gift_taken()) return status::kAlreadyDone;
    account.set_gift_taken(true);
    Drop gift;
    gift.set_category(COST_CASH_TYPE);
    gift.set_amount(500);
    for (auto& prize : session.player->give(Drops{gift})) *reply.add_prizes() = prize;
    return 0;
  });
}

}  // namespace zaro::server
