/*
 * Lets the player choose things from the bag as food for one artifact, previews the levels and the
 * cost, and sends the request. The grid reports a choice through showChoice(), which passes the
 * gain on to the bar, the window, the cost and the button. The button leads to swallowBtnClick(),
 * which asks first if something precious is among the food, and then to sureSwallow(). New data
 * comes in through update(), which compares it with artifact_ to tell whether the artifact has
 * grown.
 */
#include "features/artifacts/promot_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kFirstFoodStep = 14060, kFeedStep = 14070;
constexpr int kPreciousQuality = 3;

void PromotPanel::ctor(const proto::ArtifactRes& data, const ArtifactView::Window& window) {
  window_ = window;
  setContentSize(kArtifactTab);
  artifact_ = ArtifactInfo(data.af_info().base_info());
  bar_ = make<GrowthBar>(420.f);
  bar_->setPosition(40, 430);
  // The experience that a level needs depends on the quality as well, so the bar gets a function
  // with the quality already bound.
  bar_->show(artifact_.level, artifact_.exp, ArtifactDataHelp::getTopLevel(),
             [quality = artifact_.quality()](int level) { return ArtifactDataHelp::getMaxExp(level, quality); });
  addChild(bar_);

  auto inset = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {650, 316}, {0, 0});
  inset->setPosition(25, 100);
  addChild(inset);
  add_txt(22, getTxt("f00313"), 40, 396, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  // gainOf() reads artifact_ when it is called, so after update() has replaced the artifact the
  // grid counts from the new level.
  Feeding feeding{.worth = "exp_score", .gain = [this](int64_t exp) { return gainOf(exp); }, .fullKey = "f00319"};
  listview_ = make<FeedGrid>(Size{612, 280}, *this, *bar_, feeding, [this] { showChoice(); });
  listview_->setPosition(44, 104);
  addChild(listview_);
  // Set before showFood() fills the grid, so that the first cell isn't missed. The guide can point
  // at that cell only once it exists, hence the check right after its checkpoint is set.
  listview_->onAddChildComplete([](Node& cell, int index) {
    if (index > 0) return;
    g_newGuideManager->setCheckPoint(kFirstFoodStep, &cell, "game_ui", [&cell] { static_cast<FoodCell&>(cell).add(); });
    g_newGuideManager->check(kFirstFoodStep);
  });
  listview_->showFood(ArtifactDataHelp::getCanSwallowData());

  cost_ = make<ResIconNum>(COST_COIN_TYPE, int64_t(0));
  cost_->setAnchor(0, 0.5f);
  cost_->setPosition(60, 50);
  addChild(cost_);
  button_ = add_btn(g_load_ui + "btn/btn_gold.png", "btn_feed", kArtifactTab.width / 2, 50, this, getTxt("f00315"));
  button_->setOnClickHandlerWithSound([this] { swallowBtnClick(); });
  g_newGuideManager->setCheckPoint(kFeedStep, button_.get(), "game_ui", [this] { swallowBtnClick(); });
}

// --- choosing

LevelGain PromotPanel::gainOf(int64_t exp) const {
  auto need = [&](int level) { return ArtifactDataHelp::getMaxExp(level, artifact_.quality()); };
  return gainLevels(artifact_.level, artifact_.exp, exp, ArtifactDataHelp::getTopLevel(), need);
}

void PromotPanel::showChoice() {
  LevelGain gain = listview_->gain();
  bar_->preview(gain);
  // When nothing is taken, the window gets entry 0 instead of the artifact's.
  window_.preview(gain.taken > 0 ? artifact_.entry : 0, gain.level);
  // The cost follows the experience taken, and the fraction is cut off: 251 at a scale of 0.5
  // costs 125.
  cost_->updateNum(int64_t(double(gain.taken) * g_dataManager->getVariableNumber("ARTIFACT_EXP_GOLD_SCALE")));
  cost_->markIfMissing();
  // A breath may have been stopped halfway, so the scale is put back too. Without the stop, each
  // change of choice would add another endless one.
  button_->stopAllActions();
  button_->setScale(1);
  // The button breathes only if the food is enough for at least one level.
  if (gain.level > artifact_.level) breath(button_.get(), {.forever = true});
}

// --- feeding

void PromotPanel::swallowBtnClick() {
  auto choices = listview_->choices();
  if (choices.empty()) {
    g_alertManager->popupMsg(getTxt("f00316"));
    return;
  }
  auto isPrecious = [](auto& choice) {
    Row item = g_dataManager->getItemData(choice.food.entry);
    return item.integer("class") == ItemClass::Artifact && item.integer("quality") >= kPreciousQuality;
  };
  // One artifact of quality 3 or more among the food is enough to ask; things of another class
  // never cause the question.
  if (std::none_of(choices.begin(), choices.end(), isPrecious)) return sureSwallow();
  MMAlert::show(getTxt("x08016"), {.ok = [this] { sureSwallow(); }, .isCancel = true, .target = this});
}

void PromotPanel::sureSwallow() {
  proto::ArtifactFeedReq request;
  request.set_id(artifact_.id);
  for (auto& [food, count] : listview_->choices()) {
    auto& stock = *request.mutable_food()->add_stocks();
    stock.set_entry(food.entry);
    stock.set_amount(count);
  }
  *request.mutable_seen() = artifact_.seen();
  // The reply needs no handler here, as the new level and experience reach the panel through
  // update().
  spend<proto::ArtifactFeedRes>(*button_, request, this, {});
}

// When the artifact has grown, what was chosen to feed it is used up.
void PromotPanel::update(const proto::ArtifactRes& data) {
  ArtifactInfo now(data.af_info().base_info());
  // Nothing was fed, so the choice stays and only its preview and cost are worked out again.
  if (now.level == artifact_.level && now.exp == artifact_.exp) return showChoice();
  // Replaced before the choice is cleared, because gainOf() and showChoice() measure from
  // artifact_.
  artifact_ = now;
  listview_->clearChoice();
  bar_->rise(artifact_.level, artifact_.exp);
  cost_->updateNum(0);
  button_->stopAllActions();
  button_->setScale(1);
}

}  // namespace zaro
