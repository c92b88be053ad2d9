/*
 * Compares two states of a player's record and tells the difference as the messages that bring a
 * client from one to the other, or as a list of gains to show. The other end applies such change
 * records to its own copy. Fields are reached by name through protobuf reflection, so one field
 * list serves both ends and different message types. Writer and reader are pairs: a change to the
 * layout of a record in `Changes` needs the same change in the matching apply function.
 */
#include "proto/player_record.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "proto/asset_type.h"
#include "proto/change.h"
#include "proto/change.pb.h"
#include "proto/heroes.pb.h"
#include "proto/player.pb.h"
#include "proto/record.pb.h"
#include "proto/shell.pb.h"
#include "tables/new_levels.h"
#include "tables/sql_manager.h"

namespace zaro {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// Where a field of a change record stands: in the message itself, in a list that is named after its elements, or
// among the attributes.
struct Place {
  const FieldDescriptor* field = nullptr;
  // From 0 when `field` is a list, otherwise -1.
  int index = -1;
  bool inUnit = false;
};

// Tries a plain field first, then the list, then the attributes, so a field of the message itself
// wins over an attribute of the same name. "item3" without a field of that name looks for a
// repeated "items" and gives index 3; only one digit is read. A repeated or message field is no
// match for its own name. Without any match `field` stays null.
Place placeOf(const google::protobuf::Descriptor* type, std::string_view name) {
  if (auto* field = type->FindFieldByName(std::string(name));
      field && !field->is_repeated() && field->type() != FieldDescriptor::TYPE_MESSAGE)
    return {field};
  if (!name.empty() && std::isdigit(name.back())) {
    if (auto* list = type->FindFieldByName(std::string(name.substr(0, name.size() - 1)) + "s");
        list && list->is_repeated())
      return {list, name.back() - '0'};
  }
  // The field found here belongs to the type of `unit`, so it may only be used on that inner
  // message. `inUnit` tells the callers so.
  if (auto* unit = type->FindFieldByName("unit"))
    if (auto* field = unit->message_type()->FindFieldByName(std::string(name))) return {field, -1, true};
  return {};
}

double read(const Message& message, const FieldDescriptor* field) {
  auto* reflection = message.GetReflection();
  switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return reflection->GetInt32(message, field);
    case FieldDescriptor::CPPTYPE_INT64: return double(reflection->GetInt64(message, field));
    case FieldDescriptor::CPPTYPE_DOUBLE: return reflection->GetDouble(message, field);
    // Fields of other types read as 0 on both sides of a comparison, so they never count as
    // changed. write() leaves them alone as well.
    default: return 0;
  }
}

// Limits the number to what an int32 holds: 3e9 becomes 2000000000 instead of wrapping round to a
// negative one.
int32_t toInt32(double value) { return int32_t(std::clamp<int64_t>(toWhole(value), -2e9, 2e9)); }

void write(Message& message, const FieldDescriptor* field, double value) {
  auto* reflection = message.GetReflection();
  switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return reflection->SetInt32(&message, field, toInt32(value));
    case FieldDescriptor::CPPTYPE_INT64: return reflection->SetInt64(&message, field, toWhole(value));
    case FieldDescriptor::CPPTYPE_DOUBLE: return reflection->SetDouble(&message, field, value);
    default: return;
  }
}

const FieldDescriptor* unitOf(const Message& message) { return message.GetDescriptor()->FindFieldByName("unit"); }

}  // namespace

// Gives 0 for a name without a place and for a list that is too short. A missing element thus
// equals the zeros that setNumberIn fills up with, and no change is told between the two.
double numberIn(const Message& message, std::string_view name) {
  Place place = placeOf(message.GetDescriptor(), name);
  auto* reflection = message.GetReflection();
  if (!place.field) return 0;
  if (place.inUnit) return read(reflection->GetMessage(message, unitOf(message)), place.field);
  if (place.index < 0) return read(message, place.field);
  return place.index < reflection->FieldSize(message, place.field)
             ? reflection->GetRepeatedInt32(message, place.field, place.index)
             : 0;
}

