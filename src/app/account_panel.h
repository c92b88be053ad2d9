// Where the player types the account's name.
#pragma once
#include <functional>
#include <string>

#include "engine/text_field.h"
#include "qx/mm_node.h"

namespace zaro {

class AccountPanel : public MMNode {
 public:
  static void show(std::function<void(const std::string& account)> done);
  void ctor(std::function<void(const std::string& account)> done);

 private:
  void confirm();

  std::function<void(const std::string&)> done_;
  Ref<TextField> field_;
};

}  // namespace zaro
