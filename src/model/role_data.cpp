/*
 * Keeps the server's record of the player and the model built from it in step. updateData fills
 * both at a login or a silent re-login; after that, change records go through receiveChange, which
 * writes to the record first, then refreshes the part of the model concerned, and last dispatches
 * an event to the screens. Some answers change the model directly through the listeners set up in
 * the constructor. The rest of the code looks up heroes, stages and items in the lists that were
 * filled this way.
 */
#include "model/role_data.h"

#include <algorithm>
#include <tuple>

#include "base/log.h"
#include "model/level_manager.h"
#include "model/missed_gains.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/angels.pb.h"
#include "proto/change.pb.h"
#include "proto/heroes.pb.h"
#include "proto/player.pb.h"
#include "proto/player_record.h"
#include "proto/profile.pb.h"
#include "proto/purchases.pb.h"
#include "proto/runes.pb.h"
#include "proto/shell.pb.h"
#include "proto/signin.pb.h"
#include "proto/tasks.pb.h"
#include "services/data_manager.h"
#include "services/function_ids.h"
#include "services/kinds.h"
#include "services/server_time.h"
#include "tables/row_kinds.h"

namespace zaro {

RoleData* g_roleData = nullptr;

// The start belongs to the period and the end does not: from 100 to 200, the times 100 and 199 are
// inside and 200 is outside. A period whose start equals its end never runs.
bool inPeriod(const proto::Period& period) {
  int64_t now = g_timeManager->getTime();
  return period.s_time() <= now && now < period.e_time();
}

// What an answer tells of the player, whoever has asked.
template <class Answer, class Keep>
static void hear(RoleData& role, Keep keep) {
  // The listener is registered under Answer's own descriptor, which is what the cast relies on. An
  // answer with a status other than 0 changes nothing here.
  g_socketListener->addEventListener(Answer::descriptor(), &role, [keep](const Message& answer, int status) {
    if (status == 0) keep(static_cast<const Answer&>(answer));
  });
}

RoleData::RoleData() : record_(std::make_unique<proto::PlayerRes>()) {
  // Without a socket listener nothing at all is registered, not even for lost answers, so
  // g_socketListener has to exist before this object is made.
  if (!g_socketListener) return;
  g_socketListener->addEventListener(this, &RoleData::onChange);
  g_socketListener->addEventListener(this, &RoleData::onChanges);
  g_socketListener->addEventListener(this, &RoleData::onNewHero);
  g_socketListener->addEventListener(this, &RoleData::onActivityButtons);
  g_socketListener->addEventListener(this, &RoleData::onRecharge);
  g_socketListener->addEventListener(this, &RoleData::onTaskPrize);
  qx_eventManager->addEventListener(ANSWER_LOST, this, &RoleData::onAnswerLost);
  auto energySale = [this](auto& sale) {
    stats.hadBuySprintNum = sale.used();
    stats.maxBuySprintNum = sale.max();
  };
  hear<proto::QueryBuyEnergyRes>(*this, energySale);
  hear<proto::BuyEnergyRes>(*this, energySale);
  hear<proto::ChallengeRes>(*this, [this](auto& reply) {
    stats.challengeNum = reply.pk_num();
    player.setChallengeCD(reply.cd());
  });
  g_socketListener->addEventListener(this, &RoleData::onRune);
  hear<proto::SetAvatarRes>(*this, [this](auto& reply) {
    // The record is changed before the player, because player is refilled from it. An avatar set
    // on player alone would be lost at the next change of the player's record.
    record_->mutable_player()->set_avatar(reply.avatar());
    record_->mutable_player()->set_avatar_type(reply.avatar_type());
    player.updateData(record_->player(), festivalId);
    qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_PLAYER,
                                   {{{"avatar", reply.avatar()}, {"avatar_type", reply.avatar_type()}}});
  });
  hear<proto::SummonAngelRes>(*this, [this](auto& reply) { getAngel(reply.angel()); });
  hear<proto::GuildNameNtf>(*this, [this](auto& news) {
    record_->mutable_player()->set_guild_name(news.guild_name());
    player.updateData(record_->player(), festivalId);
  });
  hear<proto::FirstRechargeRewardRes>(*this, [this](auto&) {
    first_reward_got = true;
    qx_eventManager->dispatchEvent(SUVO_ACTIVITY_BTN_SHOW_CHANGE_EVENT,
                                   std::vector<ActivityChange>{{FunctionIds::First_Recharge_Reward, false}});
  });
}

