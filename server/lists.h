// What lists in messages lack.
#pragma once
#include <algorithm>

namespace zaro::server {

// Finds or removes values by equality; removing takes out all duplicates and keeps the order of
// the others.
template <class List, class Value>
bool contains(const List& list, const Value& value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}

template <class List, class Value>
void removeValue(List& list, const Value& value) {
  list.erase(std::remove(list.begin(), list.end(), value), list.end());
}

}  // namespace zaro::server
