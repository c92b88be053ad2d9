/*
 * Builds windows from table texts, the player's data and fixed samples. LooseBox provides the
 * frame for four of them: each calls its ctor first and then lays its content on top. Most of the
 * content is set once, at opening; only the black list changes afterwards, by redrawing its cells
 * whenever the choice or the entries change.
 */
#include "develop/unopened_screens.h"

#include <numeric>

#include "model/level_manager.h"
#include "model/role_data.h"
#include "proto/chat.pb.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "shell/function_type.h"
#include "shell/merchants.h"
#include "widgets/alert_manager.h"
#include "widgets/dialog.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/masks.h"
#include "widgets/portrait.h"

namespace zaro {

void NewYearPackUI::ctor(const OpenArgs& data) {
  uiLayerBg = "guild_ui_bg";
  BaseUI::ctor(data,
               {.background = "commonBigBg1", .backgroundSize = {1120, 590}, .backButton = true, .closeButton = false});
}

void DetentionPanel::ctor(const OpenArgs& data) {
  constexpr Size size{520, 360};
  isPopup = showScale = true;
  BaseUI::ctor(data,
               {.background = "group_bg", .backgroundSize = size, .title = getTxt("f00035"), .closeButton = false});
  // The three lines stand at 250, 206 and 162.
  float y = 250;
  for (const char* key : {"f00041", "f00042", "f00043"}) {
    add_txt(24, getTxt(key), size.width / 2, y, this, {.color = C3_GREEN, .maxWidth = size.width - 60});
    y -= 44;
  }
  // The merchant is sent away only by this answer, and the panel closes with it.
  auto giveUp = [this] {
    g_merchants->sendAway(g_merchants->mystery);
    onCloseHandler();
  };
  // Just opens the recharge screen; it doesn't touch the merchant itself.
  auto recharge = [] { g_functionType->openUIById(FunctionType::CHARGE_TYPE); };
  addAnswers(*this, {110, 80}, {"btn_ok", getTxt("f00036"), recharge}, {"btn_cancel", getTxt("f00037"), giveUp});
}

// --- boxes

void LooseBox::ctor(const OpenArgs& data, Size size, const std::string& title) {
  isPopup = true;
  BaseUI::ctor(data, {.background = "", .backgroundSize = size, .title = title, .closeButton = false});
  // Lies far below the box's other children, so it doesn't cover their buttons.
  addChild(make<GameMaskPanel>([this] { onCloseHandler(); }), -1000);
}

void BlackListView::ctor(const OpenArgs& data) {
  constexpr Size size{880, 580}, cell{250, 182};
  constexpr int entries = 12, inRow = 3;
  LooseBox::ctor(data, size, getTxt("f00170"));
  entries_.resize(entries);
  // Numbers the entries from 1 to 12, which keeps 0 free for nobody.
  std::iota(entries_.begin(), entries_.end(), 1);
  // Centres three columns: (880 - 750) / 2 leaves 65 on either side.
  list_ = createListView((size.width - inRow * cell.width) / 2, 110, inRow * cell.width, 380);
  list_->setCellSize(cell);
  list_->setRowNum(inRow);
  addChild(list_);
  auto remove = [this] {
    // Clears the choice and erases its entry in one go. With nobody chosen it looks for 0, which
    // is in no entry, so the list stays as it is.
    std::erase(entries_, std::exchange(chosen_, 0));
    showCells();
  };
  auto choose = [this] {
    // Only the case without a choice is answered, with a message.
    if (!chosen_) g_alertManager->popupMsg(getTxt("f00173"));
  };
  addAnswers(*this, {120, 60}, {"btn_ok", getTxt("f00172"), choose}, {"btn_remove", getTxt("f00171"), remove});
  showCells();
}

// Makes all the cells anew, because a cell's picture depends on the choice at the time it is made.
// Needs list_, so the constructor calls it last.
void BlackListView::showCells() {
  list_->reloadByData(entries_, [this](int entry, int) {
    constexpr Size size{242, 174};
    auto cell = createButton(g_load_ui + (entry == chosen_ ? "btn_green.png" : "sociaty_card.png"), "",
                             {size.width / 2, size.height / 2}, "black_" + toText(entry));
    cell->setMargins({30, 30, 30, 30});
    cell->setContentSize(size);
    cell->addChild(createMMLabel(getTxt("f00174"), 24, {size.width / 2, 110}));
    cell->addChild(createMMLabel(getTimeStr2(0), 22, {size.width / 2, 66}, {.color = C3_GREEN}));
    cell->setOnClickHandlerWithSound([this, entry] {
      // A second tap on the same cell takes the choice back: with 5 chosen, tapping 5 gives 0,
      // tapping 7 gives 7.
      chosen_ = chosen_ == entry ? 0 : entry;
      showCells();
    });
    return cell;
  });
}

void UserHeadDialog::ctor(const OpenArgs& data) {
  constexpr Size size{500, 350};
  const ClientPlayer& player = g_roleData->player;
  // Null when the dialog was opened without a line; each value below then comes from the player.
  auto* line = data.get<proto::ChatLine>();
  LooseBox::ctor(data, size, "");
  auto head = createHeadImg(line ? ClientPlayer::getGroupHeadUrl(line->avatar(), line->avatar_type())
                                 : player.getGroupHeadUrl());
  head->setPosition(100, 236);
  addChild(head);
  add_txt(24, line ? line->speaker() : player.nickname, 190, 262, this, {.anchor = {0, 0.5f}});
  int64_t level = line ? line->level() : player.level;
  // The level replaces the %d in the translated text as plain text, not through a format call.
  add_txt(24, replaceAll(getTxt("c00316"), "%d", toText(level)), 190, 214, this, {.anchor = {0, 0.5f}});
  add_img(g_load_ui + "train_line.png", "", size.width / 2, 150, this);
  addAnswers(*this, {110, 80}, {"btn_talk", getTxt("c00318")}, {"btn_block", getTxt("c00317")});
}

void GuildHeroBox::ctor(const OpenArgs& data) {
  constexpr Size size{460, 580}, cell{127, 127};
  constexpr int cells = 50, inRow = 3, hero = 100000;
  LooseBox::ctor(data, size, "");
  auto list = createListView((size.width - inRow * cell.width) / 2, 40, inRow * cell.width, 500);
  list->setCellSize(cell);
  list->setRowNum(inRow);
  addChild(list);
  list->load(cells, [cell](int) {
    // A node of the full cell size holds the head, which is placed by its middle.
    auto place = make<Node>();
    place->setContentSize(cell);
    auto head = make<MMHeroItem>(HeroFace(hero, g_startQuality, 1));
    head->setPosition(cell.width / 2, cell.height / 2);
    place->addChild(head);
    return place;
  });
}

void LevelBox::ctor(const OpenArgs& data) {
  constexpr Size size{620, 380};
  constexpr float middle = size.width / 2;
  auto open = data.getOr<LevelBoxOpen>();
  LooseBox::ctor(data, size, "");
  // The chapter is that of the highest level reached in the current mode.
  Stage* stage = g_levelManager->getLevelByID(g_levelManager->getMaxLevel(g_levelManager->mode));
  // Without a chapter the box stays empty, but a tap beside it still closes it.
  if (!stage || !stage->chapter) return;
  const Row& chapter = stage->chapter->info;
  // Boxes count from 1, the table's columns from 0: box 1 reads star_req0 and award0.
  std::string box = toText(open.box - 1);
  std::string title =
      open.tellsStars ? getTxt("c00050") + chapter.text("star_req" + box) + getTxt("c00051") : getTxt("c00052");
  add_txt(30, title, middle, 330, this, {.color = C3_YELLOW});
  DropList items;
  int64_t gold = 0, diamonds = 0;
  // Adds up coins and diamonds for the two sums at the top and leaves the rest for the row of
  // icons. Two drops of 200 and 300 coins show as one 500.
  for (auto& drop : DropList(int(chapter.integer("award" + box)))) {
    if (drop.drop_type == COST_COIN_TYPE) gold += drop.amount;
    else if (drop.drop_type == COST_CASH_TYPE) diamonds += drop.amount;
    else items.push_back(drop);
  }
  float x = middle - 130;
  // Both sums are shown even when they are 0, at 180 and 350.
  for (auto [type, amount] : {std::pair{COST_COIN_TYPE, gold}, {COST_CASH_TYPE, diamonds}}) {
    auto sum = make<ResIconNum>(type, amount);
    sum->setPosition(x, 260);
    addChild(sum);
    x += 170;
  }
  auto row = make<MMDropGroup>(items, DropGroupStyle{.spacing = 116});
  row->setPosition(middle, 180);
  addChild(row);
  add_btn(g_load_ui + "btn/closeBtn.png", "btn_box_close", size.width - 20, size.height - 20, this)
      ->setOnClickHandlerWithSound([this] { onCloseHandler(); });
  add_btn(g_load_ui + "btn/btn_green.png", "btn_box_ok", middle, 60, this, getTxt("c00031"))
      ->setOnClickHandlerWithSound([this] { onCloseHandler(); });
}

}  // namespace zaro
