// Signing in, once a day.
#pragma once
#include "features/signin/sign_data.h"
#include "proto/messages.h"
#include "shell/base_ui.h"
#include "widgets/drop.h"

namespace zaro {

// A panel falls into its place from above and bounces.
void fallIn(Node& panel, float delay = 0);
float riseAway(std::initializer_list<Node*> panels);  // and leave the same way, in so many seconds

class SignUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void close() override;

 protected:
  void onBackHandler() override;

 private:
  Ref<MMNode> addPanel(const char* picture, Size size, Vec2 position, float delay);
  void onTold();
  void updateSignTimes();
  void onClickTargetItem(int position);
  void offerVip(const proto::SignAward& award);
  void onClickTotal(const DropRecord& award, const Node& cell);
  template <class Reply>
  void claim(const Message& request);

  SignData month_{{}};
  Ref<MMNode> signPanel_, totalPanel_, titlePanel_, totalItems_;
  Ref<Sprite> title_;  // names the month
  Ref<MMLabel> status_, total_;
  Ref<MMListView> list_;
};

}  // namespace zaro