RoleData::~RoleData() = default;

// --- the login

// Nothing of one account may be seen by the next.
void RoleData::reset() {
  // The district is the one value carried over into the fresh ClientPlayer. The snapshot in
  // beforeLoss_ has to go as well, or the next account's belongings would be compared with those
  // of the former one.
  int64_t district = player.district;
  player = ClientPlayer();
  stats = {};
  player.district = district;
  heroes.clear();
  angelManager = AngelManager();
  btnDataManager = GameBtnDataManager();
  guildBossAward = {};
  beforeLoss_.reset();
  activity_function.clear();
}

// Times of double rewards that a new record of the same player doesn't tell of go on.
static void keepPeriods(proto::PlayerRes& record, proto::PlayerRes& former) {
  auto* reflection = record.GetReflection();
  for (auto* name : {"common_double_switch", "elite_double_switch", "angel_double_switch", "hero_double_switch"}) {
    auto* field = record.GetDescriptor()->FindFieldByName(name);
    // The swap moves the period out of the former record, which is thrown away afterwards. If the
    // new record lacks elite_double_switch and the former has it, the former one stays in force; a
    // period that the new record does tell of wins.
    if (!reflection->HasField(record, field)) reflection->SwapFields(&record, &former, {field});
  }
}

// The order matters. Differences are worked out while record_ still holds the old state, then the
// record is replaced and the lists are rebuilt from it. Only at the end are the missed messages,
// the change of name and the missed gains told, so that listeners find a finished model when they
// read it.
void RoleData::updateData(const proto::PlayerRes& record, bool isReconnect) {
  if (!isReconnect) reset();
  // What was missed is told as the server would have told it.
  std::vector<std::unique_ptr<Message>> missed;
  if (isReconnect) missed = changesBetween(*record_, record, *g_SqlManager);
  proto::PlayerRes former = std::exchange(*record_, record);
  if (isReconnect) keepPeriods(*record_, former);
  // This has to be asked before player.updateData below, which overwrites the old nickname.
  bool renamed = isReconnect && player.nickname != record.player().nickname();
  goldTryAward = {record.gold_trails().prize(), record.gold_trails().damage()};
  mainSceneData.refreshBagScene();
  player.updateData(record.player(), festivalId);
  mail_new = record.mail_new();
  records_.clear();
  for (auto& bought : record.records()) addRechargeRecord(bought.entry());
  for (auto& hero : record.heroes()) {
    if (ClientHero* known = getHeroByEntry(hero.entry())) known->updateData(hero);
    else heroes.push_back(make<ClientHero>(hero));
  }
  // Must follow the loop over the heroes, since it lists those that getHeroByEntry doesn't find.
  setOtherData();
  stats.updateData(record.stats());
  // next_pk is a point in time, while the player takes the seconds left, as in ChallengeRes: 1000
  // at a server time of 940 gives 60.
  player.setChallengeCD(record.stats().next_pk() - g_timeManager->getTime());
  inventory.clear();
  for (auto& stock : record.inventory()) inventory.emplace_back(stock);
  // Lower classes come first; within a class the higher quality leads, then the higher entry. An
  // item without a table row keeps class 99999 and so sinks to the end.
  std::stable_sort(inventory.begin(), inventory.end(), [](auto& a, auto& b) {
    return std::tuple(a.itemClass, -a.quality, -a.entry) < std::tuple(b.itemClass, -b.quality, -b.entry);
  });
  levels.clear();
  for (auto& level : record.levels()) levels.emplace_back().updateData(level);
  events.clear();
  for (auto& event : record.events()) events.emplace_back(event);
  sortEventHdr();
  angelManager.parseAngel(record.angels());
  last_elite_prize = record.last_elite_prize();
  if (g_levelManager) g_levelManager->on_login(record);
  first_reward_got = record.first_recharge_reward().empty();
  for (auto& message : missed) g_socketListener->onNetMessage(messageId(message->GetDescriptor()), *message, 0);
  if (renamed) qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_PLAYER, {{{"nickname", 0}}});
  // beforeLoss_ is emptied before the gains are told, so that an answer lost from then on starts a
  // new snapshot.
  if (auto before = std::exchange(beforeLoss_, nullptr)) tellMissed(before->in(*this));
}

