// Signing in, once a day. Opens with the server's answer (SignInfoRes).
#pragma once
#include "features/signin/sign_data.h"
#include "proto/messages.h"
#include "shell/base_ui.h"

namespace zaro {

// A panel falls into its place from above and bounces.
void fallIn(Node& panel, float delay = 0);

class SignUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onBackHandler() override;

 private:
  Ref<MMNode> addPanel(const char* picture, Size size, Vec2 position, float delay);
  void updateSignTimes();
  void updateItems();
  void onClickTargetItem(int position);
  void offerVip(const proto::SignAward& award);
  void onClickTotal();
  template <class Reply>
  void claim(const Message& request, std::function<void(const Reply&)> done);

  SignData month_{{}};
  bool asks_ = false;
  Ref<MMNode> signPanel_, totalPanel_, titlePanel_, totalItems_;
  Ref<MMLabel> status_, total_;
  Ref<MMListView> list_;
};

}  // namespace zaro
