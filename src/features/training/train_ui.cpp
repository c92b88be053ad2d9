#include "features/training/train_ui.h"

#include "engine/action.h"
#include "engine/engine.h"
#include "features/training/hero_selector.h"
#include "features/training/train_cache.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/guide/story_manager.h"
#include "shell/screen_names.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/guide_button.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

constexpr const char* kHints[] = {"m00338", "m00332", "m00333", "m00334"};
constexpr float kHintStays = 10, kRest = 1.5f;  // seconds
constexpr int kNobleSlot = 2;
constexpr int kSlotTaken = 329217, kInTraining = 329218;  // refusals with texts of their own
constexpr int kFirstSlotSteps[] = {11201, 11206}, kItemStep = 11204, kUseStep = 11205;

void TrainUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "Trainbg",
                      .backgroundSize = g_gameManager->winSize,
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true});
  float middle = width() / 2;
  auto title = add_img(g_load_ui + "train_title_bg.png", "", 226, height() - 44, this);
  title->setScale(0.75f);
  title->addChild(createMMLabel(getTxt("m00300"), 34, {title->width() / 2, title->height() / 2}));
  list_ = createListView(middle - 470, 86, 2 * TrainCell::kSize.width + 16, height() - 174);
  list_->setCellSize({TrainCell::kSize.width + 8, TrainCell::kSize.height + 6});
  list_->setRowNum(2);
  addChild(list_);
  column_ = add_img(g_load_ui + "train_speed_up_bg.png", "", middle + 384, 86 + (height() - 174) / 2, this);
  hint_ = add_txt(22, "", middle - 100, 46, this, {.color = C3_WHITE2});
  nextHint();
  schedule([this] { nextHint(); }, kHintStays);
  addEventListener(TRAIN_TOLD, this, &TrainUI::onTold);
  if (g_trainCache->state) onTold();
  else g_trainCache->state.ask();
  proto::TrainInfoReq visit;  // tells who has helped, once
  visit.set_op(2);
  g_socketManager->request<proto::TrainInfoRes>(visit, this,
                                                [this](const proto::TrainInfoRes& news) { playStory(news.logs()); });
  scheduleUpdate();
}

void TrainUI::nextHint() {
  auto next = [this] { hint_->setText(getTxt(kHints[hintIndex_++ % int(std::size(kHints))])); };
  if (hintIndex_ == 0) return next();
  hint_->runAction(act::sequence({act::fadeOut(1), act::call(next), act::fadeIn(1)}));
}

void TrainUI::onTold() {
  auto& now = *g_trainCache->state;
  if (blocks_.empty()) showItems(now.items());
  if (open_ != now.trains_size()) showSlots(now.trains());
  for (auto& slot : now.trains())
    for (auto& cell : cells_)
      if (cell->entry() == slot.train()) cell->setSlot(slot), cell->showNews(), cell->light(chosen_ != nullptr);
}

// --- the slots

// Those of the nobility come first, the highest before all, then the others; the next one that can't be had yet is
// offered as well.
void TrainUI::showSlots(const google::protobuf::RepeatedPtrField<proto::TrainSlot>& slots) {
  open_ = slots.size();
  choose(nullptr);
  held_ = nullptr;
  cells_.clear();
  TrainCell::Handlers handlers{[this](TrainCell& cell) { askToOpen(cell); },
                               [this](TrainCell& cell) { askToRaise(cell); },
                               [this](TrainCell& cell) { pickUnit(cell); },
                               [this](TrainCell& cell, TouchPhase phase) { onSlotTouch(cell, phase); }};
  bool offered = false;
  for (auto& row : g_dataManager->getWholeTable("train_info")) {
    auto slot = std::ranges::find_if(slots, [&](auto& slot) { return slot.train() == row.integer("entry"); });
    const proto::TrainSlot* known = slot == slots.end() ? nullptr : &*slot;
    auto cell = make<TrainCell>(row, known, false, handlers);
    if (cell->type() == TrainCell::Locked && row.integer("train_type") != kNobleSlot && !std::exchange(offered, true))
      cell = make<TrainCell>(row, known, true, handlers);
    if (known && row.integer("train_type") == kNobleSlot) cells_.insert(cells_.begin(), cell);
    else cells_.push_back(cell);
  }
  list_->reloadByData(
      cells_, [](const Ref<TrainCell>& cell, int) { return cell; }, false);
  for (size_t i = 0; i < 2 && i < cells_.size(); ++i)
    if (auto* add = cells_[i]->childByName<MMSButton>("selected_hero_click_" + toText(int64_t(cells_[i]->entry()))))
      setCheckButton(kFirstSlotSteps[i], add, UI_Train);
  for (int step : {11215, 11201, 11206}) g_newGuideManager->check(step);
}

