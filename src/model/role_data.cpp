#include "model/role_data.h"

#include <algorithm>
#include <tuple>

#include "base/log.h"

namespace zaro {

RoleData* g_roleData = nullptr;

void RoleData::updateData(const proto::PlayerRes& record, bool isReconnect) {
  player.updateData(record.player(), festivalId);
  mail_new = record.mail_new();
  if (!isReconnect) {
    heroes.clear();
    for (auto& hero : record.heroes()) heroes.push_back(make<ClientHero>(hero));
  }
  stats.updateData(record.stats());
  inventory.clear();
  for (auto& stock : record.inventory()) inventory.emplace_back(stock);
  std::stable_sort(inventory.begin(), inventory.end(), [](auto& a, auto& b) {
    return std::tuple(a.itemClass, -a.quality, -a.entry) < std::tuple(b.itemClass, -b.quality, -b.entry);
  });
  levels.clear();
  for (auto& level : record.levels()) levels.emplace_back().updateData(level);
  events.clear();
  for (auto& event : record.events()) events.emplace_back(event);
  chapters.assign(record.chapters().begin(), record.chapters().end());
  last_elite_prize = record.last_elite_prize();
}

void RoleData::clear() { *this = RoleData(); }

ClientHero* RoleData::getHeroByEntry(int entry) const {
  for (auto& hero : heroes)
    if (hero->entry == entry) return hero.get();
  return nullptr;
}

std::vector<Ref<ClientHero>> RoleData::sortHeroes() const {
  auto sorted = heroes;
  std::sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) {
    return std::tuple(-a->level, -a->quality, -a->star, -a->ability, -a->xp, a->entry) <
           std::tuple(-b->level, -b->quality, -b->star, -b->ability, -b->xp, b->entry);
  });
  return sorted;
}

ClientLevel* RoleData::getLevelInfoByEntry(int entry) {
  for (auto& level : levels)
    if (level.level == entry) return &level;
  return nullptr;
}

const ClientStock* RoleData::getItemDataById(int entry) const {
  for (auto& stock : inventory)
    if (stock.entry == entry) return &stock;
  return nullptr;
}

int64_t RoleData::getItemNum(int entry) const {
  const ClientStock* stock = getItemDataById(entry);
  return stock ? stock->amount : 0;
}

void RoleData::updateItemNum(int entry, int64_t amount) {
  auto at = std::find_if(inventory.begin(), inventory.end(), [&](auto& stock) { return stock.entry == entry; });
  if (at != inventory.end()) {
    at->amount = amount;
    if (amount <= 0) inventory.erase(at);
    return;
  }
  proto::ServerStock stock;
  stock.set_id(int64_t(inventory.size()));
  stock.set_index(int(inventory.size()));
  stock.set_entry(entry);
  stock.set_amount(int(amount));
  inventory.emplace_back(stock);
}

void RoleData::getHero(const proto::ServerHero& record) {
  auto hero = make<ClientHero>(record);
  heroes.insert(heroes.begin(), hero);
  qx_eventManager->dispatchEvent(GET_NEW_HERO_EVENT, hero);
}

void RoleData::receiveChange(const proto::ChangeNotification& record) {
  FieldChanges changes;
  switch (ChangeIdent(record.ident())) {
    case ChangeIdent::Player:
      if (!decodeChange(record, PLAYER_FIELD_DIC, changes)) return;
      for (auto& [field, value] : changes.values) player.updateValueByKey(field, value);
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_PLAYER, changes);
    case ChangeIdent::Hero:
      if (!decodeChange(record, HERO_FIELDS, changes)) return;
      if (ClientHero* hero = getHeroByEntry(record.refer())) hero->updateByFields(changes);
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_HERO, {record.refer(), changes});
    case ChangeIdent::Item: {
      ItemChange items;
      for (int i = 0; i + 1 < record.data_size(); i += 2) {
        items.entries.push_back(int(record.data(i)));
        items.amounts.push_back(record.data(i + 1));
        updateItemNum(int(record.data(i)), record.data(i + 1));
      }
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_ITEM, items);
    }
    case ChangeIdent::Mail:
      if (!changeHasBit(record, 0)) return;
      mail_new = 1;
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NEWEMAIL);
    case ChangeIdent::RedPoints: return qx_eventManager->dispatchEvent(MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT, record);
    case ChangeIdent::ArenaRank: return qx_eventManager->dispatchEvent(SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT, record);
    case ChangeIdent::DoubleDrops: return qx_eventManager->dispatchEvent(DOUBLE_ACTIVITY_CHANGE_EVENT, record);
    case ChangeIdent::GuildWar: return qx_eventManager->dispatchEvent(GUILD_WAR_EVENT_NTF, record);
    case ChangeIdent::GuildWar2: return qx_eventManager->dispatchEvent(GUILD_SPARDA_EVENT_NTF, record);
    default: trace("change record of kind %d", record.ident());
  }
}

}  // namespace zaro