// Only the first loss takes a snapshot. Later ones keep it, so that the gains are counted from
// before the first lost answer until the next updateData.
void RoleData::onAnswerLost() {
  if (!beforeLoss_) beforeLoss_ = std::make_unique<MissedGains>(*this);
}

void RoleData::setOtherData() {
  otherHeroes.clear();
  for (auto& row : g_dataManager->getWholeTable("hero_info")) {
    if (!getHeroByEntry(int(row.integer("entry"))))
      otherHeroes.push_back({row, g_dataManager->getNpcByQuality(row.text("entry"), g_startQuality)});
  }
}

// --- changes

// Before there is a record, nothing of it can change.
void RoleData::onChange(const proto::ChangeNotification& record) {
  if (record_->has_player()) receiveChange(record);
}
void RoleData::onChanges(const proto::ChangeNotifications& message) {
  for (auto& record : message.notifications()) onChange(record);
}
void RoleData::onNewHero(const proto::NewHeroNtf& message) {
  if (record_->has_player()) getHero(message.hero());
}

// A change that applyChange turns down goes no further. After it, record_ already holds the new
// values, and the cases below read them from there or from the change itself. A case returns
// without an event when its fields can't be decoded.
void RoleData::receiveChange(const proto::ChangeNotification& record) {
  if (!applyChange(*record_, record)) return;
  FieldChanges changes;
  switch (ChangeIdent(record.ident())) {
    case ChangeIdent::Player:
      if (!decodeChange(record, PLAYER_FIELD_DIC, changes)) return;
      player.updateData(record_->player(), festivalId);
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_PLAYER, changes);
    case ChangeIdent::Hero:
    case ChangeIdent::HeroBase:
    case ChangeIdent::HeroRune: return onHeroChange(record);
    case ChangeIdent::Angel: {
      ClientAngel* angel = getAngelByEntry(record.refer());
      if (!angel || !decodeChange(record, ANGEL_FIELDS, changes)) return;
      for (auto& owned : record_->angels())
        if (owned.angel_entry() == record.refer()) angel->updateData(owned);
      // A change that includes the field "entry" is taken as the angel being newly gained.
      if (changes.has("entry")) angelManager.setAngelNew(record.refer(), true);
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_ANGEL, {record.refer(), changes});
    }
    case ChangeIdent::Item: return onItemInfoChange(record);
    case ChangeIdent::Task: return onTaskInfoChange(record);
    case ChangeIdent::Mail:
      mail_new = changeHasBit(record, 0);
      return qx_eventManager->dispatchEvent(INFO_CHANGE_NEWEMAIL);
    case ChangeIdent::RedPoints: {
      // The data holds values only for the points whose bit is set, packed without gaps. With bits
      // 0 and 2 set and the data 5 and 7, point 1 gets 5 and point 3 gets 7, while point 2 keeps
      // its value and takes nothing from the data.
      int next = 0;
      for (int point = 1; point <= int(RedPointOf::TopArena) && next < record.data_size(); ++point)
        if (changeHasBit(record, point - 1)) btnDataManager.updateBtnDataHdr(RedPointOf(point), record.data(next++));
      return qx_eventManager->dispatchEvent(MAIN_BTN_ALERT_SERVER_RECEIVE_EVENT, record);
    }
    case ChangeIdent::ArenaRank: return qx_eventManager->dispatchEvent(SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT, record);
    case ChangeIdent::DoubleDrops: return qx_eventManager->dispatchEvent(DOUBLE_ACTIVITY_CHANGE_EVENT, record);
    case ChangeIdent::GuildWar: return qx_eventManager->dispatchEvent(GUILD_WAR_EVENT_NTF, record);
    case ChangeIdent::GuildWar2:
      btnDataManager.updateBtnDataHdr(RedPointOf::GuildWarIsland, changeHasBit(record, 0));
      btnDataManager.updateBtnDataHdr(RedPointOf::GuildWarMine, changeHasBit(record, 1));
      return qx_eventManager->dispatchEvent(GUILD_SPARDA_EVENT_NTF, record);
  }
  trace("change record of an unknown kind: %d", record.ident());
}

