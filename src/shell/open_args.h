// What a screen, a scene or a fight is opened with: a small struct of its own, kept in shell/open/, so that others can
// fill it without knowing the screen.
#pragma once
#include <any>

namespace zaro {

class OpenArgs {
 public:
  OpenArgs() = default;
  template <class T>
  requires(!std::is_same_v<std::decay_t<T>, OpenArgs>) OpenArgs(T&& data) : data_(std::forward<T>(data)) {}

  // Null when the screen was opened with something else or with nothing.
  template <class T>
  const T* get() const {
    return std::any_cast<T>(&data_);
  }
  template <class T>
  T getOr(T otherwise = {}) const {
    const T* data = get<T>();
    return data ? *data : otherwise;
  }
  explicit operator bool() const { return data_.has_value(); }

 private:
  std::any data_;
};

}  // namespace zaro
