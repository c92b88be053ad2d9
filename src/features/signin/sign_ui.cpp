/*
 * Shows the month's awards as a grid and, beside it, the awards for signing in often. Its state is
 * month_, a copy of the shared g_signMonth that onTold replaces on each SIGN_TOLD before it
 * redraws. Taps are judged against that copy and send a request; the reply shows the rewards,
 * while the redrawing is left to SIGN_TOLD. The two free functions at the top move panels in and
 * out, and the seven-day screen uses them too.
 */
#include "features/signin/sign_ui.h"

#include "engine/action.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "shell/function_type.h"
#include "widgets/armature_box.h"
#include "widgets/drop.h"
#include "widgets/mm_alert.h"
#include "widgets/reward_panel.h"
#include "widgets/tips.h"

namespace zaro {

constexpr Size kSign{760, 560}, kTotal{210, 500};
constexpr float kCell = 138;

// Takes the panel's present position as its goal, so the panel must be placed before the call. It
// swings 30 below, 20 above, 10 below and 10 above that place before it rests, 1.1 seconds after
// the delay.
void fallIn(Node& panel, float delay) {
  constexpr float height = 700;
  Vec2 place = panel.position();
  // Lifted at once and not after the delay, or the panel would stand in its place until its turn
  // came.
  panel.setPosition(place + Vec2{0, height});
  act::ActionList steps{act::delay(delay)};
  for (auto& [seconds, offset] : {std::pair{0.3f, -30.f}, {0.2f, 20.f}, {0.2f, -10.f}, {0.2f, 10.f}, {0.2f, 0.f}})
    steps.push_back(act::moveTo(seconds, place + Vec2{0, offset}));
  panel.runAction(act::sequence(std::move(steps)));
}

float riseAway(std::initializer_list<Node*> panels) {
  constexpr float seconds = 0.5f;
  for (Node* panel : panels) {
    // A panel may still be falling in; its remaining moves to fixed places would pull against the
    // way out.
    panel->stopAllActions();
    panel->runAction(act::ease(Ease::SineIn, act::moveBy(seconds, {0, 720})));
  }
  return seconds;
}

// --- what glows can be taken

static Ref<Node> createGlow() {
  auto glow = createEffect("day_sign_effect");
  glow->setPosition(kCell / 2, kCell / 2);
  glow->setScale(2);
  glow->playAnimation("effect", true);
  return glow;
}

static DropRecord awardOf(const SignData& month, int position) {
  auto& award = month.award(position).award();
  return shownDrop({award.category(), award.refer(), award.amount()});
}

// One award of the grid. The ctor builds what stays the same, and setDayIndexShow sets what
// depends on the day, so that a cell can be updated without being made anew.
class SignItem : public MMNode {
 public:
  void ctor(const SignData& month, int position, std::function<void()> click) {
    setContentSize({kCell, kCell});
    glow_ = createGlow();
    addChild(glow_);
    icon_ = make<MMDropItem>(awardOf(month, position), DropItemStyle{.tips = false, .click = std::move(click)});
    icon_->setPosition((kCell - MMDropItem::kSize) / 2, (kCell - MMDropItem::kSize) / 2);
    addChild(icon_);
    // The badge needs both a VIP level and a multiple above 1.
    if (auto& award = month.award(position); award.vip() > 0 && award.times() > 1)
      add_img(g_load_ui + "sign_VIP_" + toText(award.vip()) + ".png", "", 42, kCell - 26, this)->setScale(0.8f);
  }

  // Can be called again on the same cell. Signing in does not move today's position: after 4
  // sign-ins it is 4 + 1 = 5, and once today is marked it is 5 + 0. So cell 5 first glows, then
  // offers the VIP part if there is one, and otherwise turns dark with a check mark.
  void setDayIndexShow(const SignData& month, int position) {
    int today = month.getTodayCheckPos();
    bool open = position == today && !month.isTodayNormalChecked(), vipOpen = position == today && month.canTakeVip();
    bool taken = position < today || (position == today && !open && !vipOpen);
    // The VIP part glows only for a player whose level is high enough, while its own check mark
    // appears for everyone.
    glow_->setVisible(open || (vipOpen && g_roleData->player.vip >= month.award(position).vip()));
    icon_->dark(taken);
    // The mark of the last call has to go first, or marks would pile up on the cell.
    if (check_) check_->removeFromParent();
    check_ = nullptr;
    if (taken || vipOpen) {
      check_ =
          add_img(g_load_ui + (vipOpen ? "sign_check_xu.png" : "sign_checkIcon.png"), "", kCell - 30, kCell - 30, this);
    }
  }