static Ref<Node> createQuestion(const std::vector<std::vector<ContentItem>>& lines) {
  auto box = make<MMNode>();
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

static std::vector<ContentItem> priceLine(const char* before, const TrainCell& cell, const Row& quality) {
  return {{.text = getTxt(before)},
          {.text = toText(int64_t(cell.entry())), .color = C3_YELLOW},
          {.text = getTxt("m00308"), .gap = 4},
          {.picture = g_load_ui + "task_diamond.png", .scale = 0.7f, .gap = 4},
          {.text = quality.text("diamond"), .color = C3_YELLOW}};
}

void TrainUI::askToOpen(TrainCell& cell) {
  if (g_roleData->player.vip < g_dataManager->getRow("train_info", cell.entry(), "entry").integer("vip_need")) {
    if (g_roleData->isFunctionBlack(FunctionType::CHARGE_TYPE))
      return void(g_alertManager->popupMsg(getTxt("all10002")));
    MMAlert::show(getTxt("m00303"),
                  {.ok = [] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); }, .isCancel = true});
    return;
  }
  MMAlert::show(createQuestion({priceLine("m00311", cell, cell.quality()), {{.text = getTxt("m00312")}}}),
                {.ok = [this, cell = Ref<TrainCell>(&cell)] { buySlot(*cell); }, .isCancel = true, .target = &cell});
}

void TrainUI::askToRaise(TrainCell& cell) {
  Row more = g_dataManager->getTableByConTwo("train_level_xp", "level", g_roleData->player.level, "quality",
                                             cell.slot()->quality());
  auto hourly = [&](const Row& quality) {
    double period = std::max(1.0, g_dataManager->getVariableNumber("TRAIN_MIN_DURATION"));
    return toText(int64_t(quality.number("exp_up") * 3600 / period * (1 + more.number("rate")) + more.number("base")));
  };
  MMAlert::show(createQuestion({priceLine("m00306", cell, cell.quality(1)),
                                {{.text = getTxt("m00309", hourly(cell.quality()))},
                                 {.text = hourly(cell.quality(1)), .color = C3_GREEN}},
                                {{.text = getTxt("m00310")}}}),
                {.ok = [this, cell = Ref<TrainCell>(&cell)] { buySlot(*cell); }, .isCancel = true, .target = &cell});
}

void TrainUI::buySlot(TrainCell& cell) {
  proto::TrainUpgradeReq request;
  request.set_train(cell.entry());
  g_socketManager->request<proto::TrainUpgradeRes>(request, this, [this](const proto::TrainUpgradeRes& reply) {
    g_mediaManager->playEffect("train_unlock");
    for (auto& cell : cells_)
      if (cell->entry() == reply.train().train())
        playEffect(*cell, "train_icon_effect", "effect", {TrainCell::kSize.width / 2, TrainCell::kSize.height / 2}, 10)
            ->setScale(2);
  });
}

void TrainUI::pickUnit(TrainCell& cell) {
  std::vector<proto::TrainSlot> training;
  for (auto& other : cells_)
    if (other->slot() && other->slot()->refer_id()) training.push_back(*other->slot());
  auto box = std::make_shared<Weak<HeroSelector>>();
  auto choose = [this, box, cell = Ref<TrainCell>(&cell)](const HeroSelector::Choice& choice) {
    proto::TrainUseReq request;
    request.set_train(cell->entry());
    request.set_op(choice.leaves ? 2 : 1);
    request.set_refer_id(choice.entry);
    request.set_refer_type(int(choice.kind));
    auto refused = [](const RequestFailure& failure) {
      if (failure.status == kSlotTaken || failure.status == kInTraining)
        g_alertManager->floatMsg(getTxt(failure.status == kSlotTaken ? "m00301" : "m00302"));
      else if (failure.status)
        g_alertManager->floatMsg(g_dataManager->getErrorMessage(failure.status).content, C3_YELLOW);
    };
    g_socketManager->request<proto::TrainUseRes>(request, this,
                                                 [](const proto::TrainUseRes&) { g_newGuideManager->check(kItemStep); },
                                                 refused, {.ownErrors = true});
    if (*box) (*box)->close();
  };
  auto selector = make<HeroSelector>(*cell.slot(), training, choose);
  *box = selector;
  // The list takes the whole height.
  g_uiLayer->setPlayerInfoVisible(false);
  setVisibleBackBtn(false);
  selector->onClosed([this] { show(); });
  selector->show(*this);
}

// --- scrolls

void TrainUI::showItems(const google::protobuf::RepeatedField<int32_t>& items) {
  choose(nullptr);
  column_->removeAllChildren();
  blocks_.clear();
  for (int item : items) {
    auto block = make<TrainBlock>(item, [this](TrainBlock& block) { onItem(block); });
    block->setPosition(column_->width() / 2, 75 + 122 * float(blocks_.size()));
    column_->addChild(block);
    blocks_.push_back(block);
  }
  if (!blocks_.empty())
    setCheckButton(kItemStep, blocks_[0]->childByName<MMSButton>("train_item_" + toText(int64_t(items[0]))), UI_Train);
}

