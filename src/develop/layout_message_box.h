// A question whose buttons and texts stand in a layout file.
//
//   auto box = make<CCSMessageBox>("developer_question");
//   box->registerYesBtn("yes");
//   box->setYesCallback([] { ... });
//   box->show();
#pragma once
#include <array>

#include "develop/layout_layer.h"

namespace zaro {

class CCSMessageBox : public CCSModelLayerBase {
 public:
  using Handler = std::function<void()>;
  void setOkCallback(Handler handler) { handlers_[Ok] = std::move(handler); }
  void setYesCallback(Handler handler) { handlers_[Yes] = std::move(handler); }
  void setNoCallback(Handler handler) { handlers_[No] = std::move(handler); }
  void setCloseCallback(Handler handler) { handlers_[Close] = std::move(handler); }

  // Which nodes of the layout are the buttons and texts. Each button answers and closes the box.
  void registerOkBtn(const std::string& node) { registerBtn(Ok, node); }
  void registerYesBtn(const std::string& node) { registerBtn(Yes, node); }
  void registerNoBtn(const std::string& node) { registerBtn(No, node); }
  void registerCloseBtn(const std::string& node) { registerBtn(Close, node); }
  void registerTitleLabel(const std::string& node) { title_ = node; }
  void registerContentLabel(const std::string& node) { content_ = node; }
  void setTitle(const std::string& text) { setText(title_, text); }
  void setContent(const std::string& text) { setText(content_, text); }

  // In the middle of the window, over all screens; `system` over other boxes too. `single`: "ok" in place of yes and
  // no.
  void show(bool single = false, bool system = false);

 private:
  enum Which { Ok, Yes, No, Close, Count };
  void registerBtn(Which which, const std::string& node);
  void setText(const std::string& node, const std::string& text);

  std::array<Handler, Count> handlers_;
  std::array<std::string, Count> buttons_;
  std::string title_, content_;
};
using CCBMessageBox = CCSMessageBox;

}  // namespace zaro
