// A record whose values can be watched: one number under each key of an enum. While nobody watches, a change costs one
// test more than a plain assignment.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

#include "base/ref.h"

namespace zaro {

// KeyEnum is an enum class from 0 on whose last entry is Count.
template <class KeyEnum>
class PropertyVO : public RefCounted {
 public:
  using Key = KeyEnum;
  struct Change {
    Key key;
    double old;  // before the key's latest change
  };
  using Changes = std::span<const Change>;
  using Handler = std::function<void(Changes)>;

  double getValue(Key key) const { return values_[size_t(key)]; }
  int64_t getIntValue(Key key) const {
    double value = getValue(key);
    return value > -9e18 && value < 9e18 ? int64_t(value) : 0;
  }
  void setValue(Key key, double value) {
    double old = std::exchange(values_[size_t(key)], value);
    if (!watchers_.empty() && old != value) record(key, old);
  }
  void addValue(Key key, double delta) { setValue(key, getValue(key) + delta); }
  // Whether the whole number has one of a mask's bits, or the bit at a place.
  bool hasFlag(Key key, int64_t mask) const { return (getIntValue(key) & mask) != 0; }
  bool hasFlag2(Key key, int bit) const { return hasFlag(key, int64_t(1) << bit); }

  // Whole records. Watchers are told of all keys at once, and of clear not at all.
  void add(const PropertyVO& other) { combine(other, std::plus()); }
  void reduce(const PropertyVO& other) { combine(other, std::minus()); }
  void cloneBy(const PropertyVO& other) {
    combine(other, [](double, double theirs) { return theirs; });
  }
  Ref<PropertyVO> clone() const {
    Ref<PropertyVO> copy(new PropertyVO);
    copy->values_ = values_;
    return copy;
  }
  void clear() { values_.fill(0); }

  // Stores and tells the watchers even when the number stays the same: what it stands for has changed.
  void announce(Key key, double value) {
    double old = std::exchange(values_[size_t(key)], value);
    if (!watchers_.empty()) record(key, old);
  }

  // Between lock and the outermost unlock changes are gathered and then told once.
  void lock() { ++lockFlag_; }
  void unlock() {
    if (lockFlag_ > 0 && --lockFlag_ == 0) notify();
  }

  // Watchers are told in the order they came. One may leave, or change the record, while it is told. To watch takes no
  // more than a const record.
  void addPropertyChangeHandle(const void* target, Handler handler) const {
    watchers_.push_back(std::make_shared<Watcher>(Watcher{target, std::move(handler)}));
  }
  void removePropertyChangeHandle(const void* target) const {
    auto found = std::find_if(watchers_.begin(), watchers_.end(), [&](auto& it) { return it->target == target; });
    if (found == watchers_.end()) return;
    (*found)->target = nullptr;
    watchers_.erase(found);
    if (watchers_.empty()) changes_.clear();
  }

 private:
  struct Watcher {
    const void* target;
    Handler handler;
  };

  template <class Combine>
  void combine(const PropertyVO& other, Combine combine) {
    lock();
    for (size_t i = 0; i < values_.size(); ++i) setValue(Key(i), combine(values_[i], other.values_[i]));
    unlock();
  }
  void record(Key key, double old) {
    auto found = std::find_if(changes_.begin(), changes_.end(), [&](const Change& it) { return it.key == key; });
    if (found == changes_.end()) changes_.push_back({key, old});
    else found->old = old;
    notify();
  }
  void notify() {
    if (lockFlag_ > 0 || changes_.empty()) return;
    std::vector<Change> changes;
    changes.swap(changes_);
    Ref<PropertyVO> alive(this);
    auto watchers = watchers_;
    for (auto& watcher : watchers)
      if (watcher->target) watcher->handler(changes);
  }

  std::array<double, size_t(Key::Count)> values_{};
  int lockFlag_ = 0;
  mutable std::vector<std::shared_ptr<Watcher>> watchers_;
  mutable std::vector<Change> changes_;  // not told yet
};

// What a display object holds to follow one record: a handler for one key or several, run once for each batch of
// changes that touches them and once, with `initial`, when a record is bound. Ends with its holder.
template <class Record>
class PropertyBinding {
 public:
  using Key = typename Record::Key;
  using Handler = std::function<void(bool initial)>;

  PropertyBinding() = default;
  ~PropertyBinding() { dispose(); }
  PropertyBinding(const PropertyBinding&) = delete;
  PropertyBinding& operator=(const PropertyBinding&) = delete;

  void registPropertyChangeHandle(std::initializer_list<Key> keys, Handler handler) {
    handlers_.push_back({keys, std::move(handler)});
  }
  void initByData(Ref<Record> record, bool noRefresh = false) {
    dispose();
    data_ = std::move(record);
    if (!data_) return;
    data_->addPropertyChangeHandle(this, [this](auto changes) { onPropertyChange(changes); });
    if (!noRefresh) updateDisplay();
  }
  void updateDisplay() {
    for (size_t i = 0; i < handlers_.size(); ++i) handlers_[i].second(true);
  }
  void dispose() {
    if (data_) data_->removePropertyChangeHandle(this);
    data_ = nullptr;
  }
  Record* data() const { return data_.get(); }

 private:
  void onPropertyChange(typename Record::Changes changes) {
    Ref<Record> bound = data_;
    for (size_t i = 0; i < handlers_.size() && data_ == bound; ++i) {
      auto touches = [&](Key key) {
        return std::any_of(changes.begin(), changes.end(), [&](auto& change) { return change.key == key; });
      };
      if (std::any_of(handlers_[i].first.begin(), handlers_[i].first.end(), touches)) handlers_[i].second(false);
    }
  }

  Ref<Record> data_;
  std::vector<std::pair<std::vector<Key>, Handler>> handlers_;
};

}  // namespace zaro