void setNumberIn(Message& message, std::string_view name, double value) {
  Place place = placeOf(message.GetDescriptor(), name);
  auto* reflection = message.GetReflection();
  if (!place.field) return;
  // MutableMessage makes the attributes when the message has none yet.
  if (place.inUnit) return write(*reflection->MutableMessage(&message, unitOf(message)), place.field, value);
  // Below this line the place is in a list, which is first filled up with zeros. Setting "item3"
  // in a list of one element adds three, and then writes index 3.
  if (place.index < 0) return write(message, place.field, value);
  while (reflection->FieldSize(message, place.field) <= place.index) reflection->AddInt32(&message, place.field, 0);
  reflection->SetRepeatedInt32(&message, place.field, place.index, toInt32(value));
}

namespace {

struct Currency {
  int kind;
  const char* field;
};
// The names are looked up among the player's fields by numberIn, which gives 0 for an unknown one.
// A name that doesn't match would therefore never show a gain.
constexpr Currency kCurrencies[] = {{COST_COIN_TYPE, "gold"},
                                    {COST_SPRITE_TYPE, "energy"},
                                    {COST_CASH_TYPE, "diamond"},
                                    {COST_ARENA_COIN_TYPE, "arena_point"},
                                    {COST_ANGEL_TRY_COIN_TYPE, "angel_money"},
                                    {COST_KUA_ARENA_TYPE, "battlefield_point"},
                                    {COST_TOP_ARENA_TYPE, "toparena_money"},
                                    {COST_SOCIATYSHOP_TYPE, "guild_money"},
                                    {GUILD_XZ_TYPE, "nobility_exp"},
                                    {COST_ATRIFACT_TYPE, "artifact_smelt"}};

}  // namespace

// Null for kinds that aren't a number of the player in the table above, such as ITEM_TYPE. Callers
// have to check.
const char* currencyField(int kind) {
  for (auto& currency : kCurrencies)
    if (currency.kind == kind) return currency.field;
  return nullptr;
}

namespace {

// Bit numbers, not masks: progress alone makes the flags 2, done alone 4, both 6.
constexpr int kTaskProgress = 1, kTaskDone = 2;  // bits of a task's record

// `key` is a getter of the element, such as &proto::ServerHero::entry. Gives a pointer into the
// list, not a copy, or null when no element matches.
template <class List, class Key, class Value>
auto* find(List&& list, Key key, const Value& value) {
  auto at = std::find_if(list.begin(), list.end(), [&](auto& one) { return (one.*key)() == value; });
  return at == list.end() ? nullptr : &*at;
}

// What the levels above `from` have given, up to `to`: each some, and what came with the features that they opened.
int64_t energyOfLevels(const SqlManager& tables, int from, int to) {
  // From level 10 to 12 this is twice kEnergyOfLevel. The gifts are then followed through three
  // tables: a feature that opens in between names a drop_id, its groups name their drops, and only
  // drops of energy are added.
  int64_t energy = kEnergyOfLevel * (int64_t(to) - from);
  RowList features, groups, gifts;
  tables.getTable("functions", features);
  for (auto& feature : features)
    if (opensBetween(feature, from, to)) tables.getRecords("drop_group", "drop_id", feature.text("gift"), groups);
  for (auto& group : groups) tables.getRecords("drop_base", "drop_group_id", group.text("drop_group_id"), gifts);
  for (auto& gift : gifts)
    if (gift.integer("drop_type") == COST_SPRITE_TYPE) energy += gift.integer("amount");
  return energy;
}

// Collects what differs in two places: change records, which travel together in one message, and
// messages that go by themselves. finish() joins them and has to be called once, after all others.
class Changes {
 public:
  std::vector<std::unique_ptr<Message>> messages;

