/*
 * Shows the training ground from g_trainCache->state and turns taps into requests. showGround is
 * the hub: it rebuilds the scroll column or the slots when their make-up has changed, then gives
 * each slot the server told of to its cell. Cells call back into askToOpen, askToRaise, pickUnit
 * or use_, while a scroll's block calls onItem, which chooses it or sells more. choose keeps use_,
 * the lights and the lesson's pointer in step, so a change of scroll has to go through it. Changed
 * slots come back through the cache and TRAIN_TOLD, not from the replies here.
 */
#include "features/training/train_ui.h"

#include "base/time_util.h"
#include "engine/action.h"
#include "features/training/help_story.h"
#include "features/training/hero_selector.h"
#include "features/training/train_cache.h"
#include "model/role_data.h"
#include "proto/refusals.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/open/training_open.h"
#include "shell/shortage.h"
#include "tables/training.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/guide_button.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

constexpr const char* kHints[] = {"m00338", "m00332", "m00333", "m00334"};
constexpr float kHintStays = 10;  // seconds
// The first two steps share one target, the button of a free slot; the other two point at a scroll
// and at a unit in training.
constexpr int kFreeSlotSteps[] = {11201, 11206}, kItemStep = 11204, kUseStep = 11205;

void TrainUI::ctor(const OpenArgs& data) {
  TimeUtil timed;
  BaseUI::ctor(data, {.background = "Trainbg",
                      .backgroundSize = g_gameManager->winSize,
                      .cornerTitle = getTxt("m00300"),
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true});
  float middle = width() / 2;
  list_ = createListView(middle - 470, 86, 2 * TrainCell::kSize.width + 16, height() - 174);
  // Two cells side by side, each with 8 to spare, fill exactly the 2 * kSize.width + 16 that the
  // list is wide. Change one and the other must follow.
  list_->setCellSize({TrainCell::kSize.width + 8, TrainCell::kSize.height + 6});
  list_->setRowNum(2);
  addChild(list_);
  column_ = add_img(g_load_ui + "train_speed_up_bg.png", "", middle + 384, 86 + (height() - 174) / 2, this);
  hint_ = add_txt(22, "", middle - 100, 46, this, {.color = C3_WHITE2});
  nextHint();
  schedule([this] { nextHint(); }, kHintStays);
  addEventListener(TRAIN_TOLD, this, &TrainUI::onTold);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &TrainUI::onItems);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &TrainUI::onPlayer);
  // What the cache still holds is shown at once, and not as news. Without it the screen stays
  // without slots until TRAIN_TOLD comes; ask is told which of the two it is.
  auto& ground = g_trainCache->state;
  if (ground) showGround(false);
  ground.ask({}, bool(ground));
  proto::TrainInfoReq visit;  // tells who has helped, once
  visit.set_op(proto::TrainInfoReq::SCREEN_OPENED);
  g_socketManager->request<proto::TrainInfoRes>(visit, this,
                                                [](const proto::TrainInfoRes& news) { tellHelp(news.logs()); }, {},
                                                {.noWait = true, .safeToRepeat = true});
  // Sets off update, which hands each frame to use_.
  scheduleUpdate();
}

// The first call finds hintIndex_ at 0 and sets the text at once; later ones change it between
// fading out and in, while nobody can see it. The index only grows, and the remainder wraps it: 4
// % 4 is 0, the first hint again.
void TrainUI::nextHint() {
  auto next = [this] { hint_->setText(getTxt(kHints[hintIndex_++ % int(std::size(kHints))])); };
  if (hintIndex_ == 0) return next();
  hint_->runAction(act::sequence({act::fadeOut(1), act::call(next), act::fadeIn(1)}));
}

void TrainUI::onTold() {
  // use_ hears first, because showGround then asks it for the exp of each slot.
  use_.told();
  showGround(true);
}

void TrainUI::onPlayer(const FieldChanges& changes) {
  if (changes.has("vip")) {  // more slots can be had
    // No count of slots is -1, so the next showGround is bound to rebuild them, whether that is
    // the one below or, with an empty cache, a later one.
    open_ = -1;
    if (g_trainCache->state) showGround(false);
  }
  // Runs for any change of the player, and after the rebuild, so that it reaches the new cells.
  for (auto& cell : cells_) cell->markPrice();
}

