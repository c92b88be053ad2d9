/*
 * Packs the changed fields of an object into one bit per field and a dense list of values, and
 * unpacks them again. Both directions walk the field list in the same order, so a value's place
 * follows from the number of set bits before its own. Writer and reader therefore have to agree on
 * the order of the list.
 */
#include "proto/change.h"

#include "base/log.h"
#include "proto/change.pb.h"

namespace zaro {

bool FieldChanges::has(std::string_view field) const {
  for (auto& [name, value] : values)
    if (name == field) return true;
  return false;
}

double FieldChanges::get(std::string_view field, double otherwise) const {
  for (auto& [name, value] : values)
    if (name == field) return value;
  return otherwise;
}

bool changeHasBit(const proto::ChangeNotification& record, int bit) {
  size_t byte = size_t(bit) / 8;
  // Bit 10 is bit 2 of byte 1. Bits beyond the stored bytes count as unset, so a record made from
  // a shorter list can still be read.
  return byte < record.flags().size() && (record.flags()[byte] >> (bit % 8) & 1);
}

bool decodeChange(const proto::ChangeNotification& record, std::span<const std::string_view> fields,
                  FieldChanges& changes) {
  // Filled apart and moved out at the end, so a record that is too short leaves `changes` as it
  // was.
  FieldChanges read;
  int next = 0;
  for (size_t i = 0; i < fields.size(); ++i) {
    if (!changeHasBit(record, int(i))) continue;
    // With bits 0 and 3 set, field 0 takes data 0 and field 3 takes data 1.
    if (next == record.data_size()) {
      logError("a change record of kind %d holds too few values", record.ident());
      return false;
    }
    read.values.emplace_back(fields[i], record.data(next++));
  }
  changes = std::move(read);
  return true;
}

proto::ChangeNotification encodeChange(ChangeIdent ident, int refer, std::span<const std::string_view> fields,
                                       const FieldChanges& changes) {
  proto::ChangeNotification record;
  record.set_ident(int(ident));
  record.set_refer(refer);
  // Rounded up to whole bytes: the 13 angel fields need 2.
  std::string flags((fields.size() + 7) / 8, '\0');
  for (size_t i = 0; i < fields.size(); ++i) {
    if (!changes.has(fields[i])) continue;
    flags[i / 8] = char(flags[i / 8] | 1 << (i % 8));
    record.add_data(changes.get(fields[i]));
  }
  record.set_flags(flags);
  return record;
}

}  // namespace zaro