  void fields(ChangeIdent ident, int refer, std::span<const std::string_view> list, const Message& before,
              const Message& after) {
    if (before.SerializeAsString() == after.SerializeAsString()) return;  // nearly always, and names are slow
    add(ident, refer, list, differences(list, before, after));
  }

  // Goes through the heroes of `now`, so one that only `known` has leaves no record.
  void heroes(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    for (auto& hero : now.heroes()) {
      auto* before = find(known.heroes(), &proto::ServerHero::entry, hero.entry());
      if (!before) {
        // A new hero travels whole, with runes and attributes, so no field records are made for
        // him.
        auto message = std::make_unique<proto::NewHeroNtf>();
        *message->mutable_hero() = hero;
        messages.push_back(std::move(message));
        continue;
      }
      fields(ChangeIdent::Hero, hero.entry(), HERO_FIELDS, *before, hero);
      // The base set has the same field names as the hero's own attributes, which HERO_FIELDS
      // covers. Its own kind of record keeps the two apart.
      fields(ChangeIdent::HeroBase, hero.entry(), BASE_UNIT, before->base_unit(), hero.base_unit());
      for (auto& rune : hero.runes()) {
        auto* old = find(before->runes(), &proto::HeroRune::idx, rune.idx());
        if (old && old->level() == rune.level() && old->rune_val() == rune.rune_val()) continue;
        // The order index, level, value is what applyRune reads.
        add(plain(ChangeIdent::HeroRune, hero.entry(),
                  {double(rune.idx()), double(rune.level()), double(rune.rune_val())}));
      }
    }
  }

  // A new one's record names its `entry`.
  void angels(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    for (auto& angel : now.angels()) {
      auto* before = find(known.angels(), &proto::ServerAngel::angel_entry, angel.angel_entry());
      if (before) {
        fields(ChangeIdent::Angel, angel.angel_entry(), ANGEL_FIELDS, *before, angel);
        continue;
      }
      // Each field is put in, zeros too, so that the bit of `entry` is set. applyChange adds an
      // angel only when it sees that bit.
      FieldChanges all;
      for (auto name : ANGEL_FIELDS) all.values.emplace_back(name, numberIn(angel, name));
      add(ChangeIdent::Angel, angel.angel_entry(), ANGEL_FIELDS, all);
    }
  }

  void bag(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    // Pairs of entry and new total, not the difference; a total of 0 takes the item out. If the
    // client knows 3 of item 5 and 1 of item 7, and now there are 4 of item 5 and none of item 7,
    // the pairs are 5, 4, 7, 0.
    std::vector<double> pairs;
    for (auto& stock : now.inventory()) {
      auto* before = find(known.inventory(), &proto::ServerStock::entry, stock.entry());
      if (!before || before->amount() != stock.amount())
        pairs.insert(pairs.end(), {double(stock.entry()), double(stock.amount())});
    }
    for (auto& stock : known.inventory()) {
      if (!find(now.inventory(), &proto::ServerStock::entry, stock.entry()))
        pairs.insert(pairs.end(), {double(stock.entry()), 0.});
    }
    if (!pairs.empty()) add(plain(ChangeIdent::Item, 0, pairs));
  }

  void tasks(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    for (auto& task : now.events()) {
      auto* before = find(known.events(), &proto::TaskRecord::entry, task.entry());
      // The last case is a task that is no longer done although its progress is the same. It has
      // to be told as progress, since otherwise neither bit would be set and no record made.
      bool progress = !before || before->cur_progress() != task.cur_progress() || (before->done() && !task.done());
      // Progress told without "done" takes that back: who leaves his guild isn't in one any more.
      bool done = task.done() && (progress || !before->done());
      // The reader sets "done" anew from each record, so one about the progress of a finished task
      // carries that bit too. With progress 5 known and the task now done at 5, only "done" is
      // flagged and the reader keeps its progress.
      if (progress || done) {
        add(plain(ChangeIdent::Task, task.entry(), {double(task.cur_progress())},
                  (progress ? 1 << kTaskProgress : 0) | (done ? 1 << kTaskDone : 0)));
      }
    }
  }

