#include "server/changes.h"

#include "proto/change.h"
#include "proto/player.pb.h"
#include "proto/shell.pb.h"
#include "server/fields.h"

namespace zaro::server {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// Where a field of a change record stands: in the message itself, in a list that is named after its elements, or
// among the attributes.
struct Place {
  const FieldDescriptor* field = nullptr;
  int index = -1;
  bool inUnit = false;
};

Place placeOf(const google::protobuf::Descriptor* type, std::string_view name) {
  if (auto* field = type->FindFieldByName(std::string(name));
      field && !field->is_repeated() && field->type() != FieldDescriptor::TYPE_MESSAGE)
    return {field};
  if (!name.empty() && std::isdigit(name.back()))
    if (auto* list = type->FindFieldByName(std::string(name.substr(0, name.size() - 1)) + "s");
        list && list->is_repeated())
      return {list, name.back() - '0'};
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
    default: return 0;
  }
}

}  // namespace

double numberIn(const Message& message, std::string_view name) {
  Place place = placeOf(message.GetDescriptor(), name);
  auto* reflection = message.GetReflection();
  if (!place.field) return 0;
  if (place.inUnit)
    return read(reflection->GetMessage(message, message.GetDescriptor()->FindFieldByName("unit")), place.field);
  if (place.index < 0) return read(message, place.field);
  return place.index < reflection->FieldSize(message, place.field)
             ? reflection->GetRepeatedInt32(message, place.field, place.index)
             : 0;
}

void setNumberIn(Message& message, std::string_view name, double value) {
  auto* field = message.GetDescriptor()->FindFieldByName(std::string(name));
  if (!field) return;
  auto* reflection = message.GetReflection();
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_DOUBLE) reflection->SetDouble(&message, field, value);
  else if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32)
    reflection->SetInt32(&message, field, int32_t(std::min(value, 2e9)));
  else reflection->SetInt64(&message, field, int64_t(value));
}

namespace {

class Changes {
 public:
  std::vector<std::unique_ptr<Message>> messages;

  void fields(ChangeIdent ident, int refer, std::span<const std::string_view> list, const Message& before,
              const Message& after) {
    FieldChanges changes;
    for (auto name : list)
      if (double value = numberIn(after, name); value != numberIn(before, name))
        changes.values.emplace_back(name, value);
    if (!changes.values.empty()) add(encodeChange(ident, refer, list, changes));
  }

  void heroes(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    for (auto& hero : now.heroes()) {
      auto* before = find(known.heroes(), hero, &proto::ServerHero::entry);
      if (!before) {
        auto message = std::make_unique<proto::NewHeroNtf>();
        *message->mutable_hero() = hero;
        messages.push_back(std::move(message));
        continue;
      }
      fields(ChangeIdent::Hero, hero.entry(), HERO_FIELDS, *before, hero);
      fields(ChangeIdent::HeroBase, hero.entry(), BASE_UNIT, before->base_unit(), hero.base_unit());
      for (auto& rune : hero.runes()) {
        auto* old = find(before->runes(), rune, &proto::HeroRune::idx);
        if (old && old->level() == rune.level() && old->rune_val() == rune.rune_val()) continue;
        add(plain(ChangeIdent::HeroRune, hero.entry(),
                  {double(rune.idx()), double(rune.level()), double(rune.rune_val())}));
      }
    }
  }

  void angels(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    for (auto& angel : now.angels())  // a new one comes with the reply to its summoning
      if (auto* before = find(known.angels(), angel, &proto::ServerAngel::angel_entry))
        fields(ChangeIdent::Angel, angel.angel_entry(), ANGEL_FIELDS, *before, angel);
  }

  void bag(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    std::vector<double> pairs;
    for (auto& stock : now.inventory()) {
      auto* before = find(known.inventory(), stock, &proto::ServerStock::entry);
      if (!before || before->amount() != stock.amount())
        pairs.insert(pairs.end(), {double(stock.entry()), double(stock.amount())});
    }
    for (auto& stock : known.inventory())
      if (!find(now.inventory(), stock, &proto::ServerStock::entry))
        pairs.insert(pairs.end(), {double(stock.entry()), 0.});
    if (!pairs.empty()) add(plain(ChangeIdent::Item, 0, pairs));
  }

  void tasks(const proto::PlayerRes& known, const proto::PlayerRes& now) {
    for (auto& task : now.events()) {
      auto* before = find(known.events(), task, &proto::TaskRecord::entry);
      bool progress = !before || before->cur_progress() != task.cur_progress();
      bool done = task.done() && (!before || !before->done());
      if (progress || done)
        add(plain(ChangeIdent::Task, task.entry(), {double(task.cur_progress())}, (progress ? 2 : 0) | (done ? 4 : 0)));
    }
  }

  void levelUp(const proto::ServerPlayer& known, const proto::ServerPlayer& now) {
    if (now.level() <= known.level()) return;
    auto message = std::make_unique<proto::LevelUpNtf>();
    message->set_oldlevel(known.level()), message->set_newlevel(now.level());
    message->set_oldenergy(known.energy()), message->set_newenergy(now.energy());
    message->set_oldmaxenergy(known.max_energy()), message->set_newmaxenergy(now.max_energy());
    messages.push_back(std::move(message));
  }

  void nobilityUp(const proto::ServerPlayer& known, const proto::ServerPlayer& now) {
    if (now.nobility_level() <= known.nobility_level()) return;
    auto message = std::make_unique<proto::NobilityUpNtf>();
    message->set_oldlevel(known.nobility_level()), message->set_newlevel(now.nobility_level());
    messages.push_back(std::move(message));
  }

  void add(proto::ChangeNotification record) { *records_.add_notifications() = std::move(record); }
  static proto::ChangeNotification plain(ChangeIdent ident, int refer, const std::vector<double>& data, int flags = 0) {
    proto::ChangeNotification record;
    record.set_ident(int(ident));
    record.set_refer(refer);
    record.set_flags(std::string(1, char(flags)));
    record.mutable_data()->Add(data.begin(), data.end());
    return record;
  }
  void finish() {
    if (records_.notifications_size())
      messages.insert(messages.begin(), std::make_unique<proto::ChangeNotifications>(records_));
  }

 private:
  template <class List, class Record, class Key>
  static const Record* find(const List& list, const Record& like, Key key) {
    for (auto& one : list)
      if ((one.*key)() == (like.*key)()) return &one;
    return nullptr;
  }
  proto::ChangeNotifications records_;
};

}  // namespace

std::vector<std::unique_ptr<Message>> changesBetween(const proto::PlayerRes& known, const proto::PlayerRes& now) {
  Changes changes;
  changes.fields(ChangeIdent::Player, 0, PLAYER_FIELD_DIC, known.player(), now.player());
  changes.heroes(known, now);
  changes.angels(known, now);
  changes.bag(known, now);
  changes.tasks(known, now);
  if (now.mail_new() && !known.mail_new()) changes.add(Changes::plain(ChangeIdent::Mail, 0, {}, 1));
  changes.levelUp(known.player(), now.player());
  changes.nobilityUp(known.player(), now.player());
  changes.finish();
  return std::move(changes.messages);
}

proto::ChangeNotification redPoint(RedPointOf what, bool lit) {
  proto::ChangeNotification record;
  record.set_ident(int(ChangeIdent::RedPoints));
  int bit = int(what) - 1;
  std::string flags(size_t(bit / 8 + 1), char(0));
  flags.back() = char(1 << bit % 8);
  record.set_flags(flags);
  record.add_data(lit);
  return record;
}

}  // namespace zaro::server