void TrainUI::onItem(TrainBlock& block) {
  if (block.count() > 0) return choose(&block == chosen_ ? nullptr : &block);
  Row goods = block.shopInfo();
  if (!goods) return;
  if (g_roleData->player.level < goods.integer("min_level"))
    return void(g_alertManager->popupMsg(getTxt("m00337", goods.integer("min_level")), C3_YELLOW));
  make<TrainBuyItemPanel>(goods)->show(*this);
}

void TrainUI::choose(TrainBlock* block) {
  if (block && block != chosen_)
    g_alertManager->popupMsg(getTxt("m00305"))->setPosition(g_gameManager->hSceneWidth, 120);
  chosen_ = block;
  for (auto& other : blocks_) other->light(other.get() == block);
  for (auto& cell : cells_) cell->light(block != nullptr);
  auto training = std::ranges::find_if(cells_, [](auto& cell) { return cell->type() == TrainCell::Training; });
  if (!block || training == cells_.end()) return;
  Node* unit = (*training)->childByName("train_unit_" + toText(int64_t((*training)->entry())));
  g_newGuideManager->setCheckPoint(kUseStep, unit, UI_Train, [this, cell = training->get()] {
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) onSlotTouch(*cell, phase);
  });
  g_newGuideManager->check(kUseStep);
}

int64_t TrainUI::expOf(const TrainCell& cell, int64_t items) const {
  return int64_t(double(items * chosen_->exp()) * cell.quality().number("effect"));
}

// A tap uses one scroll; a finger that rests uses more and more of them.
void TrainUI::onSlotTouch(TrainCell& cell, TouchPhase phase) {
  if (phase == TouchPhase::Began) {
    held_ = nullptr;
    if (!chosen_ || cell.type() != TrainCell::Training) return;
    if (chosen_->count() <= 0) {
      g_alertManager->floatMsg(getTxt("m00304"));
      g_mediaManager->playEffect("train_no_prop");
      return;
    }
    held_ = &cell;
    rests_ = engine().scheduler().after(kRest, [this] {
      list_->setScrollEnabled(false);
      bool common = chosen_ == blocks_[0].get() || (blocks_.size() > 1 && chosen_ == blocks_[1].get());
      counter_.emplace(chosen_->count(), common);
    });
    return;
  }
  if (phase == TouchPhase::Moved || !held_) return;
  int64_t used = counter_ ? counter_->used() : phase == TouchPhase::Ended ? 1 : 0;
  if (!counter_ && used) cell.preview(expOf(cell, 1), 1);
  rests_.cancel();
  counter_.reset();
  list_->setScrollEnabled(true);
  cell.endPreview();
  held_ = nullptr;
  if (used > 0) useItems(cell, used);
}

void TrainUI::update(float) {
  if (!counter_ || !held_ || !chosen_) return;
  if (counter_->isEmpty() || !held_->mayLearn()) return;
  if (int64_t more = counter_->step()) {
    held_->preview(expOf(*held_, more), counter_->used());
    chosen_->refresh(counter_->used());
    if (counter_->isEmpty()) g_alertManager->popupMsg(getTxt("m00304"));
  }
}

void TrainUI::useItems(TrainCell& cell, int64_t amount) {
  proto::TrainItemReq request;
  request.set_item(chosen_->item());
  request.set_train(cell.entry());
  request.set_amount(int(amount));
  g_socketManager->request<proto::TrainItemRes>(request, this, {}, {}, {.noWait = true});
}

// --- who has helped

// Guild members who trained the player's units say so, and are thanked.
void TrainUI::playStory(const google::protobuf::RepeatedPtrField<proto::TrainLog>& logs) {
  auto portrait = [](int64_t avatar, int64_t type) {
    Row row = g_dataManager->getTableByConTwo("head_half_relation", "player_head_icon_id", avatar, "type", type);
    return row ? row.text("player_half_icon_id") : "10110";
  };
  const ClientPlayer& player = g_roleData->player;
  std::vector<TalkRow> talks;
  for (auto& log : logs) {
    ClientAngel* angel = log.trainee_refer_type() == int(UnitKind::Angel)
                             ? g_roleData->getAngelByEntry(log.trainee_refer_id())
                             : nullptr;
    std::string unit = log.trainee_refer_type() == int(UnitKind::Hero) ? RoleData::getHeroName(log.trainee_refer_id())
                       : angel                                         ? angel->info.text("name")
                                                                       : "";
    bool first = randomBetween(0, 1);
    talks.push_back({.url = portrait(log.trainer_avatar(), log.trainer_avatar_type()),
                     .name = log.trainer_name(),
                     .talk = getTxt(first ? "m00339" : "m00340", unit, log.addxp()),
                     .right = true,
                     .time = 1.f});
    talks.push_back({.url = portrait(player.avatar, player.avatar_type),
                     .name = player.nickname,
                     .talk = getTxt(first ? "m00341" : "m00342"),
                     .time = 1.f,
                     .last = 1});
  }
  if (!talks.empty()) g_storyManager->show(std::move(talks));
}

}  // namespace zaro