void RoleData::setMailsRead() {
  if (std::exchange(mail_new, 0)) qx_eventManager->dispatchEvent(INFO_CHANGE_NEWEMAIL);
}

void RoleData::onHeroChange(const proto::ChangeNotification& record) {
  ClientHero* hero = getHeroByEntry(record.refer());
  // The unit is copied because updateData overwrites it in place, and the growth shown to the
  // player is the difference between the two. If the hero isn't known, the event still goes out,
  // with nothing grown. A rune change updates the hero but sends no event.
  ClientHeroUnit before = hero ? hero->unit : ClientHeroUnit();
  if (!hero) trace("找不到这个将 %d", record.refer());
  for (auto& owned : record_->heroes())
    if (hero && owned.entry() == record.refer()) hero->updateData(owned);
  ChangeIdent ident{record.ident()};
  if (ident == ChangeIdent::HeroRune) return;
  bool base = ident == ChangeIdent::HeroBase;
  HeroChange change{record.refer(), {}, {}};
  if (!decodeChange(record, base ? std::span<const std::string_view>(BASE_UNIT) : HERO_FIELDS, change.fields)) return;
  if (hero) change.grown = hero->unit.grownSince(before);
  qx_eventManager->dispatchEvent(base ? INFO_CHANGE_BASE_HERO : INFO_CHANGE_NTF_HERO, change);
}

// The data comes in pairs of entry and new total: 101, 5, 102, 0 sets item 101 to 5 and removes
// the stack of 102. A last value without a partner is ignored.
void RoleData::onItemInfoChange(const proto::ChangeNotification& record) {
  ItemChange change;
  for (int i = 0; i + 1 < record.data_size(); i += 2) {
    change.entries.push_back(int(record.data(i)));
    change.amounts.push_back(int64_t(record.data(i + 1)));
    updateItemNum(change.entries.back(), change.amounts.back());
  }
  qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_ITEM, change);
}

// Bit 1 says that the progress is in data(0), bit 2 that the task can be handed in. Progress
// without bit 2 therefore also clears done. A task not yet in the list is added when either bit is
// set; with neither, only INFO_TASK_CHANGE is sent. The pointer leads into events, so it must not
// be used once the list has been sorted.
void RoleData::onTaskInfoChange(const proto::ChangeNotification& record) {
  TaskChange change{record.refer()};
  bool progress = changeHasBit(record, 1), done = changeHasBit(record, 2);
  ClientEvent* task = getTaskData(record.refer());
  if (!task && (progress || done)) {
    proto::TaskRecord fresh;
    fresh.set_entry(record.refer());
    task = &events.emplace_back(fresh);
    change.newTask = true;
  }
  if (progress) task->cur_progress = int(record.data(0));
  if (progress || done) task->done = done;
  change.addNew = done;
  if (progress || done) sortEventHdr();
  if (done) qx_eventManager->dispatchEvent(TASK_REFRESH_NOTIFY);
  qx_eventManager->dispatchEvent(INFO_TASK_CHANGE, change);
}

void RoleData::onTaskPrize(const proto::TaskPrizeRes& reply) {
  std::erase_if(events, [&](auto& task) { return task.entry == reply.entry(); });
  qx_eventManager->dispatchEvent(TASK_REFRESH_NOTIFY);
  qx_eventManager->dispatchEvent(INFO_TASK_CHANGE, {.entry = reply.entry()});
}

