// Reference-counted objects of the game thread: Ref holds, Weak watches, make<T>() builds.
#pragma once
#include <cstdint>
#include <type_traits>
#include <utility>

namespace zaro {

class RefCounted {
 public:
  RefCounted(const RefCounted&) = delete;
  RefCounted& operator=(const RefCounted&) = delete;

  void retain() const { ++refs_; }
  void release() const {
    if (--refs_ == 0) delete this;
  }
  uint32_t refCount() const { return refs_; }

 protected:
  RefCounted() = default;
  virtual ~RefCounted();

 private:
  template <class T>
  friend class Weak;
  struct Watch {
    const RefCounted* object;
    uint32_t watchers;
  };
  Watch* watch() const;
  static void unwatch(Watch* watch);

  mutable uint32_t refs_ = 0;
  mutable Watch* watch_ = nullptr;
};

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : object_(object) {
    if (object_) object_->retain();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}
  ~Ref() {
    if (object_) object_->release();
  }
  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  T* get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  friend bool operator==(const Ref& a, const Ref& b) { return a.object_ == b.object_; }
  friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }

 private:
  T* object_ = nullptr;
};

// Knows whether its object still lives, without keeping it alive. For callbacks that may come late.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(const T* object) : watch_(object ? object->watch() : nullptr) {}
  Weak(const Ref<T>& object) : Weak(object.get()) {}
  Weak(const Weak& other) : watch_(other.watch_) {
    if (watch_) ++watch_->watchers;
  }
  Weak(Weak&& other) noexcept : watch_(std::exchange(other.watch_, nullptr)) {}
  ~Weak() { RefCounted::unwatch(watch_); }
  Weak& operator=(Weak other) noexcept {
    std::swap(watch_, other.watch_);
    return *this;
  }

  T* get() const { return watch_ ? const_cast<T*>(static_cast<const T*>(watch_->object)) : nullptr; }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  RefCounted::Watch* watch_ = nullptr;
};

// Builds a T and then runs its ctor(args...): base constructors may call operations that subclasses redefine,
// and a subclass may set fields before it calls its base's ctor.
template <class T, class... Args>
Ref<T> make(Args&&... args) {
  Ref<T> object(new T);
  object->ctor(std::forward<Args>(args)...);
  return object;
}

}  // namespace zaro
