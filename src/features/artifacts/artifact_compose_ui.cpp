/*
 * Lets the player choose stacks in a grid, shows them in a ring of slots around a furnace, and
 * sends them to be smelted. The grid owns the choices and their counts: it asks allow about a
 * change, and onChangeBagNum then brings slots, button and expected return in line with it. The
 * slots are only a picture of those choices, kept steady so that things don't jump about. After
 * the reply, a timed sequence runs behind a blocking layer and ends with the rewards.
 */
#include "features/artifacts/artifact_compose_ui.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/open/artifacts_open.h"
#include "shell/window_kinds.h"
#include "tables/row_kinds.h"
#include "tables/smelting.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kFirstCellStep = 14110, kSmeltStep = 14120, kOkStep = 14130, kBackStep = 14140;
constexpr float kRadius = 165, kSlotScale = 0.8f;
constexpr Vec2 kFurnace{300, 412};

void ArtifactComposeUI::ctor(const OpenArgs& data) {
  uiLayerBg = "artifact/ground";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true});
  fitWindow(*this);
  buildFurnace();
  buildList();
  // Draws the empty slots before the server has answered. It uses the slots, the list and the
  // button, so both build methods must have run.
  onChangeBagNum();
  // The listener is added before the question is sent, so the answer finds it in place.
  addEventListener(ARTIFACT_SMELT_TOLD, this, &ArtifactComposeUI::showList);
  told_.changedBy<proto::ArtifactSmeltRes, proto::ArtifactEquipRes>();
  told_.ask();
  g_newGuideManager->setCheckPoint(kBackStep, childByName("baseUIBackBtn"), UI_ARTIFACT_COMPOSE,
                                   [this] { onBackHandler(); });
}

void ArtifactComposeUI::buildFurnace() {
  furnace_ = make<MMNode>();
  furnace_->setPosition(kFurnace);
  addChild(furnace_);
  add_img(g_load_ui + "artifact/furnace.png", "", 0, 0, furnace_.get());
  auto fire = createEffect("forge_ing");
  fire->playAnimation("effect", true);
  fire->setPosition(0, -10);
  furnace_->addChild(fire);
  for (int i = 0; i < kSlots; ++i) {
    // Five slots, 72 degrees apart, make a full circle. Sine for x and cosine for y start at the
    // top and go clockwise: slot 0 is at (0, 165), slot 1 at about (157, 51).
    float angle = float(i) * 72 * float(M_PI) / 180;
    Slot& slot = equipItemList_[size_t(i)];
    slot.place = make<MMNode>();
    slot.place->setScale(kSlotScale);
    slot.place->setPosition(kRadius * std::sin(angle), kRadius * std::cos(angle));
    furnace_->addChild(slot.place, 1);
  }
  caption_ = add_txt(24, "", kFurnace.x, 152, this, {.color = C3_GOLD});
  description_ = add_txt(21, getTxt("x08015"), kFurnace.x, 92, this,
                         {.dimensions = {400, 0}, .hAlign = HAlign::Center, .color = C3_WHITE2});
}

