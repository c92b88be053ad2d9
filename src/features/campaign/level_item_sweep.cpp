/*
 * Lets the player pick a hero and sweep, for tickets, the stages that drop this hero's stones.
 * choose puts the hero's row into info_, from which the panel on the right draws head, stone count
 * and stage list. A tap on a stage runs through sweep's conditions, then askTimes for the number,
 * then request, which sends it. Item changes refresh tickets and stones, STAGES_TOLD rewrites the
 * rows of the list in place.
 */
#include "features/campaign/level_item_sweep.h"

#include <algorithm>
#include <tuple>

#include "engine/action.h"
#include "features/campaign/campaign_requests.h"
#include "features/campaign/des_sweep_alert.h"
#include "features/campaign/level_selector.h"
#include "proto/campaign.pb.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/level_open.h"
#include "shell/stage_row.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/portrait.h"

namespace zaro {
namespace {

constexpr Size kWindow{1190, 600}, kPanel{440, 545};
constexpr float kHeroCell = 160;
constexpr int kManyTimes = 3;

int limit() { return int(g_dataManager->getVariableInt("CLEAN_ELITE_TIMES_LIMIT")); }

std::string ticketPicture() { return dropPicture({ITEM_TYPE, kSweepTicket}); }

int sweepsLeft(int stage) {
  const ClientLevel* level = g_roleData->getLevelInfoByEntry(stage);
  // A stage without a record of the player has the full number left.
  return limit() - (level ? level->clean_elite_count : 0);
}

// How things are with a stage that drops the stones of the hero shown.
void describe(StageRow& row, const Row& stage) {
  int entry = int(stage.integer("entry")), left = sweepsLeft(entry);
  // The first reason that applies wins: a bar on the stage, then fewer than three stars, and only
  // then whether any sweeps are left.
  auto state = [&]() -> StageRow::Note {
    if (auto bar = stageBar(stage, true)) return {bar->note, C3_RED1};
    if (g_levelManager->getLevelByID(entry)->star < 3) return {getTxt("x03049"), C3_RED1};
    return {getTxt(left > 0 ? "x03041" : "x03054"), C3_GREEN_2};
  };
  row.say(state(), {toText(left) + "/" + toText(limit()), left > 0 ? C3_GREEN_2 : C3_RED1});
  // Goes by the player's level alone: a row may be barred for another reason and still be white.
  row.setColor(g_roleData->player.level < stage.integer("unlock_level") ? C3_DARK : C3_WHITE);
}

}  // namespace

void LevelItemSweep::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "",
                      .backgroundSize = kWindow,
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .alwaysOpen = true,
                      .resources = {true, true, false, false, false}});
  showMask(true);
  // At least one ticket a sweep, even if the setting is zero; the price also multiplies the amount
  // that request sends.
  price_ = std::max<int64_t>(1, g_dataManager->getVariableInt("CLEAN_ELITE_ITEM_NUM_EVERYTIME"));
  addChild(createMMLabel(getTxt("x03040"), 30, {360, kWindow.height - 44}, {.color = C3_YELLOW_GOLD}));
  addHeroes();
  tickets_ = createMMLabel("", 26, {kWindow.width - 40, kWindow.height - 44}, {.anchor = {1, 0.5f}});
  addChild(tickets_);
  // The 0 is provisional: showTickets places the picture as soon as the width of the text is
  // known.
  ticket_ = createSprite(ticketPicture(), 0, kWindow.height - 44);
  ticket_->setScale(0.42f);
  addChild(ticket_);
  showTickets();
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &LevelItemSweep::onItemChange);
  addEventListener(STAGES_TOLD, this, &LevelItemSweep::onTold);
}

void LevelItemSweep::onItemChange(const ItemChange&) {
  // The event's content isn't looked at, as tickets and stones may both have changed. showStones
  // does nothing while no hero is chosen.
  showTickets();
  showStones();
}

void LevelItemSweep::onTold() {
  // Rows and paths_ share their index, because showStages fills the list from paths_. A row that
  // the list doesn't hold gives null and is passed over.
  for (int i = 0; i < int(paths_.size()); ++i)
    if (auto* row = stages_->cell<StageRow>(i)) describe(*row, paths_[size_t(i)].stageVo);
}

// --- the heroes: those who can still rise, then those to be summoned, then those who have all their stars