  // A value for each kind: 1 when it is doubled on the record's day.
  void doubleDrops(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    // Start times in the order common, elite, hero, angel, with 0 for a period that doesn't start
    // before the record's deadline. Comparing times instead of yes and no also tells of a period
    // whose start has moved while the values stay 1.
    auto begun = [](const proto::PlayerRes& record) {
      std::vector<int64_t> times;
      for (auto* period : {&record.common_double_switch(), &record.elite_double_switch(), &record.hero_double_switch(),
                           &record.angel_double_switch()})
        times.push_back(period->s_time() < record.stats().deadline() ? period->s_time() : 0);
      return times;
    };
    auto times = begun(now);
    if (times == begun(known)) return;
    std::vector<double> doubled;
    for (int64_t time : times) doubled.push_back(time > 0);
    // The flags 0xf mark all four values as told, whichever of them changed.
    add(plain(ChangeIdent::DoubleDrops, 0, doubled, 0xf));
  }

  void levelUp(const proto::ServerPlayer& known, const proto::ServerPlayer& now, const SqlManager& tables) {
    // A rise over several levels makes one message, from the known level to the present one.
    if (now.level() <= known.level()) return;
    auto message = std::make_unique<proto::LevelUpNtf>();
    message->set_oldlevel(known.level());
    message->set_newlevel(now.level());
    // The energy right before the rise: what the fight for it has cost is gone already.
    message->set_oldenergy(toInt32(double(now.energy() - energyOfLevels(tables, known.level(), now.level()))));
    message->set_newenergy(now.energy());
    message->set_oldmaxenergy(known.max_energy());
    message->set_newmaxenergy(now.max_energy());
    messages.push_back(std::move(message));
  }

  void nobilityUp(const proto::ServerPlayer& known, const proto::ServerPlayer& now) {
    // Only a rise is announced here. The new number itself travels with the player's fields, as
    // does any fall.
    if (now.nobility_level() <= known.nobility_level()) return;
    auto message = std::make_unique<proto::NobilityUpNtf>();
    message->set_oldlevel(known.nobility_level());
    message->set_newlevel(now.nobility_level());
    messages.push_back(std::move(message));
  }

  void add(proto::ChangeNotification record) { *records_.add_notifications() = std::move(record); }
  // For records that don't follow a field list and whose data has a fixed order. The flags are a
  // single byte, so bits 0 to 7 are all there is.
  static proto::ChangeNotification plain(ChangeIdent ident, int refer, const std::vector<double>& data, int flags = 0) {
    proto::ChangeNotification record;
    record.set_ident(int(ident));
    record.set_refer(refer);
    record.set_flags(std::string(1, char(flags)));
    record.mutable_data()->Add(data.begin(), data.end());
    return record;
  }
  // The records go to the front, so the client's numbers are up to date before it hears of a new
  // level or title. They can precede new heroes as well, because no record refers to one. Without
  // records nothing is inserted.
  void finish() {
    if (records_.notifications_size())
      messages.insert(messages.begin(), std::make_unique<proto::ChangeNotifications>(records_));
  }

 private:
  static FieldChanges differences(std::span<const std::string_view> list, const Message& before, const Message& after) {
    FieldChanges changes;
    for (auto name : list) {
      // A value is told as it is now, also when it fell to 0, so applying the same record twice
      // does no harm.
      if (double value = numberIn(after, name); value != numberIn(before, name))
        changes.values.emplace_back(name, value);
    }
    return changes;
  }
  void add(ChangeIdent ident, int refer, std::span<const std::string_view> list, const FieldChanges& changes) {
    if (!changes.values.empty()) add(encodeChange(ident, refer, list, changes));
  }

