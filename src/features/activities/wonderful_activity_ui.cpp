/*
 * Shows a tab for each activity on the left and the goals of the chosen one as rows on the right.
 * The window works on activities_, a copy that onTold takes from g_activities; tab indices,
 * selected_ and the rows all refer to that copy. New data with the same ids refreshes the chosen
 * tab, other data rebuilds the tabs and picks one anew. A claim changes nothing here by itself:
 * the rows change when ACTIVITIES_TOLD comes again. Closing tells the outside button whether
 * something is still to be claimed.
 */
#include "features/activities/wonderful_activity_ui.h"

#include <algorithm>
#include <array>

#include "engine/action.h"
#include "engine/clip.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "widgets/drop.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr Size kWindow{1010, 620}, kTab{178, 134}, kRow{700, 150};

bool canBeClaimed(const proto::ActivityEvent& event) { return event.event_status() == proto::ActivityEvent::CLAIMABLE; }

bool hasClaimable(const proto::Activity& activity) {
  return std::any_of(activity.events().begin(), activity.events().end(), canBeClaimed);
}

// The server names a picture; anything but a plain name isn't looked for.
std::string tabPicture(const std::string& icon) {
  // Letters, digits and underscores pass, so gift_3 leads to wonderfulActivity/gift_3.png, while
  // an empty name or one with a slash or dot falls back to act_1. isalnum is undefined for
  // negative values, hence the unsigned char.
  bool plain = !icon.empty() &&
               std::all_of(icon.begin(), icon.end(), [](unsigned char c) { return std::isalnum(c) || c == '_'; });
  return g_load_ui + "wonderfulActivity/" + (plain ? icon : "act_1") + ".png";
}

// --- one goal

class WonderfulActRewardRender : public MMNode {
 public:
  void ctor(const proto::ActivityEvent& event, std::function<void(MMSButton&)> click) {
    setContentSize(kRow);
    auto ground = createScale9Sprite(g_load_ui + "wonderActRewardRenderBg.png", {30, 30, 30, 30},
                                     {kRow.width, kRow.height - 8}, {0, 0});
    addChild(ground);
    const float nameY = kRow.height - 32;
    auto plate = createScale9Sprite(g_load_ui + "wonderActRewardName.png", {10, 10, 10, 10}, {470, 40}, {0, 0.5f});
    plate->setPosition(34, nameY);
    addChild(plate);
    add_img(g_load_ui + "wonderActRewardImg1.png", "", 40, nameY, this)->setScale(0.6f);
    add_txt(24, event.desc(), 72, nameY, this, {.anchor = {0, 0.5f}, .color = C3_GOLD, .maxWidth = 420});
    std::string progress = toText(event.progress()) + "/" + toText(event.complete_progress());
    add_txt(22, progress, kRow.width - 104, kRow.height - 32, this,
            {.color = event.progress() >= event.complete_progress() ? C3_GREEN : C3_WHITE2, .maxWidth = 180});
    auto prizes = make<MMDropGroup>(event.prizes(), DropGroupStyle{.toLeft = true, .scale = 0.76f});
    prizes->setPosition(22, 54);
    addChild(prizes);
    Vec2 place{kRow.width - 104, 54};
    if (event.event_status() == proto::ActivityEvent::CLAIMED) {
      add_txt(24, getTxt("c00082"), place.x, place.y, this);
      return;
    }
    // Three cases: a claimable goal has a green button that works; one still open with a where has
    // a blue button that leads there; one still open without a where has the green button,
    // disabled by the setEnabled below.
    bool claims = canBeClaimed(event) || !event.where();
    auto button =
        add_btn(g_load_ui + (claims ? "btn/btn_green.png" : "btn/btn_blue.png"),
                "btn_event_" + toText(event.event_id()), place.x, place.y, this, getTxt(claims ? "c00054" : "c00072"));
    button->setEnabled(canBeClaimed(event) || event.where());
    button->setOnClickHandlerWithSound([button = button.get(), click = std::move(click)] { click(*button); });
  }
};

}  // namespace

// --- the window