// The screen shows the rune now, but its change record comes only after this answer: so one is made of the answer.
void RoleData::onRune(const proto::RuneEnchantRes& reply) {
  // Sent through receiveChange, the made-up change updates the record and the hero just as one
  // from the server would. The values must stay in the order idx, level, rune_val.
  proto::ChangeNotification change;
  change.set_ident(int(ChangeIdent::HeroRune));
  change.set_refer(reply.hero());
  for (int value : {reply.rune().idx(), reply.rune().level(), reply.rune().rune_val()}) change.add_data(value);
  receiveChange(change);
}

// A change record may have told of the angel already.
void RoleData::getAngel(const proto::ServerAngel& record) {
  ClientAngel* angel = getAngelByEntry(record.angel_entry());
  // Ownership is read from the record, since the angel manager may also know an angel that the
  // record lacks. This keeps an angel already told of from being added, marked as new and
  // announced a second time.
  bool owned =
      std::ranges::any_of(record_->angels(), [&](auto& known) { return known.angel_entry() == record.angel_entry(); });
  if (!angel || owned) return;
  *record_->add_angels() = record;
  angel->updateData(record);
  angelManager.setAngelNew(record.angel_entry(), true);
  qx_eventManager->dispatchEvent(INFO_CHANGE_NTF_ANGEL, {record.angel_entry(), {{{"entry", record.angel_entry()}}}});
}

// The record gains the hero only if it lacks him, but the model always gets a fresh object at the
// front of the list. An older object of the same entry leaves the list, though whoever holds a Ref
// to it keeps it alive.
void RoleData::getHero(const proto::ServerHero& record) {
  if (std::none_of(record_->heroes().begin(), record_->heroes().end(),
                   [&](auto& known) { return known.entry() == record.entry(); }))
    *record_->add_heroes() = record;
  auto hero = make<ClientHero>(record);
  std::erase_if(heroes, [&](auto& known) { return known->entry == record.entry(); });
  heroes.insert(heroes.begin(), hero);
  std::erase_if(otherHeroes, [&](auto& other) { return other.info.integer("entry") == record.entry(); });
  qx_eventManager->dispatchEvent(GET_NEW_HERO_EVENT, hero);
}

void RoleData::onFestivalGift(bool daily) {
  auto* gifts = record_->mutable_gift_everyday_record();
  if (daily) gifts->set_everyday_draw(1);
  else gifts->set_greeting_draw(1);
}

void RoleData::onRecharge(const proto::RechargeNtf& message) { addRechargeRecord(message.record().entry()); }

// Only real switches are noted. With 7 shown, a message of 7 off, 8 off and 9 on leaves just 9 in
// the list and reports 7 as hidden and 9 as shown; 8 was not shown, so it is skipped.
void RoleData::onActivityButtons(const proto::ActivityButtonsNtf& message) {
  if (message.activitys().empty()) return;
  std::vector<ActivityChange> changes;
  for (auto& button : message.activitys()) {
    auto at = std::find(activity_function.begin(), activity_function.end(), button.entry());
    bool shown = at != activity_function.end();
    if (shown && button.show_status() == 0) activity_function.erase(at);
    else if (!shown && button.show_status() == 1) activity_function.push_back(button.entry());
    else continue;
    changes.push_back({button.entry(), !shown});
  }
  qx_eventManager->dispatchEvent(SUVO_ACTIVITY_BTN_SHOW_CHANGE_EVENT, changes);
}

// --- heroes and stages

ClientHero* RoleData::getHeroByEntry(int entry) const {
  for (auto& hero : heroes)
    if (hero->entry == entry) return hero.get();
  return nullptr;
}

ClientHero* RoleData::getHeroByName(const std::string& name) const {
  for (auto& hero : heroes)
    if (Row npc = hero->getNpcVo(); npc && npc.text("name") == name) return hero.get();
  return nullptr;
}

std::string RoleData::getHeroName(int entry) {
  Row row = g_dataManager->getRow("hero_info", entry, "entry");
  return row ? row.text("name") : std::string();
}

int RoleData::getHeroType(int entry) {
  Row row = g_dataManager->getRow("npc_info", entry, "entry");
  return row ? int(row.integer("vocation_id")) : 0;
}

