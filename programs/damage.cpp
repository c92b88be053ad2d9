/*
 * Damages a stream of encoded frames at random. Each frame is decoded, perhaps changed, and
 * encoded again. A change hits either the raw frame or one field of the message inside, at any
 * depth. All choices come from the caller's generator, so the same seed and frames lead to the
 * same choices.
 */
#include "programs/damage.h"

#include "base/wire.h"
#include "proto/messages.h"

namespace zaro {
namespace {

using google::protobuf::FieldDescriptor;

struct Damage {
  std::minstd_rand& random;
  // From 0 to below - 1. below must be above 0, so callers check for empty lists and types first.
  int draw(int below) { return int(random() % uint32_t(below)); }

  int number(int64_t before) {
    constexpr int kOdd[] = {0, -1, 1, 2, 999, -1000, 1000000};
    // Half of the time an odd value, otherwise the last six digits negated: 1234567 becomes
    // -234567. The remainder is taken first, so that it fits an int.
    return draw(2) ? kOdd[draw(int(std::size(kOdd)))] : -int(before % 1000000);
  }

  std::string text(const std::string& before) {
    switch (draw(5)) {
      case 0: return "";
      case 1: return std::string(5000, 'W');
      case 2: return "<font color='#ff0000' size='999'>%s%n{0}$" + before;
      case 3: return "\n\t\x01\u202e\U0001F468\u200d" + before + "\ufeff";
      default: return "a|b,c;d:e#f_||,,;;" + before;
    }
  }

  void row(Message& message, const FieldDescriptor* field) {
    auto* all = message.GetReflection();
    int count = all->FieldSize(message, field);
    // A filled list is emptied, shortened by one or grown, each about a third of the time. Lists
    // of plain values don't grow and stay as they are.
    if (!count || draw(3) == 0) return all->ClearField(&message, field);
    if (draw(2)) return all->RemoveLast(&message, field);
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) return;
    auto& some = all->GetRepeatedMessage(message, field, draw(count));
    // A copy, so that the source doesn't depend on the list that grows below.
    std::unique_ptr<Message> one(some.New());
    one->CopyFrom(some);
    // Adds 1 to 100 copies.
    for (int i = draw(100); i >= 0; --i) all->AddMessage(&message, field)->CopyFrom(*one);
  }

  // One field, here or further in.
  void change(Message& message) {
    auto* type = message.GetDescriptor();
    auto* all = message.GetReflection();
    if (!type->field_count()) return;
    const FieldDescriptor* field = type->field(draw(type->field_count()));
    bool isMessage = field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE;
    // Must come before the test for repeated fields, since protobuf counts maps among them.
    if (field->is_map()) return;
    if (field->is_repeated()) {
      int count = all->FieldSize(message, field);
      // Three times in four the change goes into one element, otherwise it hits the list itself.
      if (isMessage && count && draw(4)) return change(*all->MutableRepeatedMessage(&message, field, draw(count)));
      return row(message, field);
    }
    // A message that isn't set is not entered; it falls through to the default below.
    if (isMessage && all->HasField(message, field) && draw(4)) return change(*all->MutableMessage(&message, field));
    switch (field->cpp_type()) {
      case FieldDescriptor::CPPTYPE_INT32: return all->SetInt32(&message, field, number(all->GetInt32(message, field)));
      case FieldDescriptor::CPPTYPE_INT64: return all->SetInt64(&message, field, number(all->GetInt64(message, field)));
      case FieldDescriptor::CPPTYPE_DOUBLE: return all->SetDouble(&message, field, number(1));
      case FieldDescriptor::CPPTYPE_BOOL: return all->SetBool(&message, field, !all->GetBool(message, field));
      case FieldDescriptor::CPPTYPE_STRING:
        return all->SetString(&message, field, text(all->GetString(message, field)));
      default: return all->ClearField(&message, field);
    }
  }

  void change(WireFrame& frame) {
    switch (draw(12)) {
      case 0: return frame.body.clear();
      // Cuts the body anywhere from nothing to its full length.
      case 1: return frame.body.resize(size_t(draw(int(frame.body.size()) + 1)));
      case 2: frame.status = draw(500); return;
      default: break;
    }
    auto message = newMessage(joinMessageId(frame.service, frame.command));
    // A frame of unknown type, or whose body doesn't parse, stays as it is.
    if (!message || !message->ParseFromString(frame.body)) return;
    change(*message);
    frame.body = message->SerializeAsString();
  }
};

}  // namespace

std::string damaged(const std::string& frames, std::minstd_rand& random) {
  Damage damage{random};
  FrameReader reader;
  reader.add(frames);
  std::string all;
  while (auto frame = reader.next()) {
    if (damage.draw(3) == 0) damage.change(*frame);
    // Untouched frames are encoded too, so number and order stay the same.
    all += encodeFrame(*frame);
  }
  return all;
}

}  // namespace zaro