// Needs a state in the cache, which it dereferences. With `news` false the cells are told that
// this is no fresh answer.
void TrainUI::showGround(bool news) {
  auto& now = *g_trainCache->state;
  // Compares the item numbers in their order; the same scrolls in another order are built anew
  // too.
  if (!std::ranges::equal(blocks_, now.items(), {}, [](auto& block) { return block->item(); })) showItems(now.items());
  // Only the number of slots counts here. A slot that was raised or got another unit keeps its
  // cell and is brought up to date by setSlot below.
  if (open_ != now.trains_size()) showSlots(now.trains());
  // Cells don't stand in the server's order, so each slot looks for its own by entry. Cells of
  // slots that the server hasn't told of stay as they were built.
  for (auto& slot : now.trains()) {
    for (auto& cell : cells_) {
      if (cell->entry() == slot.train()) {
        cell->setSlot(slot, use_.exp(slot.train()), news);
        cell->light(use_.chosen() != nullptr);
      }
    }
  }
  pointAtFreeSlot();
}

// For the lesson. The player may have filled some before it came.
void TrainUI::pointAtFreeSlot() {
  // Runs after each showGround, as the buttons may be new by then. The first cell that has such a
  // button gets both steps, and both are set before either is checked.
  for (auto& cell : cells_) {
    if (auto* add = cell->childByName<MMSButton>("selected_hero_click_" + toText(cell->entry()))) {
      for (int step : kFreeSlotSteps) setCheckButton(step, add, UI_Train);
      for (int step : kFreeSlotSteps) g_newGuideManager->check(step);
      return;
    }
  }
}

// --- the slots

// Those of the nobility come first, the highest before all, then the others; the next one that can't be had yet is
// offered as well.
void TrainUI::showSlots(const google::protobuf::RepeatedPtrField<proto::TrainSlot>& slots) {
  open_ = slots.size();
  // Must come before the cells go: it clears the lesson's point, whose callback holds a bare
  // pointer to one of them.
  choose(nullptr);
  cells_.clear();
  // The order is that of the fields of Handlers: open, raise, pick a unit, then the four stages of
  // using a scroll, which go straight to use_.
  TrainCell::Handlers handlers{[this](TrainCell& cell, MMSButton& button) { askToOpen(cell, button); },
                               [this](TrainCell& cell, MMSButton& button) { askToRaise(cell, button); },
                               [this](TrainCell& cell) { pickUnit(cell); },
                               [this](TrainCell& cell) { use_.begin(cell); },
                               [this](TrainCell& cell) { use_.rest(cell); },
                               [this](TrainCell& cell, bool tapped) { use_.end(cell, tapped); },
                               [this] { use_.giveUp(); }};
  bool offered = false;
  for (auto& row : g_dataManager->getWholeTable("train_info")) {
    auto slot = std::ranges::find_if(slots, [&](auto& slot) { return slot.train() == row.integer("entry"); });
    const proto::TrainSlot* known = slot == slots.end() ? nullptr : &*slot;
    auto cell = make<TrainCell>(row, known, false, handlers);
    // A cell knows its type only once it is built, so the one to be offered is made twice.
    // exchange stands last and is reached only by a locked slot outside the nobility: with 4 and 5
    // both locked, 4 takes the offer and 5 stays plain.
    if (cell->type() == TrainCell::Locked && !isNobleSlot(row) && !std::exchange(offered, true))
      cell = make<TrainCell>(row, known, true, handlers);
    // Putting each one at the front turns the table's order round: 7 and then 8 gives 8, 7. Noble
    // slots that aren't had yet stay in table order among the others.
    if (known && isNobleSlot(row)) cells_.insert(cells_.begin(), cell);
    else cells_.push_back(cell);
  }
  // Read before the reload and set again after it, so that the player stays where he was in the
  // list.
  float percent = list_->percent();
  list_->reloadByData(
      cells_, [](const Ref<TrainCell>& cell, int) { return cell; }, false);
  list_->scrollToPercent(percent);
}

static Ref<Node> createQuestion(const std::vector<std::vector<ContentItem>>& lines) {
  auto box = make<MMNode>();
  // The lines stand 44 apart around the middle of the box: two at 22 and -22, three at 44, 0 and
  // -44.
  float y = 44 * float(lines.size() - 1) / 2;
  for (auto& items : lines) {
    auto line = createContentNode(items);
    line->setAnchor(0.5f, 0.5f);
    line->setPosition(0, y);
    box->addChild(line);
    y -= 44;
  }
  return box;
}

// `quality` is the one to be paid for: the present one when a slot is opened, the next one when it
// is raised.
static std::vector<ContentItem> priceLine(const char* before, const TrainCell& cell, const Row& quality) {
  return {{.text = getTxt(before)},
          {.text = toText(cell.entry()), .color = C3_YELLOW_GOLD},
          {.text = getTxt("m00308"), .gap = 4},
          {.picture = g_load_ui + "task_diamond.png", .scale = 0.7f, .gap = 4},
          {.text = quality.text("diamond"), .color = C3_YELLOW_GOLD}};
}

