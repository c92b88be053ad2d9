// Where the player types the account's name.
#pragma once
#include <functional>
#include <string>

#include "engine/text_field.h"
#include "widgets/dialog.h"

namespace zaro {

class AccountPanel : public MMDialog {
 public:
  using Done = std::function<void(const std::string& account)>;
  static void open(Done done);
  void ctor(Done done);

 private:
  void confirm();

  Done done_;
  Ref<TextField> field_;
};

}  // namespace zaro
