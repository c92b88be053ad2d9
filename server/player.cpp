/*
 * Holds what one player owns and changes it in place: prices are paid, rewards handed out, and
 * level, heroes, angels and nobility grow. Each record comes from find(), which makes or parses it
 * when first asked for; nothing here writes to the database. Rewards go through give() to a
 * currency field, the bag, a new hero or growPlayer(), which may give again for features that
 * open. passTime() has to run before comes(), because it clears the flag that lets a new day be
 * counted.
 */
#include "server/player.h"

#include <algorithm>

#include "base/log.h"
#include "proto/player_record.h"
#include "proto/server_state.pb.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "tables/new_levels.h"
#include "tables/vip.h"

namespace zaro::server {

using namespace proto;

// Const although it fills both maps, which are mutable for this. The reference stays good while
// more records are added, because a std::map doesn't move its nodes.
Player::Kept& Player::find(const google::protobuf::Message& kind) const {
  Kept& kept = records_[kind.GetDescriptor()];
  if (!kept.message) {
    kept.message.reset(kind.New());
    auto unread = unread_.extract(kind.GetTypeName());
    if (!unread.empty()) {
      // Damaged bytes are logged, and the player goes on with whatever was parsed until then. The
      // bytes as read become `saved`, with which PlayerStore::write() later compares.
      if (!kept.message->ParseFromString(unread.mapped()))
        logError("%s of player %lld is damaged", unread.key().c_str(), (long long)id_);
      kept.saved = std::move(unread.mapped());
    }
  }
  return kept;
}

// --- what the player owns

template <class List, class Key>
static auto* findIn(List* list, Key key, int value) {
  auto at = std::find_if(list->begin(), list->end(), [&](auto& one) { return (one.*key)() == value; });
  return at == list->end() ? nullptr : &*at;
}

ServerHero* Player::hero(int entry) { return findIn(record().mutable_heroes(), &ServerHero::entry, entry); }
ServerAngel* Player::angel(int kind) { return findIn(record().mutable_angels(), &ServerAngel::angel_entry, kind); }
StageRecord* Player::stage(int entry) { return findIn(record().mutable_levels(), &StageRecord::level, entry); }

StageRecord& Player::makeStage(int entry) {
  if (StageRecord* known = stage(entry)) return *known;
  StageRecord& fresh = *record().add_levels();
  fresh.set_level(entry);
  return fresh;
}

int64_t Player::amount(int kind, int refer) {
  if (const char* field = currencyField(kind)) return int64_t(numberIn(info(), field));
  if (kind != ITEM_TYPE) return 0;
  ServerStock* stock = findIn(record().mutable_inventory(), &ServerStock::entry, refer);
  return stock ? stock->amount() : 0;
}

std::string Player::vipPrivilege(int row) {
  return server_.row("vip_info", "entry", row).text(vipColumn(info().vip()));
}

// A negative amount takes away. Without a stack there is nothing to take, so none is made; a stack
// that falls to 0 or below leaves the bag.
void Player::addItem(int entry, int64_t amount) {
  auto* bag = record().mutable_inventory();
  ServerStock* stock = findIn(bag, &ServerStock::entry, entry);
  if (!stock) {
    if (amount <= 0) return;
    stock = bag->Add();
    stock->set_id(entry);
    stock->set_entry(entry);
    stock->set_index(bag->size());
  }
  stock->set_amount(int(stock->amount() + amount));
  if (stock->amount() <= 0)
    bag->erase(std::find_if(bag->begin(), bag->end(), [&](auto& one) { return &one == stock; }));
}

int Player::pay(int kind, int64_t price, int refer) {
  if (price < 0) return status::kBadRequest;
  if (amount(kind, refer) < price) {
    switch (kind) {
      case COST_COIN_TYPE: return status::kNoGold;
      case COST_CASH_TYPE: return status::kNoDiamonds;
      case COST_SPRITE_TYPE: return status::kNoEnergy;
      case ITEM_TYPE: return status::kNoItems;
      default: return status::kNoCurrency;
    }
  }
  // The amount covers the price by now, so a price above 0 means that the kind has a field. A
  // price of 0 also gets here for a kind without one, and mustn't reach setNumberIn().
  if (kind == ITEM_TYPE) addItem(refer, -price);
  else if (price > 0) setNumberIn(info(), currencyField(kind), double(amount(kind) - price));
  return 0;
}

// --- rewards

Drops Player::give(const Drops& rewards) {
  Drops shown = rewards;
  for (auto& reward : shown) {
    // Asked before give(), which adds the hero and would make it look owned. Two drops of the same
    // new hero in one list bring the hero first and stones second, and just the second is marked
    // TURNED.
    bool owned = reward.category() == HERO_TYPE && hero(reward.refer());
    give(reward.category(), reward.amount(), reward.refer());
    if (owned) reward.set_extra_type(Drop::TURNED);
  }
  return shown;
}

void Player::give(int kind, int64_t amount, int refer) {
  if (amount <= 0) return;
  if (const char* field = currencyField(kind)) {
    setNumberIn(info(), field, double(this->amount(kind) + amount));
    if (kind == GUILD_XZ_TYPE) growNobility();
    return;
  }
  // What a hero or an angel is worth in stones, by the star that it begins with.
  auto stones = [&](const char* table, const char* column, const char* item, const std::string& variable) {
    // For a hero with star 2, an amount of 3 brings 3 times the variable HERO_DISCOUNT_STAR_2 of
    // its stone item. A refer without a row brings nothing.
    if (Row row = server_.row(table, column, refer))
      addItem(int(row.integer(item)), amount * server_.variable(variable + row.text("star")));
  };
  switch (kind) {
    case ITEM_TYPE: return addItem(refer, amount);
    case HERO_TYPE:
      if (hero(refer)) return stones("hero_info", "entry", "item", "HERO_DISCOUNT_STAR_");
      addHero(refer);
      return;
    case ANGEL_TYPE: return stones("angel_info", "angel_entry", "activation_item", "ANGEL_DISCOUNT_STAR_");
    case PLAYER_EXP_TYPE:
    case EXP_TYPE: return growPlayer(amount);
    default: logError("nobody can be given %lld of kind %d", (long long)amount, kind);
  }
}

ServerHero& Player::addHero(int entry, int level, int star, int quality) {
  ServerHero& hero = *record().add_heroes();
  hero = server_.units().makeHero(entry, level, star, quality);
  // Set after the assignment, which would overwrite it. The new hero is counted already, so the
  // first one of player 7 gets 7001.
  hero.set_id(id_ * 1000 + record().heroes_size());
  refresh(hero);
  return hero;
}

ServerAngel& Player::addAngel(int kind, int star, int level) {
  ServerAngel& angel = *record().add_angels();
  angel = server_.units().makeAngel(kind, star, level);
  return angel;
}

void Player::growPlayer(int64_t xp) {
  auto& units = server_.units();
  auto now = units.grow(UnitRules::Grows::Player, {info().level(), info().xp()}, xp, units.topLevel());
  // Taken before the level is overwritten; afterwards now.level - risen stands for the old one.
  // Level and xp are stored before the gifts, because a gift of experience comes back into this
  // method.
  int risen = now.level - info().level();
  info().set_level(now.level);
  info().set_xp(now.xp);
  if (risen <= 0) return;
  info().set_max_energy(energyCap(now.level));
  info().set_energy(info().energy() + kEnergyOfLevel * risen);
  for (auto& feature : server_.table("functions"))
    if (opensBetween(feature, now.level - risen, now.level)) give(wholeDrop(server_.tables(), feature.integer("gift")));
}

void Player::refresh(ServerHero& hero) {
  UnitAttributes given = server_.strengthOf(*this);
  server_.units().update(hero, &given);
}

void Player::refreshHeroes() {
  UnitAttributes given = server_.strengthOf(*this);
  for (auto& hero : *record().mutable_heroes()) server_.units().update(hero, &given);
}

void Player::growNobility() {
  // One gain can bring several levels: with 250 points and levels that need 100 and 120, 30 remain
  // after two steps. At the last level the points stay as they are.
  for (;;) {
    int64_t needed = server_.row("nobility_level_info", "level", info().nobility_level()).integer("exp");
    if (needed <= 0 || info().nobility_exp() < needed) return;
    if (!server_.row("nobility_level_info", "level", info().nobility_level() + 1)) return;
    info().set_nobility_exp(info().nobility_exp() - int(needed));
    info().set_nobility_level(info().nobility_level() + 1);
    refreshHeroes();
  }
}

void Player::growHero(ServerHero& hero, int64_t xp) {
  auto& units = server_.units();
  auto now = units.grow(UnitRules::Grows::Hero, {hero.level(), hero.xp()}, xp, units.highestLevel(info().level()));
  bool risen = now.level != hero.level();
  hero.set_level(now.level);
  hero.set_xp(now.xp);
  if (risen) refresh(hero);
}

void Player::growAngel(ServerAngel& angel, int64_t xp) {
  auto& units = server_.units();
  auto now = units.grow(UnitRules::Grows::Angel, {angel.level(), angel.exp()}, xp, units.highestLevel(info().level()));
  bool risen = now.level != angel.level();
  angel.set_level(now.level);
  angel.set_exp(now.xp);
  if (risen) units.update(angel);
}

void Player::did(Deed deed, int times) { (*state<Account>().mutable_deeds())[int(deed)] += times; }

// --- time

void Player::passTime() {
  int64_t now = server_.now();
  Account& account = state<Account>();
  // A new account begins to count now, and so does one whose time lies in the future, as after a
  // clock was set back.
  if (account.energy_time() == 0 || account.energy_time() > now) account.set_energy_time(now);
  int64_t cycle = std::max<int64_t>(1, server_.variable("PLAYER_ENERGY_RECOVER_CYCLE"));
  if (int64_t cycles = (now - account.energy_time()) / cycle; cycles > 0) {
    // Moves by whole cycles: with a cycle of 360 and 800 passed, two are paid out and 80 count
    // towards the next. It moves at full energy too, so waiting there saves nothing up.
    account.set_energy_time(account.energy_time() + cycles * cycle);
    // Negative when a rise in level has brought more than the cap; the excess is kept.
    int64_t missing = info().max_energy() - info().energy();
    int64_t more = std::min(missing, cycles * server_.variable("PLAYER_ENERGY_RECOVER"));
    if (more > 0) info().set_energy(int(info().energy() + more));
  }

  if (server_.isToday(account.new_day())) return;
  account.set_new_day(server_.nextDay());
  account.set_visited(false);
  // Clear() wipes the deadline too, so it is set afterwards.
  record().mutable_stats()->Clear();
  record().mutable_stats()->set_deadline(account.new_day());
  for (auto& level : *record().mutable_levels()) {
    level.set_count(0);
    level.set_reset_count(0);
    level.set_clean_elite_count(0);
    level.set_deadline(account.new_day());
  }
  server_.beginDay(*this);
}

void Player::comes() {
  // Read as const, so that later messages of the same day don't mark the record as touched here.
  if (std::as_const(*this).state<Account>().visited()) return;
  Account& account = state<Account>();
  account.set_visited(true);
  account.set_login_days(account.login_days() + 1);
  // Day 3 sets bit 2, which is 4. The days needn't follow one another, and after the seventh no
  // bit is added.
  if (account.login_days() <= 7) info().set_login_award(info().login_award() | 1 << (account.login_days() - 1));
  server_.visits(*this);
}

}  // namespace zaro::server
