/*
 * Builds a ranking window and the rows in it. RankPanel passes its entries to a list view, which
 * makes a RankRow for an entry through the callback given to it, and puts the player's own rank
 * and a hint below the list. Rows lay themselves out from the width they are given, and the
 * headings rely on the same column positions.
 */
#include "widgets/rank_row.h"

#include "services/language_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_list_view.h"

namespace zaro {

void RankRow::ctor(const RankEntry& entry, float width, std::function<void()> tapped) {
  constexpr float middle = kHeight / 2;
  setContentSize({width, kHeight});
  // Ranks 1 to 3 have a ground and a medal of their own. Others share ground 0, and a rank of 0 or
  // less shows no number either.
  bool medal = entry.rank >= 1 && entry.rank <= 3;
  auto ground = createButton(g_load_ui + "angelTrainRankRenderBg" + toText(medal ? entry.rank : 0) + ".png", "",
                             {width / 2, middle}, "RankRow" + toText(entry.rank));
  ground->setMargins({24, 24, 24, 24});
  ground->setContentSize({width, kHeight - 7});
  ground->setPressScale(tapped ? 1.01f : 1);
  if (tapped) ground->setOnClickHandlerWithSound(std::move(tapped));
  addChild(ground);

  constexpr float rankX = 64;
  if (medal) {
    add_img(g_load_ui + "img/item_rank_medal" + toText(entry.rank) + ".png", "", rankX, middle, this);
  } else if (entry.rank > 0) {
    auto number =
        add_label_atlas(toText(entry.rank), g_load_ui + "img/item_rank_bigNum.png", rankX, middle, 32, 41, '0', this);
    number->setAnchor(0.5f, 0.5f);
    // Long numbers shrink to 96 pixels: four digits of 32 are 128 wide and get 0.75, while up to
    // three keep their size.
    number->setScale(std::min(1.f, 96 / std::max(number->width(), 1.f)));
  }
  float x = 140;
  if (!entry.picture.empty()) {
    auto head = createHeadImg(entry.picture, int(entry.level));
    head->setScale(0.62f);
    head->setPosition(x + 38, middle);
    addChild(head);
    x += 96;
  }
  // Reads x when called, so it must follow the shift for the head. It leaves 190 free on the right
  // for the value: in a row 780 wide with a head, x is 236 and the text may take 354.
  auto text = [&](const std::string& text, float size, float y, Color color) {
    addChild(createMMLabel(text, size, {x, y}, {.anchor = {0, 0.5f}, .color = color, .maxWidth = width - x - 190}));
  };
  text(entry.name, 26, entry.note.empty() ? middle : middle + 16, C3_WHITE);
  if (!entry.note.empty()) text(entry.note, 20, middle - 18, C3_WHITE2);
  addChild(createMMLabel(entry.value, 26, {width - 100, middle}, {.maxWidth = 170}));
}

void RankPanel::ctor(const std::vector<RankEntry>& entries, const RankPanelStyle& style) {
  constexpr Size size{860, 600};
  constexpr float width = 780, left = (size.width - width) / 2;
  MMDialog::ctor(size, style.title.empty() ? getTxt("d00082") : style.title);
  // The first and last have to match rankX and the place of the value in RankRow.
  constexpr float columns[] = {64, 320, width - 100};
  for (size_t i = 0; i < 3; ++i) {
    if (!style.headings[i].empty())
      add_img(style.headings[i], "", left + columns[i], size.height - 108, this)->setScale(0.8f);
  }
  auto list = createListView(left, 92, width, size.height - 92 - 134);
  list->setCellSize({width, RankRow::kHeight});
  list->reloadByData(entries,
                     [width = width, tapped = style.tapped, list = list.get()](const RankEntry& entry, int index) {
                       std::function<void()> tap;
                       // The row is looked up at the tap, because it doesn't exist yet while this
                       // callback is making it. Without a handler tap stays empty, and the row
                       // then doesn't grow when pressed.
                       if (tapped) tap = [tapped, list, index] { tapped(index, *list->cell(index)); };
                       return make<RankRow>(entry, width, tap);
                     });
  addChild(list);
  ownRank_ = add_txt(24, "", left + 6, 66, this, {.anchor = {0, 0.5f}, .color = C3_GOLD});
  updateMyRankHdr(style.ownRank);
  if (!style.hint.empty()) {
    add_txt(20, style.hint, size.width - left - 6, 66, this,
            {.anchor = {1, 0.5f}, .color = C3_WHITE2, .maxWidth = 520});
  }
}

// Changes only the line below the list, so the entries stay as they were given. A rank of 0 or
// less shows a text in place of a number.
void RankPanel::updateMyRankHdr(int64_t rank) {
  ownRank_->setText(getTxt("d00084") + (rank > 0 ? toText(rank) : getTxt("all11004")));
}

}  // namespace zaro