void LevelItemSweep::addHeroes() {
  std::vector<Row> order;
  // Tuples compare from left to right, the group first. Quality, stars and level are negated so
  // that higher ones come first: quality 4 with 3 stars, {0, -4, -3}, stands before quality 3 with
  // 5 stars, {0, -3, -5}.
  auto rank = [](const Row& row) {
    ClientHero* hero = g_roleData->getHeroByEntry(int(row.integer("entry")));
    if (!hero) return std::tuple{1, 0, 0, 0};
    if (hero->star >= g_heroMaxStar) return std::tuple{2, 0, 0, 0};
    return std::tuple{0, -int(hero->quality), -int(hero->star), -int(hero->level)};
  };
  for (auto& row : g_dataManager->getWholeTable("hero_info")) order.push_back(row);
  // Stable, so that heroes of equal rank, such as all those not yet summoned, keep the order of
  // the table.
  std::stable_sort(order.begin(), order.end(), [&](auto& a, auto& b) { return rank(a) < rank(b); });

  heroes_ = createListView(40, 34, 4 * kHeroCell, 500);
  heroes_->setRowNum(4);
  heroes_->setCellSize({kHeroCell, kHeroCell});
  // Set before the list is filled, so that the first cell is reported here. The choice has to wait
  // for that cell, since choose hangs the frame on it.
  heroes_->onAddChildComplete(
      [this, many = order.size() > 1, first = order.empty() ? Row() : order[0]](Node& cell, int index) {
        if (index == 0 && many) choose(first, cell);
      });
  addChild(heroes_, 1);
  heroes_->reloadByData(order, [this](const Row& row, int) {
    auto cell = make<MMNode>();
    cell->setContentSize({kHeroCell, kHeroCell});
    int entry = int(row.integer("entry"));
    ClientHero* hero = g_roleData->getHeroByEntry(entry);
    auto button = createTransparentButton(kHeroCell / 2, kHeroCell / 2, 130, 140);
    button->setName("hero_" + toText(entry));
    // The row is copied, as the tap comes long after this loop. The cell is held by a plain
    // pointer: a Ref would let the cell own itself through its button, and it would never be
    // freed.
    button->setOnClickHandlerWithSound([this, row, cell = cell.get()] { choose(row, *cell); });
    auto icon = make<MMHeroItem>(hero ? HeroFace(*hero) : HeroFace(entry));
    icon->setPosition(65, 70);
    if (hero) icon->showLevel(int(hero->level));
    else icon->setAllGray(true);
    button->addChild(icon);
    cell->addChild(button);
    return cell;
  });
}

void LevelItemSweep::choose(const Row& hero, Node& cell) {
  info_ = hero;
  if (!chosen_) {
    chosen_ = createSprite(g_load_ui + "select_frame.png");
    chosen_->setScale(1.28f);
    chosen_->runAction(act::repeatForever(act::sequence({act::fadeOut(0.7f), act::fadeIn(0.7f)})));
  }
  // One frame wanders from cell to cell. It must leave its old parent before it gets a new one,
  // and false keeps its blinking, which is started only once, alive.
  chosen_->removeFromParent(false);
  chosen_->setPosition(kHeroCell / 2, kHeroCell / 2);
  cell.addChild(chosen_, 1);
  // The panel is built at the first choice only. Later ones just change its content, without
  // sliding in again.
  if (panel_) {
    showHero();
    return showStages();
  }
  panel_ = make<MMNode>();
  panel_->setContentSize(kPanel);
  panel_->setPosition(400, 0);
  panel_->setOpacity(0);
  addChild(panel_);
  stages_ = createListView(0, 34, kPanel.width, 336);
  stages_->setCellSize({kPanel.width, StageRow::kHeight});
  panel_->addChild(stages_);
  empty_ =
      createMMLabel(getTxt("x03042"), 24, {kPanel.width / 2, 220}, {.color = C3_WHITE2, .maxWidth = kPanel.width - 20});
  empty_->setVisible(false);
  panel_->addChild(empty_);
  stones_ = make<MMProgressBar>(g_load_ui + "progress_long_bg.png", g_load_ui + "progress_long.png", 292.f, 414.f);
  panel_->addChild(stones_);
  // The head is there during the slide, the stages come when it has ended. showStages reads info_
  // only then, so a hero chosen in between is the one listed.
  showHero();
  panel_->runAction(act::sequence(
      {act::spawn({act::moveTo(0.2f, {710, 0}), act::fadeIn(0.2f)}), act::call([this] { showStages(); })}));
}

// --- the one shown

void LevelItemSweep::showHero() {
  // Only icon, badge and name are replaced; bar and list belong to the panel and stay.
  if (hero_) hero_->removeFromParent();
  hero_ = make<MMNode>();
  panel_->addChild(hero_);
  int entry = int(info_.integer("entry"));
  ClientHero* hero = g_roleData->getHeroByEntry(entry);
  auto icon = make<MMHeroItem>(hero ? HeroFace(*hero) : HeroFace(entry));
  icon->setPosition(66, 446);
  hero_->addChild(icon);
  // The number is part of the picture's name, which starts at 1 here even if the hero's type is
  // lower.
  int vocation = std::max(1, RoleData::getHeroType(entry));
  auto badge = createSprite(g_load_ui + "zaro_rolePanelUI/card/roleUICardCarrer" + toText(vocation) + ".png", 164, 468);
  badge->setScale(0.72f);
  hero_->addChild(badge);
  hero_->addChild(createMMLabel(info_.text("name"), 30, {196, 468}, {.anchor = {0, 0.5f}, .maxWidth = 230}));
  showStones();
}

void LevelItemSweep::showStones() {
  // Before the first choice there is no row, and stones_ doesn't exist yet either.
  if (!info_) return;
  int item = int(info_.integer("item"));
  int64_t need = g_roleData->getHeroNeedSoulNumHdr(item), have = g_roleData->getItemNum(item);
  // No stones needed means there is no share to show, so a text takes the place of the numbers.
  if (need <= 0) return stones_->setBarText(getTxt("d00030"));
  stones_->setPercent(have, need);
}

