/*
 * Lets weak watchers outlive their object: the record they share is freed by whichever goes last,
 * the object or its last watcher.
 */
#include "base/ref.h"

namespace zaro {

RefCounted::~RefCounted() {
  if (!watch_) return;
  watch_->object = nullptr;
  if (watch_->watchers == 0) delete watch_;
}

RefCounted::Watch* RefCounted::watch() const {
  if (!watch_) watch_ = new Watch{this, 0};
  ++watch_->watchers;
  return watch_;
}

void RefCounted::unwatch(Watch* watch) {
  if (watch && --watch->watchers == 0 && !watch->object) delete watch;
}

}  // namespace zaro
