// What players do with their heroes: skills, equipment, stars, quality, summoning, and combining items.
#include "proto/heroes.pb.h"
#include "server/bill.h"
#include "server/game_server.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

// Puts on what a slot asks for. False when it can't be had.
bool wear(GameServer& server, Player& player, ServerHero& hero, int slot) {
  Row quality = server.row("hero_quality", "hero", hero.entry(), "quality", hero.quality());
  // Refuses a slot that is already filled, so a worn piece is never replaced or paid for twice.
  if (!quality || slot < 0 || slot >= hero.items_size() || hero.items(slot)) return false;
  int item = int(quality.integer("item" + std::to_string(slot)));
  Bill bill(server, player);
  // The order keeps refusals free of charge: level first, then whether the piece can be had, and
  // payment last. A nonzero result of pay is a refusal too, and the slot is filled only after all
  // three.
  if (hero.level() < server.row("item_info", "entry", item).integer("required_level") || !bill.piece(item) ||
      bill.pay())
    return false;
  hero.set_items(slot, item);
  return true;
}

}  // namespace

void answerHeroes(GameServer& server) {
  // Every answer is about an own hero, who is worked out anew afterwards.
  auto on = [&]<class Request, class Reply>(int (*answer)(GameServer&, Player&, ServerHero&, const Request&, Reply&)) {
    server.on<Request, Reply>([&server, answer](Session& session, const Request& request, Reply& reply) {
      ServerHero* hero = session.player->hero(request.hero());
      if (!hero) return status::kNotFound;
      // An answer that refuses must leave the hero unchanged, because he is refreshed only after a
      // success. That is why the answers below check and pay first and write to the hero last.
      int refused = answer(server, *session.player, *hero, request, reply);
      if (!refused) session.player->refresh(*hero);
      return refused;
    });
  };

  // The plus turns the lambda into a plain function pointer, from which the compiler can deduce
  // Request and Reply. It works only without captures, so the server is passed as an argument.
  on(+[](GameServer& server, Player& player, ServerHero& hero, const HeroSpellUpReq& request, HeroSpellUpRes& reply) {
    int slot = request.index();
    if (slot < 0 || slot >= hero.spells_size() || !hero.spells(slot)) return status::kNotFound;
    // The cap follows from the hero's level, with a column for each slot: slot 2 reads "spell2".
    int64_t cap = server.row("spell_level_up", "level", hero.level()).integer("spell" + std::to_string(slot));
    // A reference into the hero, since nothing else here stores the new spell: that is left to
    // raiseSpell.
    int32_t& spell = (*hero.mutable_spells())[slot];
    if (int refused = Bill(server, player).raiseSpell(spell, request.spell_entry(), cap, Bill::Priced::Reaching))
      return refused;
    player.did(Deed::SkillUp);
    reply.set_index(slot);
    reply.set_spell_entry(request.spell_entry());
    return 0;
  });

  on(+[](GameServer& server, Player& player, ServerHero& hero, const HeroEquipReq& request, HeroEquipRes& reply) {
    reply.set_index(request.index());
    return wear(server, player, hero, request.index()) ? 0 : status::kNoItems;
  });

  on(+[](GameServer& server, Player& player, ServerHero& hero, const HeroEquipAllReq&, HeroEquipAllRes&) {
    int worn = 0;
    // Each slot is paid on its own, from 0 upwards, and one that fails doesn't stop the rest. If
    // pieces are short, the lower slots get them first. A single piece put on is enough for
    // success.
    for (int slot = 0; slot < hero.items_size(); ++slot) worn += wear(server, player, hero, slot);
    return worn ? 0 : status::kNoItems;
  });

  on(+[](GameServer& server, Player& player, ServerHero& hero, const HeroStarUpReq&, HeroStarUpRes&) {
    // Prices are filed under the star to be reached: a hero with two stars reads the row and the
    // variable for 3. No such row means that he is at the top.
    Row next = server.row("hero_growth", "hero", hero.entry(), "star", hero.star() + 1);
    if (!next) return status::kAtTop;
    Bill bill(server, player);
    bill.item(int(server.row("hero_info", "entry", hero.entry()).integer("item")), next.integer("star_up_cost"));
    bill.gold(server.variable("HERO_STAR_UP_COST_" + std::to_string(hero.star() + 1)));
    if (int refused = bill.pay()) return refused;
    hero.set_star(hero.star() + 1);
    return 0;
  });

  on(+[](GameServer& server, Player&, ServerHero& hero, const HeroAdvanceReq&, HeroAdvanceRes&) {
    Row quality = server.row("hero_quality", "hero", hero.entry(), "quality", hero.quality());
    if (!quality.integer("next")) return status::kAtTop;
    for (int item : hero.items())
      if (!item) return status::kNoItems;
    // The worn pieces are used up, not given back. The slots must be empty again, as wear refuses
    // filled ones and now asks for the pieces of the new quality.
    for (int& item : *hero.mutable_items()) item = 0;
    hero.set_quality(int(quality.integer("next")));
    return 0;
  });

  server.on<CombineItemReq, CombineItemRes>([&](Session& session, const CombineItemReq& request, CombineItemRes&) {
    Player& player = *session.player;
    Row item = server.row("item_info", "entry", request.item());
    if (!item) return status::kNotFound;
    // Checked before the bill, so nobody pays for an item he has no room for. With a limit of 99,
    // whoever holds 98 can still make one.
    if (player.amount(ITEM_TYPE, request.item()) >= item.integer("stackable")) return status::kStackFull;
    Bill bill(server, player);
    if (!bill.combine(request.item())) return status::kNoItems;
    if (int refused = bill.pay()) return refused;
    player.give(ITEM_TYPE, 1, request.item());
    return 0;
  });

  server.on<SummonHeroReq, SummonHeroRes>([&](Session& session, const SummonHeroReq& request, SummonHeroRes&) {
    Player& player = *session.player;
    Row info = server.row("hero_info", "entry", request.hero());
    if (!info) return status::kNotFound;
    if (player.hero(request.hero())) return status::kAlreadyDone;
    Bill bill(server, player);
    // A hero who starts with three stars costs the sum of the steps to stars 1, 2 and 3, in items
    // and in gold. It all goes on one bill, and he is added only when that has been paid.
    for (int star = 1; star <= info.integer("star"); ++star) {
      bill.item(int(info.integer("item")),
                server.row("hero_growth", "hero", request.hero(), "star", star).integer("star_up_cost"));
      bill.gold(server.variable("HERO_STAR_UP_COST_" + std::to_string(star)));
    }
    if (int refused = bill.pay()) return refused;
    player.addHero(request.hero());
    return 0;
  });
}

}  // namespace zaro::server
