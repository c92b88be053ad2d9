// What players do with their angels: summoning, stars, spells and auras.
#include <algorithm>

#include "proto/angels.pb.h"
#include "server/bill.h"
#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

// Soul stones and gold for a star; the first one summons.
int payStar(GameServer& server, Player& player, int kind, int star) {
  // A missing row or one without a stone price ends the ladder. For the first star that means
  // there is no such angel to summon, for later ones that the top is reached.
  Row row = server.row("angel_info", "angel_entry", kind, "star", star);
  if (!row || !row.integer("activation_item_num")) return star == 1 ? status::kNotFound : status::kAtTop;
  Bill bill(server, player);
  bill.item(int(row.integer("activation_item")), row.integer("activation_item_num"));
  // Gold is asked from the second star on, under a variable named by the star aimed at, such as
  // ANGEL_STAR_UP_COST_2. Stones and gold are on one bill.
  if (star > 1) bill.gold(server.variable("ANGEL_STAR_UP_COST_" + toText(star)));
  return bill.pay();
}

// No spell and no aura rises above the angel's level.
int raise(GameServer& server, Player& player, ServerAngel& angel, google::protobuf::RepeatedField<int32_t>& spells,
          int spell, int target) {
  auto at = std::find(spells.begin(), spells.end(), spell);
  // 0 is refused even if the list holds it, so an empty place can't be raised.
  if (!spell || at == spells.end()) return status::kNotFound;
  // The entry in the angel's own list goes to the bill together with the limit, the angel's level.
  // A refusal returns before the angel is updated.
  if (int refused = Bill(server, player).raiseSpell(*at, target, angel.level(), Bill::Priced::Next)) return refused;
  server.units().update(angel);
  return 0;
}

}  // namespace

void answerAngels(GameServer& server) {
  server.once<SummonAngelReq, SummonAngelRes>(
      [&](Session& session, const SummonAngelReq& request, SummonAngelRes& reply) {
        Player& player = *session.player;
        // Asked before the price, so that nobody pays for an angel he already has.
        if (player.angel(request.angel_entry())) return status::kAlreadyDone;
        if (int refused = payStar(server, player, request.angel_entry(), 1)) return refused;
        *reply.mutable_angel() = player.addAngel(request.angel_entry());
        return 0;
      });

  server.on<UpgradeAngelStarReq, UpgradeAngelStarRes>(
      [&](Session& session, const UpgradeAngelStarReq& request, UpgradeAngelStarRes& reply) {
        ServerAngel* angel = session.player->angel(request.angel_entry());
        if (!angel) return status::kNotFound;
        // The price is that of the next star, and the star rises after it has been paid. The
        // update follows the new star, and the reply is copied last so that it holds both.
        if (int refused = payStar(server, *session.player, request.angel_entry(), angel->star() + 1)) return refused;
        angel->set_star(angel->star() + 1);
        server.units().update(*angel);
        *reply.mutable_angel() = *angel;
        return 0;
      });

  server.on<UpgradeAngelAuraReq, UpgradeAngelAuraRes>(
      [&](Session& session, const UpgradeAngelAuraReq& request, UpgradeAngelAuraRes& reply) {
        ServerAngel* angel = session.player->angel(request.angel_entry());
        if (!angel) return status::kNotFound;
        auto& auras = *angel->mutable_auras();
        // The place is looked up before the raise, because the old aura's number may be gone from
        // the list afterwards. If it isn't found, the index is one past the end, but raise() then
        // refuses and the index is never used.
        int index = int(std::find(auras.begin(), auras.end(), request.aura()) - auras.begin());
        if (int refused = raise(server, *session.player, *angel, auras, request.aura(), request.upgrade_aura()))
          return refused;
        reply.set_angel_entry(request.angel_entry());
        // Read after the raise, so the client gets the ability that goes with the new aura.
        reply.set_angel_ability(angel->ability());
        reply.set_aura_index(index);
        reply.set_aura(auras.Get(index));
        return 0;
      });

  server.on<UpgradeAngelSpellReq, UpgradeAngelSpellRes>([&](Session& session, const UpgradeAngelSpellReq& request,
                                                            UpgradeAngelSpellRes& reply) {
    ServerAngel* angel = session.player->angel(request.angel_entry());
    if (!angel) return status::kNotFound;
    // Spells follow the same path as auras, but the reply carries the whole angel, so no index is
    // needed.
    if (int refused =
            raise(server, *session.player, *angel, *angel->mutable_spells(), request.spell(), request.upgrade_spell()))
      return refused;
    *reply.mutable_angel() = *angel;
    return 0;
  });
}

}  // namespace zaro::server