void TrainUI::askToOpen(TrainCell& cell, MMSButton& button) {
  if (g_roleData->player.vip < g_dataManager->getRow("train_info", cell.entry(), "entry").integer("vip_need")) {
    // The alert's button leads to the charge screen, so where isFunctionBlack reports that
    // function a plain message takes its place.
    if (g_roleData->isFunctionBlack(FunctionType::CHARGE_TYPE)) {
      g_alertManager->popupMsg(getTxt("all10002"));
      return;
    }
    MMAlert::show(
        getTxt("m00303"),
        {.ok = [] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); }, .isCancel = true, .target = this});
    return;
  }
  Row first = cell.quality();
  // The question is put only if canPay agrees; the same holds for askToRaise.
  if (canPay(COST_CASH_TYPE, first.integer("diamond")))
    askToBuy(cell.entry(), createQuestion({priceLine("m00311", cell, first), {{.text = getTxt("m00312")}}}), button);
}

// Only for a cell that has a slot, since the quality is read from cell.slot(). quality(1) is one
// step above the present one.
void TrainUI::askToRaise(TrainCell& cell, MMSButton& button) {
  Row next = cell.quality(1);
  if (!canPay(COST_CASH_TYPE, next.integer("diamond"))) return;
  Row more = g_dataManager->getTableByConTwo("train_level_xp", "level", g_roleData->player.level, "quality",
                                             cell.slot()->quality());
  auto hourly = [&](const Row& quality) {
    return toText(int64_t(trainedInAnHour(quality, more, g_dataManager->getVariableInt("TRAIN_MIN_DURATION"))));
  };
  askToBuy(
      cell.entry(),
      createQuestion({priceLine("m00306", cell, next),
                      {{.text = getTxt("m00309", hourly(cell.quality()))}, {.text = hourly(next), .color = C3_GREEN}},
                      {{.text = getTxt("m00310")}}}),
      button);
}

// The question closes with the slot's button, which is made anew when the slot, and so the price, has changed.
void TrainUI::askToBuy(int slot, const Ref<Node>& question, MMSButton& button) {
  // Looks the cell up by the entry in the reply instead of keeping it, because the cells may have
  // been rebuilt while the request was out.
  auto done = [this](const proto::TrainUpgradeRes& reply) {
    g_mediaManager->playEffect("train_unlock");
    for (auto& cell : cells_) {
      if (cell->entry() == reply.train().train()) {
        playEffect(*cell, "train_icon_effect", "effect", {TrainCell::kSize.width / 2, TrainCell::kSize.height / 2}, 10)
            ->setScale(2);
      }
    }
  };
  // Holds the button by reference, which is good only while it lives. That is why the alert's
  // target has to be the button and not the screen.
  auto buy = [this, slot, done, &button] {
    proto::TrainUpgradeReq request;
    request.set_train(slot);
    spend<proto::TrainUpgradeRes>(button, request, this, done);
  };
  MMAlert::show(question, {.ok = buy, .isCancel = true, .target = &button});
}

void TrainUI::pickUnit(TrainCell& cell) {
  // Copies of the slots that have a unit in them; a refer_id of 0 means an empty one.
  std::vector<proto::TrainSlot> training;
  for (auto& other : cells_)
    if (other->slot() && other->slot()->refer_id()) training.push_back(*other->slot());
  // The callback has to exist before the selector it closes, so it gets a box that is filled
  // afterwards. The box holds it weakly, or selector and callback would keep each other alive.
  auto box = std::make_shared<Weak<HeroSelector>>();
  // Holds the cell by Ref, so that its entry can still be read if showSlots has dropped it in the
  // meantime.
  auto choose = [this, box, cell = Ref<TrainCell>(&cell)](const HeroSelector::Choice& choice) {
    proto::TrainUseReq request;
    request.set_train(cell->entry());
    request.set_op(choice.leaves ? proto::TrainUseReq::TAKE_OUT : proto::TrainUseReq::PUT_IN);
    request.set_refer_id(choice.entry);
    request.set_refer_type(int(choice.kind));
    // Two refusals have their own words, others take theirs from the error table, and a failure
    // with status 0 says nothing here.
    auto refused = [](const RequestFailure& failure) {
      if (failure.status == refusal::kSlotTaken || failure.status == refusal::kInTraining) {
        g_alertManager->floatMsg(getTxt(failure.status == refusal::kSlotTaken ? "m00301" : "m00302"));
      } else if (failure.status) {
        g_alertManager->floatMsg(g_dataManager->getErrorMessage(failure.status).content, C3_YELLOW);
      }
    };
    g_socketManager->request<proto::TrainUseRes>(request, this,
                                                 [](const proto::TrainUseRes&) { g_newGuideManager->check(kItemStep); },
                                                 refused, {.ownErrors = true});
    // Closes without waiting for the answer; a refusal is then told over the training ground.
    if (*box) (*box)->close();
  };
  auto selector = make<HeroSelector>(*cell.slot(), training, choose);
  *box = selector;
  // The list takes the whole height.
  g_uiLayer->setPlayerInfoVisible(false);
  // The title and the hint come back in onClosed below, so whatever else is hidden here needs its
  // way back there.
  setVisibleBackBtn(false);
  cornerTitle_->setVisible(false);
  hint_->setVisible(false);
  selector->onClosed([this] {
    cornerTitle_->setVisible(true);
    hint_->setVisible(true);
    show();
  });
  selector->show(*this);
}