void LevelItemSweep::showStages() {
  // Must be set before the list is filled, and changed only together with it, because onTold pairs
  // the two by index.
  paths_ = g_dataManager->getPathAry(info_.integer("item"), ItemClass::SoulStone);
  empty_->setVisible(paths_.empty());
  stages_->reloadByData(paths_, [this](const DataManager::ItemPath& path, int) {
    const Row& stage = path.stageVo;
    // The name given here is the one by which request finds the row again.
    auto row = make<StageRow>(
        stage, kPanel.width, "sweep_" + stage.text("entry"), [this, stage] { sweep(stage); },
        path.chapterVo.text("name"));
    describe(*row, stage);
    return row;
  });
}

void LevelItemSweep::showTickets() {
  tickets_->setText(getTxt("x03051") + "  " + toText(g_roleData->getItemNum(kSweepTicket)));
  // The text is anchored at its right end, so it grows to the left and the picture has to follow:
  // with a width of 200 it stands at 1150 - 200 - 32 = 918.
  ticket_->setX(tickets_->x() - tickets_->width() - 32);
}

// --- sweeping

void LevelItemSweep::sweep(const Row& stage) {
  int entry = int(stage.integer("entry"));
  // The order decides what the player hears. A stage without stars leads to the fight before
  // tickets are counted; one with one or two stars does so only if there are enough tickets,
  // otherwise the lack of tickets comes first.
  if (auto bar = stageBar(stage, true)) return g_alertManager->floatMsg(bar->reason);
  int stars = g_levelManager->getLevelByID(entry)->star;
  if (stars == 0) return offerFight(entry);
  if (g_roleData->getItemNum(kSweepTicket) < price_) {
    auto toTrial = [this] {
      onCloseHandler();
      g_functionType->openUIById(FunctionType::HERO_TRY);
    };
    MMAlert::show(getTxt("x03043"), {.ok = toTrial, .isCancel = true, .target = this});
    return;
  }
  if (stars < 3) return offerFight(entry);
  if (sweepsLeft(entry) <= 0) return g_alertManager->floatMsg(getTxt("x03055"));
  askTimes(entry);
}

void LevelItemSweep::offerFight(int stage) {
  // The stage is captured by value, and after the window has closed nothing of it is used any
  // more.
  auto toMap = [this, stage] {
    onCloseHandler();
    LevelSelector::openAt(stage);
  };
  MMAlert::show(getTxt("x03048"), {.ok = toMap, .isCancel = true, .target = this});
}

void LevelItemSweep::askTimes(int stage) {
  auto many = [this, stage] {
    // sweep has made sure of the tickets for one time only. At a price of 2, three times need 6:
    // with 5 the player is offered the trial instead.
    if (g_roleData->getItemNum(kSweepTicket) >= kManyTimes * price_) return request(stage, kManyTimes);
    MMAlert::show(getTxt("x03056"),
                  {.ok = [] { g_functionType->openUIById(FunctionType::HERO_TRY); }, .isCancel = true, .target = this});
  };
  auto question = make<MMNode>();
  question->addChild(createMMLabel(getTxt("x03045"), 26, {0, 34}));
  auto price = createContentNode({{.text = getTxt("x03046", kManyTimes)},
                                  {.picture = ticketPicture(), .scale = 0.4f},
                                  {.text = getTxt("x03047", kManyTimes * price_)}});
  price->setAnchor(0.5f, 0.5f);
  price->setPosition(0, -20);
  question->addChild(price);
  // The cancel button stands for one sweep here, and OK for several. Doing neither is left to the
  // close button, which is why it is shown.
  MMAlert::show(question, {.ok = many,
                           .isCancel = true,
                           .cancel = [this, stage] { request(stage, 1); },
                           .okBtnStr = getTxt("x03052", kManyTimes),
                           .cancelStr = getTxt("x03052", 1),
                           .showClose = true,
                           .target = this});
}

void LevelItemSweep::request(int stage, int times) {
  proto::LevelItemCleanReq request;
  request.set_level_entry(stage);
  // The server is told the tickets to spend, not the times: 3 times at a price of 2 send 6.
  request.set_amount(int(times * price_));
  auto keep = [](const proto::LevelItemCleanRes& reply) {
    // Takes over the server's count instead of adding to the own one; sweepsLeft works from this
    // record.
    g_roleData->setLevelCleanTime(reply.level_entry(), reply.level_clean_elite_count());
  };
  auto show = [this](const proto::LevelItemCleanRes& reply) {
    make<DesSweepAlert>(reply, reply.level_entry(), true)->show(*this);
  };
  // Looked up only now, since the list may have been filled anew while the question was open. If
  // the row is gone, nothing is sent.
  MMSButton* row = stages_->childByName<MMSButton>("sweep_" + toText(stage));
  if (row) spendInCampaign<proto::LevelItemCleanRes>({row}, request, this, keep, show);
}

}  // namespace zaro