void WonderfulActivityUI2::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "wonderActBg", .backgroundSize = kWindow, .title = " ", .showResources = true});
  auto tabs = createScale9Sprite(g_load_ui + "wonderActTabBigBg.png", {35, 35, 35, 35},
                                 {kTab.width + 24, kWindow.height - 48}, {0, 0});
  tabs->setPosition(24, 24);
  addChild(tabs);
  tabs_ = createListView(36, 34, kTab.width, kWindow.height - 68);
  tabs_->setCellSize(kTab);
  addChild(tabs_);

  constexpr float left = 244;
  constexpr Size info{kRow.width + 20, 96};
  auto sight = make<ClipRect>(Rect{4, 4, info.width - 8, info.height - 8});
  sight->setPosition(left, kWindow.height - 182);
  addChild(sight);
  auto picture =
      add_img(g_load_ui + "wonderfulActivity/wonderActBg_3.png", "", info.width / 2, info.height / 2, sight.get());
  picture->setScale(info.width / picture->width());
  picture->setColor(C3_DARK);
  auto ground = createScale9Sprite(g_load_ui + "wonderActRightWordBg.png", {40, 40, 40, 40}, info, {0, 0});
  ground->setPosition(sight->position());
  addChild(ground);
  for (float side : {-1.f, 1.f}) {
    add_img(g_load_ui + "wonderfulActivity/wonderActGem.png", "", kWindow.width / 2 + side * 160, kWindow.height - 24,
            this)
        ->setScale(0.4f);
  }
  auto light = add_img(g_load_ui + "wonderActStarLight.png", "", kWindow.width - 130, kWindow.height - 120, this);
  light->setScale(1.6f);
  light->runAction(act::repeatForever(act::rotateBy(20, 360)));
  time_ = add_txt(22, "", left + 24, kWindow.height - 110, this, {.anchor = {0, 0.5f}, .color = C3_GREEN_2});
  description_ = add_txt(22, "", left + 24, kWindow.height - 130, this,
                         {.dimensions = {kRow.width - 190, 0}, .anchor = {0, 1}, .color = C3_WHITE2});
  std::string figure = byFestival(g_roleData->getFestivalId(), "ChristmasAngel", "NewYearAngel", "wonderActBg");
  auto angel =
      add_img(g_load_ui + "wonderfulActivity/" + figure + ".png", "", kWindow.width - 130, kWindow.height - 216, this);
  angel->setAnchor(0.5f, 0);
  angel->setScale(0.34f);
  if (g_roleData->getFestivalId() == FunctionType::Temp_Chiris) {  // snow lies on everything
    auto snow = add_img(g_load_ui + "wonderfulActivity/snowbg.png", "", kWindow.width / 2, kWindow.height / 2, this);
    snow->setScale(kWindow.width / std::max(snow->width(), 1.f), kWindow.height / std::max(snow->height(), 1.f));
    snow->setZOrder(100);
  }
  rows_ = createListView(left + 10, 24, kRow.width, kWindow.height - 214);
  rows_->setCellSize(kRow);
  addChild(rows_);

  // Listening comes before asking, so that the answer to ask can't be missed. If the list is
  // already there, the window fills at once.
  addEventListener(ACTIVITIES_TOLD, this, &WonderfulActivityUI2::onTold);
  if (*g_activities) onTold();
  else g_activities->ask();
}

// The ids are compared before the copy is overwritten. If they are the same in the same order,
// tabs and selection still fit, and only the contents are shown anew; the copy is replaced in both
// cases, so progress and status are fresh.
void WonderfulActivityUI2::onTold() {
  auto& now = (*g_activities)->activitys();
  bool same = std::equal(now.begin(), now.end(), activities_.begin(), activities_.end(),
                         [](auto& a, auto& b) { return a.activity_id() == b.activity_id(); });
  activities_.assign(now.begin(), now.end());
  // On the first call an empty list equals the empty activities_, and selected_ is still -1; the
  // second test keeps showSelected from indexing with it.
  if (same && selected_ >= 0) return showSelected();
  buildTabs();
  // Without this reset setSelected would return at once when the new choice has the old index, and
  // the rows would still show the former activity.
  selected_ = -1;
  if (activities_.empty()) return showNothing();
  // The first activity with a prize to claim is opened, otherwise the first of all: if only the
  // third has one, index 2 is selected and its tab scrolled into view.
  auto first = std::find_if(activities_.begin(), activities_.end(), hasClaimable);
  setSelected(first == activities_.end() ? 0 : int(first - activities_.begin()));
  if (selected_ > 0) tabs_->showCell(selected_, 0.1f);
}

// The last activity is over.
void WonderfulActivityUI2::showNothing() {
  setTitle(" ");
  time_->setText("");
  description_->setText("");
  rows_->removeAllCell();
}

void WonderfulActivityUI2::buildTabs() {
  tabs_->reloadByData(
      activities_, [this](const proto::Activity&, int index) { return makeTab(index); }, false);
}