void ArtifactComposeUI::buildList() {
  constexpr Size kPanel{690, 610};
  auto panel = make<MMNode>();
  panel->setPosition(566, 30);
  panel->addChild(createScale9Sprite(g_load_ui + "bg/ui_bg.png", {60, 60, 60, 60}, kPanel, {0, 0}));
  addChild(panel);
  add_txt(26, getTxt("x08002"), kPanel.width / 2, kPanel.height - 44, panel.get(), {.color = C3_GOLD});
  auto points = make<CostNode>(COST_ATRIFACT_TYPE);
  points->setAnchor(1, 0.5f);
  points->setPosition(kPanel.width - 36, kPanel.height - 44);
  panel->addChild(points);
  list_ = make<FoodGrid>(
      Size{612, 430}, 5, [this](const Food& food, int count) { return allow(food, count); },
      [this] { onChangeBagNum(); });
  list_->setPosition((kPanel.width - 612) / 2, 106);
  list_->onAddChildComplete([](Node& cell, int index) {
    if (index > 0) return;
    g_newGuideManager->setCheckPoint(kFirstCellStep, &cell, UI_ARTIFACT_COMPOSE,
                                     [&cell] { static_cast<FoodCell&>(cell).add(); });
    g_newGuideManager->check(kFirstCellStep);
  });
  panel->addChild(list_);
  nothing_ = add_txt(28, getTxt("f00302"), kPanel.width / 2, 320, panel.get(), {.color = C3_GRAY});
  nothing_->setVisible(false);
  add_btn(g_load_ui + "btn/btn_blue.png", "btn_auto_fill", kPanel.width / 2 - 120, 58, panel.get(), getTxt("x08003"))
      ->setOnClickHandlerWithSound([this] { autoFill(); });
  smeltBtn_ =
      add_btn(g_load_ui + "btn/btn_gold.png", "btn_smelt", kPanel.width / 2 + 120, 58, panel.get(), getTxt("x08004"));
  smeltBtn_->setOnClickHandlerWithSound([this] { smelt(); });
  // The guide calls smelt directly, past the button's enabled state, so smelt checks for an empty
  // choice itself.
  g_newGuideManager->setCheckPoint(kSmeltStep, smeltBtn_.get(), UI_ARTIFACT_COMPOSE, [this] { smelt(); });
}

// --- choosing

void ArtifactComposeUI::onExit() {
  // The window may be left while the smelting effects run. The layer is normally disposed at the
  // end of that sequence, so without this it could stay and block the screen.
  if (blocker_) blocker_->dispose();
  BaseUI::onExit();
}