 private:
  Ref<MMDropItem> icon_;
  Ref<Node> glow_, check_;
};

// --- the screen

void SignUI2::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false});
  // Centres the two panels as one group with a gap of 16 between them.
  float left = (width() - kSign.width - kTotal.width - 16) / 2, bottom = (height() - kSign.height) / 2 - 20;
  signPanel_ = addPanel("bg/group_bg.png", kSign, {left, bottom}, 0);
  totalPanel_ = addPanel("bg/group_bg.png", kTotal, {left + kSign.width + 16, bottom + 30}, 0.4f);

  titlePanel_ = make<MMNode>();
  titlePanel_->setPosition(left + kSign.width / 2, bottom + kSign.height);
  addChild(titlePanel_);
  add_img(g_load_ui + "sign_title_bg.png", "", 0, 0, titlePanel_.get());
  title_ = make<Sprite>();
  title_->setPosition(0, 2);
  titlePanel_->addChild(title_);
  fallIn(*titlePanel_, 0.7f);

  status_ = add_txt(24, "", kSign.width / 2, kSign.height - 60, signPanel_.get());
  list_ = createListView((kSign.width - 5 * kCell) / 2, 22, 5 * kCell, kSign.height - 108);
  list_->setRowNum(5);
  list_->setCellSize({kCell, kCell});
  signPanel_->addChild(list_);
  add_txt(22, getTxt("signTotal"), kTotal.width / 2, kTotal.height - 46, totalPanel_.get(),
          {.maxWidth = kTotal.width - 30});
  total_ = add_txt(26, "", kTotal.width / 2, kTotal.height - 82, totalPanel_.get());
  // Listens before asking, so that the answer finds the screen ready. The first onTold draws what
  // is held already, and the request goes out only if there is nothing yet.
  addEventListener(SIGN_TOLD, this, &SignUI2::onTold);
  onTold();
  if (!*g_signMonth) g_signMonth->ask();
}

void SignUI2::onTold() {
  SignData before = std::exchange(month_, SignData(**g_signMonth));
  int month = g_timeManager->getDateBySec(g_timeManager->today().begins()).month;
  title_->setPicture(g_load_ui + "sign_title_text" + toText(month) + ".png");
  updateSignTimes();
  // With the same awards as before, the cells are updated in place and the list is left standing.
  // Only a different set, such as the first one to arrive, rebuilds it.
  if (month_.hasAwardsOf(before)) {
    for (int i = 0; i < list_->count(); ++i)
      if (auto* cell = list_->cell<SignItem>(i)) cell->setDayIndexShow(month_, i + 1);
    return;
  }
  std::vector<int> positions(size_t(month_.awardCount()));
  for (size_t i = 0; i < positions.size(); ++i) positions[i] = int(i) + 1;
  // The values are positions counted from 1, which the cells use for their names, their taps and
  // their state.
  list_->reloadByData(positions, [this](int position, int) {
    auto cell = make<SignItem>(month_, position, [this, position] { onClickTargetItem(position); });
    cell->setName("signAwardItem" + toText(position));
    cell->setDayIndexShow(month_, position);
    return cell;
  });
}

Ref<MMNode> SignUI2::addPanel(const char* picture, Size size, Vec2 position, float delay) {
  auto panel = make<MMNode>();
  panel->setContentSize(size);
  panel->setPosition(position);
  panel->addChild(createScale9Sprite(g_load_ui + picture, {60, 60, 60, 60}, size, {0, 0}));
  addChild(panel);
  // Comes after setPosition, because fallIn reads the panel's goal from where it stands.
  fallIn(*panel, delay);
  return panel;
}