// --- scrolls

void TrainUI::showItems(const google::protobuf::RepeatedField<int32_t>& items) {
  // The chosen scroll is one of the blocks about to go, so the choice is dropped before them.
  choose(nullptr);
  column_->removeAllChildren();
  blocks_.clear();
  for (int item : items) {
    auto block = make<TrainBlock>(item, [this](TrainBlock& block) { onItem(block); });
    // Counts the blocks so far, before this one is added: 75, 197, 319 and so on.
    block->setPosition(column_->width() / 2, 75 + 122 * float(blocks_.size()));
    column_->addChild(block);
    blocks_.push_back(block);
  }
  if (!blocks_.empty())
    setCheckButton(kItemStep, blocks_[0]->childByName<MMSButton>("train_item_" + toText(items[0])), UI_Train);
}

void TrainUI::onItem(TrainBlock& block) {
  // A second tap on the chosen scroll puts it away.
  if (block.count() > 0) return choose(&block == use_.chosen() ? nullptr : &block);
  Row goods = block.shopInfo();
  if (!goods) return;
  if (g_roleData->player.level < goods.integer("min_level")) {
    g_alertManager->popupMsg(getTxt("m00337", goods.integer("min_level")), C3_YELLOW);
    return;
  }
  // The block is held weakly, as showItems may replace it while the panel is open. A scroll chosen
  // in the meantime isn't pushed aside by the purchase.
  make<TrainBuyItemPanel>(goods, [this, block = Weak<TrainBlock>(&block)] {
    if (!use_.chosen()) bought_ = block;
    chooseBought();
  })->show(*this);
}

// The bag may hear of the bought scrolls only after the purchase is answered.
void TrainUI::chooseBought() {
  // With the count still 0, bought_ stays and onItems tries again. Once it succeeds, choose clears
  // bought_, so a purchase chooses its scroll once.
  if (bought_ && bought_->count() > 0) choose(bought_.get());
}

void TrainUI::choose(TrainBlock* block) {
  // Any choice, even that of none, ends the wait for a purchase.
  bought_ = nullptr;
  // Compared before use_.choose below, which would make both the same; a repeated choice brings no
  // message.
  if (block && block != use_.chosen())
    g_alertManager->popupMsg(getTxt("m00305"))->setPosition(g_gameManager->hSceneWidth, 120);
  // The first two blocks count as common. A block that isn't null is one of blocks_, so there is a
  // first one to compare with.
  bool common = block && (block == blocks_[0].get() || (blocks_.size() > 1 && block == blocks_[1].get()));
  use_.choose(block, common);
  for (auto& other : blocks_) other->light(other.get() == block);
  for (auto& cell : cells_) cell->light(block != nullptr);
  auto training = std::ranges::find_if(cells_, [](auto& cell) { return cell->type() == TrainCell::Training; });
  // The step needs both a scroll and a unit in training; without either, an older point must not
  // stay.
  if (!block || training == cells_.end()) return g_newGuideManager->clearPoint(kUseStep);
  Node* unit = (*training)->childByName("train_unit_" + toText((*training)->entry()));
  // Does what a tap does: begin, then end with `tapped` true.
  g_newGuideManager->setCheckPoint(kUseStep, unit, UI_Train, [this, cell = training->get()] {
    use_.begin(*cell);
    use_.end(*cell, true);
  });
  g_newGuideManager->check(kUseStep);
}

// use_ calls this as well, so the numbers follow the scrolls before the bag does: with 3 under way
// for an item, its block gets 3.
void TrainUI::showCounts() {
  for (auto& block : blocks_) block->refresh(use_.items(block->item()));
}

void TrainUI::onItems(const ItemChange&) {
  showCounts();
  // Takes no awaited purchase with it: onItem sets bought_ only while nothing is chosen, and
  // choose clears it.
  if (use_.chosen() && use_.chosen()->count() <= 0) choose(nullptr);
  chooseBought();
}

}  // namespace zaro