Ref<Node> WonderfulActivityUI2::makeTab(int index) {
  const proto::Activity& activity = activities_[size_t(index)];
  auto cell = make<MMNode>();
  cell->setContentSize(kTab);
  auto button = add_btn(tabPicture(activity.icon()), "tabRenderBtnName_" + toText(index + 1), kTab.width / 2,
                        kTab.height / 2, cell.get());
  // Taking the smaller factor fits the picture into 170 by 126 without distortion: 340 by 126
  // gives min(0.5, 1), so it is shown at 170 by 63.
  button->setScale(
      std::min((kTab.width - 8) / std::max(button->width(), 1.f), (kTab.height - 8) / std::max(button->height(), 1.f)));
  // The handler holds the index, not the activity, because activities_ is overwritten with each
  // answer. The index stays right, as onTold rebuilds the tabs whenever the ids or their order
  // change.
  button->setOnClickHandlerWithSound([this, index] { setSelected(index); });
  add_img(g_load_ui + "wonderTabImg1.png", "", kTab.width / 2, 26, cell.get());
  add_txt(22, activity.short_title(), kTab.width / 2, 26, cell.get(), {.color = C3_YELLOW_GOLD, .maxWidth = 146});
  auto frame = createScale9Sprite(g_load_ui + "wonderActSelect.png", {40, 40, 40, 40},
                                  {button->width() * button->scaleX() + 14, kTab.height});
  frame->setName("selected");
  frame->setPosition(kTab.width / 2, kTab.height / 2);
  cell->addChild(frame);
  return cell;
}

void WonderfulActivityUI2::setSelected(int index) {
  if (index == selected_) return;
  selected_ = index;
  showSelected();
}

void WonderfulActivityUI2::showSelected() {
  const proto::Activity& activity = activities_[size_t(selected_)];
  setTitle(activity.title());
  time_->setText(getTimeStr7(activity.start_time()) + " -- " + getTimeStr7(activity.end_time()));
  description_->setText(activity.desc());
  showEvents();
}

// What can be claimed comes first, what has been claimed last.
void WonderfulActivityUI2::showEvents() {
  auto& activity = activities_[size_t(selected_)];
  std::vector<proto::ActivityEvent> events(activity.events().begin(), activity.events().end());
  // Indexed by status: 0 ranks 1, 1 ranks 0 and 2 ranks 2, so goals with status 2, 0, 1 are shown
  // as 1, 0, 2. The clamp keeps a status outside 0 to 2 within the array. Equal ranks go by sort,
  // and equal sorts keep the order of the server, as the sort is stable.
  constexpr std::array order{1, 0, 2};
  std::stable_sort(events.begin(), events.end(), [&](auto& a, auto& b) {
    auto key = [&](auto& event) {
      return std::pair(order[size_t(std::clamp(event.event_status(), 0, 2))], event.sort());
    };
    return key(a) < key(b);
  });
  rows_->reloadByData(events, [this](const proto::ActivityEvent& event, int) {
    // The event is captured by value, because events is gone when the button is clicked.
    return make<WonderfulActRewardRender>(event, [this, event](MMSButton& button) {
      if (canBeClaimed(event)) claim(button, event.event_id());
      else goTo(event.where());
    });
  });
  updateRedPoints();
}

void WonderfulActivityUI2::updateRedPoints() {
  for (int i = 0; i < tabs_->count(); ++i) {
    tabs_->cell(i)->childByName("selected")->setVisible(i == selected_);
    setRedPoint(*tabs_->cell(i), hasClaimable(activities_[size_t(i)]), Vec2{kTab.width - 16, kTab.height - 16});
  }
}

void WonderfulActivityUI2::claim(MMSButton& button, int event) {
  proto::ClaimActivityReq request;
  request.set_activity_id(activities_[size_t(selected_)].activity_id());
  request.set_event_id(event);
  spend<proto::ClaimActivityRes>(button, request, this,
                                 [](const proto::ClaimActivityRes& reply) { showRewards(reply.prizes()); });
}

// The window closes before the other screen opens. The number comes by value, so it outlives the
// row that held the event.
void WonderfulActivityUI2::goTo(int function) {
  onCloseHandler();
  g_functionType->openUIById(function);
}

// The copy in activities_ decides here, so the outside red point reflects the last answer this
// window received.
void WonderfulActivityUI2::close() {
  bool waits = std::any_of(activities_.begin(), activities_.end(), hasClaimable);
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::Activities, waits);
  BaseUI::close();
}

}  // namespace zaro