  proto::ChangeNotifications records_;
};

}  // namespace

std::vector<std::unique_ptr<Message>> changesBetween(const proto::PlayerRes& known, const proto::PlayerRes& now,
                                                     const SqlManager& tables) {
  Changes changes;
  changes.fields(ChangeIdent::Player, 0, PLAYER_FIELD_DIC, known.player(), now.player());
  changes.heroes(known, now);
  changes.angels(known, now);
  changes.bag(known, now);
  changes.tasks(known, now);
  // No data: bit 0 of the flags is the whole message, 1 for new mail and 0 for none.
  if (now.mail_new() != known.mail_new()) changes.add(Changes::plain(ChangeIdent::Mail, 0, {}, now.mail_new() != 0));
  changes.doubleDrops(known, now);
  changes.levelUp(known.player(), now.player(), tables);
  changes.nobilityUp(known.player(), now.player());
  changes.finish();
  // A member isn't moved by a plain return, and the unique pointers in it can't be copied.
  return std::move(changes.messages);
}

// `recovered` is the energy that came with time, which isn't a gain.
std::vector<proto::Drop> gainsBetween(const proto::PlayerRes& known, const proto::PlayerRes& now, int64_t recovered) {
  std::vector<proto::Drop> gains;
  auto add = [&](int kind, int refer, int64_t amount) {
    // What was spent or lost is left out.
    if (amount <= 0) return;
    proto::Drop& gain = gains.emplace_back();
    gain.set_category(kind);
    gain.set_refer(refer);
    gain.set_amount(amount);
  };
  for (auto& hero : now.heroes())
    if (!find(known.heroes(), &proto::ServerHero::entry, hero.entry())) add(HERO_TYPE, hero.entry(), 1);
  for (auto& angel : now.angels()) {
    if (!find(known.angels(), &proto::ServerAngel::angel_entry, angel.angel_entry()))
      add(ANGEL_TYPE, angel.angel_entry(), 1);
  }
  for (auto& stock : now.inventory()) {
    auto* before = find(known.inventory(), &proto::ServerStock::entry, stock.entry());
    add(ITEM_TYPE, stock.entry(), stock.amount() - (before ? before->amount() : 0));
  }
  bool sameTitle = now.player().nobility_level() == known.player().nobility_level();
  for (auto& [kind, field] : kCurrencies) {
    // Energy has its own rule below. From 50 to 62 with 10 recovered leaves 2, which is told; from
    // 50 to 61 leaves 1, which isn't.
    if (kind != COST_SPRITE_TYPE && (kind != GUILD_XZ_TYPE || sameTitle))  // a new title uses up nobility points
      add(kind, 0, int64_t(numberIn(now.player(), field) - numberIn(known.player(), field)));
  }
  // One point more may have come by itself.
  if (int64_t energy = now.player().energy() - known.player().energy() - recovered; energy > 1)
    add(COST_SPRITE_TYPE, 0, energy);
  return gains;
}

// --- the other end

// The record that a change is about; it is made when the list doesn't have it yet.
template <class List, class Key, class SetKey>
static auto* findOrAdd(List* list, Key key, SetKey setKey, int value) {
  // A new element gets its key at once, so the next search finds it and doesn't add a second.
  if (auto* known = find(*list, key, value)) return known;
  auto* added = list->Add();
  (added->*setKey)(value);
  return added;
}

static void applyItems(proto::PlayerRes& record, const proto::ChangeNotification& change) {
  auto* bag = record.mutable_inventory();
  // Stops before a last entry that has no amount. The pairs 5, 4, 7, 0 set item 5 to 4 and remove
  // item 7.
  for (int i = 0; i + 1 < change.data_size(); i += 2) {
    int entry = int(change.data(i)), amount = toInt32(change.data(i + 1));
    if (amount > 0) {
      findOrAdd(bag, &proto::ServerStock::entry, &proto::ServerStock::set_entry, entry)->set_amount(amount);
    } else {
      bag->erase(std::remove_if(bag->begin(), bag->end(), [&](auto& stock) { return stock.entry() == entry; }),
                 bag->end());
    }
  }
}