ClientHero* RoleData::getHeroByRefer(int64_t id) const {
  auto at = std::find_if(heroes.begin(), heroes.end(), [&](auto& hero) { return hero->id == id; });
  return at == heroes.end() ? nullptr : at->get();
}

int RoleData::getHeroHighestLv() const {
  int highest = 0;
  for (auto& hero : heroes) highest = std::max(highest, hero->level);
  return highest;
}

// Sorts a copy, so heroes keeps its own order while both lists share the same hero objects. The
// negated values put the highest first, and the entry settles ties: level 40 with quality 3 comes
// before level 39 with quality 5.
std::vector<Ref<ClientHero>> RoleData::sortHeroes() const {
  auto sorted = heroes;
  std::sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) {
    return std::tuple(-a->level, -a->quality, -a->star, -a->ability, -a->xp, a->entry) <
           std::tuple(-b->level, -b->quality, -b->star, -b->ability, -b->xp, b->entry);
  });
  return sorted;
}

// Suppose stars 1, 2 and 3 cost 10, 20 and 50, and the hero starts with 2 stars. Summoning him
// takes 10 + 20 = 30 stones; once he is owned with 2 stars, the next one takes 50. At the top star
// no row matches, and the sum stays 0.
int64_t RoleData::getHeroNeedSoulNumHdr(int soulItem) const {
  Row info = g_dataManager->getRow("hero_info", soulItem, "item");
  if (!info) return 0;
  ClientHero* hero = getHeroByEntry(int(info.integer("entry")));
  int64_t stones = 0;
  for (auto& row : g_dataManager->getTableData("hero_growth", info.text("entry"), "hero")) {
    int64_t star = row.integer("star");
    if (hero ? star == hero->star + 1 : star <= info.integer("star")) stones += row.integer("star_up_cost");
  }
  return stones;
}

int64_t RoleData::getNeededSouls(int soulItem) const {
  switch (g_dataManager->getItemData(soulItem).integer("class")) {
    case ItemClass::SoulStone: return getHeroNeedSoulNumHdr(soulItem);
    case ItemClass::AngelStone: return angelManager.upstarDiamondNum(soulItem);
    default: return 0;
  }
}

// The pointer leads into the vector, so it must not be kept across anything that adds stages or
// refills the list.
ClientLevel* RoleData::getLevelInfoByEntry(int entry) {
  for (auto& level : levels)
    if (level.level == entry) return &level;
  return nullptr;
}

// A stage without a record gets one here, with its star and other counts at 0.
void RoleData::setLevelCleanTime(int entry, int count) {
  ClientLevel* level = getLevelInfoByEntry(entry);
  if (!level) {
    level = &levels.emplace_back();
    level->level = entry;
  }
  level->clean_elite_count = count;
}

// --- the bag

const ClientStock* RoleData::getItemDataById(int entry) const {
  for (auto& stock : inventory)
    if (stock.entry == entry) return &stock;
  return nullptr;
}

int64_t RoleData::getItemNum(int entry) const {
  const ClientStock* stock = getItemDataById(entry);
  return stock ? stock->amount : 0;
}

// The amount is the new total, not a difference: a stack of 5 given 3 then holds 3. Zero or less
// removes the stack, or does nothing if there is none. A new stack takes the list's size as its id
// and index and goes to the end, so the login's sorting isn't kept up. Adding or erasing makes
// pointers from getItemDataById invalid.
void RoleData::updateItemNum(int entry, int64_t amount) {
  auto at = std::find_if(inventory.begin(), inventory.end(), [&](auto& stock) { return stock.entry == entry; });
  if (at != inventory.end()) {
    at->amount = amount;
    if (amount <= 0) inventory.erase(at);
    return;
  }
  if (amount <= 0) return;
  proto::ServerStock stock;
  stock.set_id(int64_t(inventory.size()));
  stock.set_index(int(inventory.size()));
  stock.set_entry(entry);
  stock.set_amount(int(amount));
  inventory.emplace_back(stock);
}

}  // namespace zaro