void ArtifactComposeUI::showList() {
  ArtifactList all(told_->artifacts().begin(), told_->artifacts().end());
  // Saved before the stock items are added, because updateDropShow looks here for the experience
  // of single artifacts.
  artifacts_ = all;
  for (auto& stock : g_roleData->inventory)
    if (stock.itemVo.integer("smelt_score") > 0) all.emplace_back(stock);
  Food first = data_.getOr<Food>();
  // False sorts before true, so the food the window was opened with leads and worn ones come late.
  // The minus puts a higher class first; rune_val, quality and id then go upwards.
  auto key = [&](auto& one) {
    return std::tuple(one.entry != first.entry, one.equiped, -one.itemVo.integer("class"),
                      one.itemVo.integer("rune_val"), one.quality(), one.id);
  };
  // Stable, so items with equal keys keep the order in which they were gathered.
  std::stable_sort(all.begin(), all.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
  std::vector<Food> foods;
  for (auto& one : all) foods.push_back(one.food());
  nothing_->setVisible(foods.empty());
  list_->showFood(std::move(foods));
  onChangeBagNum();
  // showList runs again whenever the list is told anew. The flag makes sure that the food from
  // opening is chosen once, and not again after the player has taken it back.
  if (first.entry && !std::exchange(isFirstChosen_, true)) chooseFirst(first);
}

void ArtifactComposeUI::chooseFirst(const Food& food) {
  Row item = g_dataManager->getItemData(food.entry);
  if (item.integer("smelt_score") > 0) return list_->choose(food, 1);
  g_alertManager->floatMsg(getTxt("x08012", item.text("name")));
}

// Asked before the grid changes its count, so list_->count still gives the old one. Worn food is
// refused with a message. The limit of five holds for stacks, not for amounts: with five chosen,
// raising one from 2 to 3 passes, while a sixth is turned down.
bool ArtifactComposeUI::allow(const Food& food, int count) {
  if (food.worn) {
    g_alertManager->floatMsg(getTxt("x08007"));
    return false;
  }
  if (count > 0 && list_->count(food) == 0 && list_->choices().size() >= kSlots) return false;
  if (count > list_->count(food)) flyToSlot(food);
  return true;
}

// A picture of the chosen thing flies to the slot that holds it already, or to the first free one.
void ArtifactComposeUI::flyToSlot(const Food& food) {
  // A new food has no slot yet at this point. The first free one is taken here, by the same rule
  // that onChangeBagNum uses right after, so the picture lands where the icon will be.
  auto slot = std::ranges::find(equipItemList_, food, &Slot::food);
  if (slot == equipItemList_.end())
    slot = std::ranges::find_if(equipItemList_, [](auto& slot) { return !slot.food.entry; });
  auto* cell = list_->cellOf(food);
  if (!cell || slot == equipItemList_.end()) return;
  // Only the first flight into an empty slot hides the icon until landing. When more of the same
  // is added, the icon already there stays visible.
  slot->flies |= !slot->food.entry;
  auto landed = [slot] {
    slot->flies = false;
    // Looked up by name on landing, because onChangeBagNum may have replaced the icon during the
    // flight.
    if (Node* icon = slot->place->childByName("furnace_item")) icon->setVisible(true);
  };
  flyItem(*this, food.entry, cell->toWorld({cell->width() / 2, cell->height() / 2}), slot->place->toWorld({}), 1,
          kSlotScale, 0.35f, landed);
}

void ArtifactComposeUI::onChangeBagNum() {
  auto choices = list_->choices();
  auto chosen = [&](const Food& food) {
    return std::any_of(choices.begin(), choices.end(), [&](auto& choice) { return choice.food == food; });
  };
  // Slots are freed before new food is placed, and the others stay put. With A, B and C chosen,
  // taking B back and adding D puts D in the second slot, and C does not move.
  for (auto& slot : equipItemList_)
    if (slot.food.entry && !chosen(slot.food)) slot.food = {};
  for (auto& [food, count] : choices) {
    auto same = [&food = food](auto& slot) { return slot.food == food; };
    if (std::none_of(equipItemList_.begin(), equipItemList_.end(), same)) {
      for (auto& slot : equipItemList_) {
        if (!slot.food.entry) {
          slot.food = food;
          break;
        }
      }
    }
  }
  for (auto& slot : equipItemList_) {
    slot.place->removeAllChildren();
    add_img(g_load_ui + "artifact/itemBg_1.png", "", 0, 0, slot.place.get())->setScale(0.85f);
    if (!slot.food.entry) continue;
    Food shown = slot.food;
    // The icon shows how many are chosen, not how many are owned.
    shown.amount = list_->count(slot.food);
    // A tap takes one back.
    auto icon = make<MMPieceItem>(shown, DropItemStyle{.tips = false, .click = [this, food = slot.food] {
                                                         list_->choose(food, list_->count(food) - 1);
                                                       }});
    icon->setPosition(-MMDropItem::kSize / 2, -MMDropItem::kSize / 2);
    icon->setName("furnace_item");
    icon->setVisible(!slot.flies);
    slot.place->addChild(icon);
  }
  smeltBtn_->setEnabled(!choices.empty());
  updateDropShow();
}

void ArtifactComposeUI::autoFill() {
  auto& foods = list_->foods();
  // all_of is true for an empty list, so that case is excluded, or the message about worn things
  // would appear with nothing there.
  if (!foods.empty() && std::ranges::all_of(foods, &Food::worn)) return g_alertManager->floatMsg(getTxt("x08007"));
  // Goes over a copy, since choose calls back into this window while the loop runs. Each stack is
  // taken whole, and those already chosen keep their count.
  for (auto& food : std::vector(list_->foods())) {
    if (list_->choices().size() >= kSlots) return;
    if (!food.worn && list_->count(food) == 0) list_->choose(food, int(food.amount));
  }
}

// What the furnace would give back.
void ArtifactComposeUI::updateDropShow() {
  if (drops_) drops_->removeFromParent();
  drops_ = nullptr;
  auto scale = [](const char* name) { return g_dataManager->getVariableNumber(name); };
  SmeltScales scales{scale("ARTIFACT_SMELT_POINT_SCALE"), scale("ARTIFACT_SMELT_GOLD_SCALE"),
                     scale("ARTIFACT_SMELT_POTION_SCALE"), scale("ARTIFACT_EXP_GOLD_SCALE")};
  SmeltReturn back;
  for (auto& [food, count] : list_->choices()) {
    // Stock has id 0 and is never matched, so it brings no experience. An artifact with an id adds
    // the experience total of its own record.
    auto own = std::find_if(artifacts_.begin(), artifacts_.end(),
                            [&food = food](auto& one) { return food.id && one.id == food.id; });
    ArtifactInfo info(food.entry);
    back.add(info.itemVo, info.artifactVo, own == artifacts_.end() ? 0 : ArtifactDataHelp::getExpTotal(*own), count,
             scales);
  }
  DropList drops;
  auto add = [&](int kind, int entry, int64_t amount) {
    // Amounts of zero are left out, so an empty list means that there is nothing to show and the
    // description takes its place.
    if (amount > 0) drops.push_back({kind, entry, amount});
  };
  add(COST_ATRIFACT_TYPE, 0, back.points);
  add(COST_COIN_TYPE, 0, back.gold);
  for (auto& [entry, amount] : back.items(g_dataManager->getTableData("item_info", ItemClass::ArtifactFood, "class")))
    add(ITEM_TYPE, entry, amount);
  caption_->setText(getTxt(drops.empty() ? "x08013" : "x08014"));
  description_->setVisible(drops.empty());
  if (drops.empty()) return;
  // Shrinks the row as it grows: up to 4 drops are shown at 0.9, 5 at 0.8 and 8 at 0.5.
  auto row =
      make<MMDropGroup>(drops, DropGroupStyle{.showOne = true, .scale = std::min(0.9f, 4.f / float(drops.size()))});
  row->setPosition(kFurnace.x, 78);
  drops_ = row;
  addChild(drops_);
}

// --- smelting

void ArtifactComposeUI::smelt() {
  auto choices = list_->choices();
  if (choices.empty()) return g_alertManager->floatMsg(getTxt("x08005"));
  proto::ArtifactSmeltReq request;
  for (auto& [food, count] : choices) {
    // A single artifact is sent by id without a count. Stock has no id, so it goes as an entry
    // with the chosen amount.
    if (food.id) {
      request.mutable_food()->add_afs(food.id);
      continue;
    }
    auto& stock = *request.mutable_food()->add_stocks();
    stock.set_entry(food.entry);
    stock.set_amount(count);
  }
  spend<proto::ArtifactSmeltRes>(*smeltBtn_, request, this,
                                 [this](const proto::ArtifactSmeltRes& reply) { onSmelted(reply); });
}

void ArtifactComposeUI::onSmelted(const proto::ArtifactSmeltRes& reply) {
  // The flights start before removeChosen, because onChangeBagNum then empties the slots that they
  // read.
  for (auto& slot : equipItemList_) {
    if (slot.food.entry)
      flyItem(*this, slot.food.entry, slot.place->toWorld({}), furnace_->toWorld({}), kSlotScale, 0, 0.3f);
  }
  list_->removeChosen();
  onChangeBagNum();
  // Keeps taps away until the rewards appear.
  blocker_ = MMAloneLayer::create();
  blocker_->show();
  playEffect(*furnace_, "forge_start", "effect", {}, 2);
  // The second effect starts after 0.5 seconds and the rewards come 0.7 later, 1.2 in all. The
  // prizes are captured by value, as the reply need not live that long.
  runAction(act::sequence({act::delay(0.5f), act::call([this] { playEffect(*furnace_, "forge_end", "effect", {}, 2); }),
                           act::delay(0.7f), act::call([this, prizes = reply.prizes()] {
                             blocker_->dispose();
                             auto panel = showRewards(prizes, this);
                             setCheckButton(kOkStep, &panel->sureBtn(), UI_ARTIFACT_COMPOSE);
                             g_newGuideManager->check(kOkStep);
                           })}));
}

}  // namespace zaro