static void applyTask(proto::PlayerRes& record, const proto::ChangeNotification& change) {
  auto* task =
      findOrAdd(record.mutable_events(), &proto::TaskRecord::entry, &proto::TaskRecord::set_entry, change.refer());
  // Without the bit the known progress stays. Only with it is data 0 read, and applyChange has
  // checked that it is there.
  if (changeHasBit(change, kTaskProgress)) task->set_cur_progress(toInt32(change.data(0)));
  // Set in either case, so a record of progress without this bit takes "done" back.
  task->set_done(changeHasBit(change, kTaskDone));
}

static void applyRune(proto::ServerHero& hero, const proto::ChangeNotification& change) {
  // Reads three values without a check of its own; applyChange makes sure of them.
  auto* rune =
      findOrAdd(hero.mutable_runes(), &proto::HeroRune::idx, &proto::HeroRune::set_idx, toInt32(change.data(0)));
  rune->set_level(toInt32(change.data(1)));
  rune->set_rune_val(toInt32(change.data(2)));
}

// False means that the record is too short, and then nothing of it is applied. A record about a
// hero that isn't in the list is no error: it is checked, dropped, and gives true.
bool applyChange(proto::PlayerRes& record, const proto::ChangeNotification& change) {
  auto apply = [&](Message* to, std::span<const std::string_view> names) {
    FieldChanges changes;
    // Decodes before anything is written, and also when `to` is null, so a short record is
    // reported whether its object is known or not.
    if (!decodeChange(change, names, changes)) return false;
    for (auto& [name, value] : changes.values)
      if (to) setNumberIn(*to, name, value);
    return true;
  };
  auto holds = [&](int values) {
    if (change.data_size() >= values) return true;
    logError("a change record of kind %d holds too few values", change.ident());
    return false;
  };
  // `refer` names a hero only in the hero kinds; the others ignore this pointer. It may be null.
  auto* hero = find(*record.mutable_heroes(), &proto::ServerHero::entry, change.refer());
  switch (ChangeIdent(change.ident())) {
    case ChangeIdent::Player: return apply(record.mutable_player(), PLAYER_FIELD_DIC);
    case ChangeIdent::Hero: return apply(hero, HERO_FIELDS);
    case ChangeIdent::HeroBase: return apply(hero ? hero->mutable_base_unit() : nullptr, BASE_UNIT);
    case ChangeIdent::HeroRune:
      if (!holds(3)) return false;
      if (hero) applyRune(*hero, change);
      return true;
    case ChangeIdent::Angel: {
      auto* angel = find(*record.mutable_angels(), &proto::ServerAngel::angel_entry, change.refer());
      // An unknown angel is added only by a record that can be read in full and names `entry`.
      // Mere changes to one are dropped, as no complete angel could be made of them.
      if (FieldChanges told; !angel && decodeChange(change, ANGEL_FIELDS, told) && told.has("entry")) {
        angel = record.add_angels();
        angel->set_angel_entry(change.refer());
      }
      return apply(angel, ANGEL_FIELDS);
    }
    case ChangeIdent::Item: applyItems(record, change); return true;
    case ChangeIdent::Task:
      // The bool counts as a number here: one value is needed when progress is told, none when
      // only "done" is.
      if (!holds(changeHasBit(change, kTaskProgress))) return false;
      applyTask(record, change);
      return true;
    case ChangeIdent::Mail: record.set_mail_new(changeHasBit(change, 0)); return true;
    default: return true;  // tells of something that isn't in the record
  }
}

}  // namespace zaro
