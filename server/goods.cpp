/*
 * Reads and changes what a player owns, addressed by a category and, for items, a refer.
 * Currencies are fields of the player's message, reached by name through protobuf reflection;
 * items are entries of the inventory. give and take work out the new total with amountOf and hand
 * it to set, which changes the record and pushes the new total to the client. The session must
 * have a player.
 */
#include "server/goods.h"

#include <algorithm>
#include <map>

#include "base/log.h"
#include "proto/change.h"

namespace zaro::server {

using namespace proto;

constexpr int kItem = 20;

// The currencies: their kind in rewards and prices, and where the player's record holds them.
static const char* currencyField(int category) {
  static const std::map<int, const char*> fields{
      {1, "gold"}, {2, "energy"}, {9, "diamond"}, {51, "arena_point"}, {52, "angel_money"}, {54, "battlefield_point"},
      {55, "toparena_money"}, {59, "guild_money"}, {60, "nobility_exp"}, {61, "artifact_smelt"}};
  // Null means that the category is no currency; amountOf and set then try it as an item.
  auto found = fields.find(category);
  return found == fields.end() ? nullptr : found->second;
}

static ServerStock* stockOf(PlayerRes& record, int entry) {
  for (auto& stock : *record.mutable_inventory())
    if (stock.entry() == entry) return &stock;
  return nullptr;
}

// The name must be an int32 or int64 field of ServerPlayer: FindFieldByName gives null for an
// unknown one.
static int64_t readField(const ServerPlayer& player, const char* name) {
  auto* field = ServerPlayer::descriptor()->FindFieldByName(name);
  auto* access = player.GetReflection();
  return field->cpp_type() == field->CPPTYPE_INT64 ? access->GetInt64(player, field) : access->GetInt32(player, field);
}

static void writeField(ServerPlayer& player, const char* name, int64_t value) {
  auto* field = ServerPlayer::descriptor()->FindFieldByName(name);
  auto* access = player.GetReflection();
  if (field->cpp_type() == field->CPPTYPE_INT64) access->SetInt64(&player, field, value);
  else access->SetInt32(&player, field, int32_t(value));
}

int64_t amountOf(Player& player, int category, int refer) {
  if (const char* field = currencyField(category)) return readField(player.info(), field);
  ServerStock* stock = category == kItem ? stockOf(player.record(), refer) : nullptr;
  return stock ? stock->amount() : 0;
}

static void set(Session& session, int category, int refer, int64_t amount) {
  Player& player = *session.player;
  if (const char* field = currencyField(category)) {
    writeField(player.info(), field, amount);
    session.push(encodeChange(ChangeIdent::Player, 0, PLAYER_FIELD_DIC, {{{field, amount}}}));
    return;
  }
  if (category != kItem) return logError("goods of kind %d can't be given", category);
  auto& inventory = *player.record().mutable_inventory();
  ServerStock* stock = stockOf(player.record(), refer);
  if (!stock) {
    int64_t last = 0;
    // One above the highest id in use: beside 3 and 7 a new stock gets 8.
    for (auto& other : inventory) last = std::max(last, other.id());
    stock = inventory.Add();
    stock->set_id(last + 1);
    stock->set_entry(refer);
  }
  stock->set_amount(int32_t(amount));
  // Erasing leaves `stock` dangling, so the notification below uses only refer and amount.
  if (amount <= 0)
    inventory.erase(std::remove_if(inventory.begin(), inventory.end(), [](auto& s) { return s.amount() <= 0; }), inventory.end());
  ChangeNotification change;
  change.set_ident(int(ChangeIdent::Item));
  change.add_data(refer);
  change.add_data(amount);
  session.push(change);
}

void give(Session& session, const Drop& goods) {
  set(session, goods.category(), goods.refer(), amountOf(*session.player, goods.category(), goods.refer()) + goods.amount());
}

bool take(Session& session, int category, int refer, int64_t amount) {
  int64_t had = amountOf(*session.player, category, refer);
  // A negative amount would add goods. Taking 0 succeeds without a message.
  if (amount < 0 || had < amount) return false;
  if (amount > 0) set(session, category, refer, had - amount);
  return true;
}

}  // namespace zaro::server