// Sets the line about today and everything in the smaller panel. When no further award for signing
// in often is left, the count is hidden and the loop adds no icons.
void SignUI2::updateSignTimes() {
  bool isSigned = month_.isTodayNormalChecked();
  status_->setText(getTxt(isSigned ? "f00004" : "f00005"));
  status_->setColor(isSigned ? C3_GREEN : C3_RED1);
  total_->setText(toText(month_.totalTimes()) + "/" + toText(month_.total().next_times()));
  total_->setVisible(month_.total().next_awards_size() > 0);

  // The icons are replaced as a whole, so neither a glow nor a tap handler outlasts the state it
  // was made for.
  if (totalItems_) totalItems_->removeFromParent();
  totalItems_ = make<MMNode>();
  totalPanel_->addChild(totalItems_);
  DropList awards(month_.total().next_awards());
  // There is room for three: the cells begin at heights 260, 122 and -16.
  for (size_t i = 0; i < awards.size() && i < 3; ++i) {
    auto cell = make<MMNode>();
    cell->setPosition((kTotal.width - kCell) / 2, kTotal.height - 112 - kCell * float(i + 1) + 10);
    totalItems_->addChild(cell);
    if (month_.canTakeTotal()) cell->addChild(createGlow());
    DropRecord award = shownDrop(awards[i]);
    auto icon = make<MMDropItem>(
        award, DropItemStyle{.tips = false, .click = [this, award, cell = cell.get()] { onClickTotal(award, *cell); }});
    icon->setName("addupAwardItem" + toText(i + 1));
    icon->setPosition((kCell - MMDropItem::kSize) / 2, (kCell - MMDropItem::kSize) / 2);
    cell->addChild(icon);
  }
}

// --- what a tap takes; anything else only explains itself

template <class Reply>
void SignUI2::claim(const Message& request) {
  // Reply must have awards(). Passing this ties the request to the screen.
  g_socketManager->request<Reply>(request, this, [](const Reply& reply) { showRewards(reply.awards()); });
}

// A tap on today's cell signs in first; once that is recorded, a further tap is for the VIP part.
// Other cells, and today's when nothing is left in it, only show what the award is.
void SignUI2::onClickTargetItem(int position) {
  bool isToday = position == month_.getTodayCheckPos();
  if (isToday && !month_.isTodayNormalChecked()) return claim<proto::SignRes>(proto::SignReq());
  if (!isToday || !month_.canTakeVip()) return explainDrop(awardOf(month_, position), *list_->cell(position - 1));
  // The VIP part is open but the player's level is too low, so the tap leads to an offer instead
  // of a request.
  if (g_roleData->player.vip < month_.award(position).vip()) return offerVip(month_.award(position));
  claim<proto::SignVipRes>(proto::SignVipReq());
}

void SignUI2::offerVip(const proto::SignAward& award) {
  std::string text =
      getTxt("f00001") + toText(award.vip()) + getTxt("f00002") + toText(award.times()) + getTxt("f00003");
  // Closes this screen before the charge screen opens. After onCloseHandler only globals are used,
  // so nothing depends on the screen still being there. If charging is barred, the screen stays.
  auto pay = [this] {
    if (g_roleData->isFunctionBlack(FunctionType::CHARGE_TYPE)) return;
    onCloseHandler();
    g_functionType->openUIById(FunctionType::CHARGE_TYPE);
  };
  MMAlert::show(text, {.ok = pay, .isCancel = true, .target = this});
}

void SignUI2::onClickTotal(const DropRecord& award, const Node& cell) {
  if (!month_.canTakeTotal()) return explainDrop(award, cell);
  // The awards are copied into the callback, since month_ may already hold the next stage when the
  // reply comes.
  g_socketManager->request<proto::SignTotalRes>(
      proto::SignTotalReq(), this,
      [awards = DropList(month_.total().next_awards())](const proto::SignTotalRes&) { showRewards(awards); });
}

// --- the way out

void SignUI2::onBackHandler() { closeAfter(riseAway({signPanel_.get(), totalPanel_.get(), titlePanel_.get()})); }

// Leaves the red point on if anything can still be taken: today's sign-in, an award for signing in
// often, or a VIP part within the player's level.
void SignUI2::close() {
  int today = month_.getTodayCheckPos();
  // canTakeVip has to be asked first: it is false when today lies beyond the list, and that keeps
  // award(today) within range.
  bool vipWaits = month_.canTakeVip() && g_roleData->player.vip >= month_.award(today).vip();
  // Before the month is known, today counts as not signed, which would light the red point for no
  // reason.
  if (month_.awardCount() > 0) {
    g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::SignIn,
                                                month_.canTakeTotal() || !month_.isTodayNormalChecked() || vipWaits);
  }
  BaseUI::close();
}

}  // namespace zaro
