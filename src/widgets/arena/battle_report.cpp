/*
 * Shows an arena's past fights as a scrolling list, and a new best rank as a window that drops in.
 * BattleReport turns each entry into a row and passes the row's index and its button back to the
 * owner, who does the replaying. NewRankPanel lays out its lines from parts of varying width, and
 * its show replaces the opening of MMDialog with a fall of its own.
 */
#include "widgets/arena/battle_report.h"

#include "engine/action.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "widgets/alert_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"

namespace zaro {
namespace {

constexpr Size kRow{900, 136};

// One row of the list. What an entry lacks is left out: the district, the time, the places won or
// lost, and the buttons.
class BattleReportRender : public MMNode {
 public:
  void ctor(const ReportEntry& entry, int index, std::function<void(MMSButton&)> watch) {
    constexpr float middle = kRow.height / 2;
    setContentSize(kRow);
    auto ground =
        createScale9Sprite(g_load_ui + "arena_report_render.png", {30, 30, 30, 30}, {kRow.width, kRow.height - 8});
    ground->setPosition(kRow.width / 2, middle);
    addChild(ground);
    add_img(g_load_ui + (entry.won ? "arena_battle_win.png" : "arena_battle_lost.png"), "", 88, middle, this);
    // The number is a plain count of places; whether they were won or lost follows from the
    // fight's result. At zero neither arrow nor number appears.
    if (entry.changedRank > 0) {
      add_img(g_load_ui + (entry.won ? "arena_ranks_up.png" : "arena_ranks_down.png"), "", 186, middle, this);
      add_txt(26, toText(entry.changedRank), 212, middle, this,
              {.anchor = {0, 0.5f}, .color = entry.won ? C3_GREEN : C3_RED});
    }
    auto head = createHeadImg(entry.picture);
    head->setScale(0.8f);
    head->setPosition(340, middle);
    addChild(head);
    auto line = [&](const std::string& text, float y, Color color) {
      add_txt(24, text, 410, y, this, {.anchor = {0, 0.5f}, .color = color, .maxWidth = 280});
    };
    // A district makes three lines of two, so the others move: around the middle of 68 they stand
    // at 104, 70 and 36, without a district at 86 and 46.
    bool foreign = !entry.district.empty();
    if (foreign) line(entry.district, middle + 36, C3_RED1);
    line(entry.name, middle + (foreign ? 2 : 18), C3_WHITE);
    if (entry.time > 0) line(getTimeStr2(entry.time), middle - (foreign ? 32 : 22), C3_YELLOW_2);
    if (entry.shared) {
      add_btn(g_load_ui + "arena_share_report.png", "report_share", 750, middle, this)->setOnClickHandlerWithSound([] {
        g_alertManager->popupMsg(getTxt("c00021"));
      });
    }
    // The watch button comes last, so that a fight that is no longer kept can end here with the
    // rest of its row complete.
    if (!entry.kept) return;
    auto look = add_btn(g_load_ui + "arena_look_report.png", "report_look_" + toText(index), 830, middle, this);
    look->setCoolTime(2);
    // The button holds this handler, so it is captured as a plain pointer; a Ref would make the
    // button keep itself alive.
    look->setOnClickHandlerWithSound([look = look.get(), watch = std::move(watch)] { watch(*look); });
  }
};

}  // namespace

void BattleReport::ctor(const std::vector<ReportEntry>& entries, std::function<void(int, MMSButton&)> watch) {
  MMDialog::ctor(kSize, getTxt("d00078"));
  auto list = createListView((kSize.width - kRow.width) / 2, 36, kRow.width, kSize.height - 36 - 90);
  list->setCellSize(kRow);
  // Both lambdas copy `watch`, as rows can be made and tapped after this constructor has returned.
  // The index is the entry's place in `entries`.
  list->reloadByData(entries, [watch](const ReportEntry& entry, int index) {
    return make<BattleReportRender>(entry, index, [watch, index](MMSButton& button) { watch(index, button); });
  });
  addChild(list);
  if (entries.empty()) add_txt(26, getTxt("arena_no_reports"), kSize.width / 2, kSize.height / 2, this);
}

void NewRankPanel::ctor(int64_t risen, int64_t rank, int costType, int64_t reward) {
  constexpr Size size{620, 440};
  constexpr float middle = size.width / 2;
  // Neither a close button nor a tap outside ends it; the button at the bottom does.
  MMDialog::ctor(size, "", {.closeButton = false, .closeOutside = false});
  add_img(g_load_ui + "arena_new_rank_title.png", "", middle, size.height - 8, this);
  auto digits = [](int64_t number, const char* strip, float width, float height) {
    auto label = make<DigitLabel>(toText(number), g_load_ui + strip, width, height);
    label->setAnchor(0, 0.5f);
    return label;
  };
  // From left to right, in the middle of the window.
  auto line = [&](float y, std::vector<Ref<Node>> parts) {
    // Each part counts with a gap of 6, the last one too. Parts of 100 and 50 add up to 162, so
    // the first starts at 310 - 81 = 229 and the second at 335.
    float width = 0;
    for (auto& part : parts) width += part->width() + 6;
    float x = middle - width / 2;
    for (auto& part : parts) {
      part->setAnchor(0, 0.5f);
      part->setPosition(x, y);
      addChild(part);
      x += part->width() + 6;
    }
  };
  auto text = [](const char* key, Color color = C3_WHITE) {
    return createMMLabel(getTxt(key), 28, {}, {.color = color});
  };
  // The earlier best is worked out from the new one: with rank 80 and 20 places risen, this line
  // shows 100, and the next shows 80 with 20 in brackets.
  line(314, {text("d00094"), digits(rank + risen, "arena_new_rank_num1.png", 32, 48)});
  // One picture holds both brackets, each 40 wide: the left one is cut out at 0, the right one at
  // 40.
  auto bracket = [&](float x) { return make<Sprite>(g_load_ui + "arena_new_rank_kuo.png", Rect{x, 0, 40, 70}); };
  line(244, {text("d00095"), digits(rank, "arena_new_rank_num1.png", 32, 48), bracket(0),
             createSprite(g_load_ui + "arena_new_rank_upArrow.png"), digits(risen, "arena_new_rank_num.png", 22, 36),
             bracket(40)});
  auto plate = createScale9Sprite(g_load_ui + "arena_new_rank_bd1.png", {30, 30, 30, 30}, {400, 64});
  plate->setPosition(middle, 172);
  addChild(plate);
  line(172, {text("d00096", C3_GOLD), make<ResIconNum>(costType, reward, 28.f)});
  add_txt(22, getTxt("d00097"), middle, 118, this, {.color = C3_BROWN1});
  auto ok = add_btn(g_load_ui + "btn/btn_green.png", "btn_new_rank_ok", middle, 58, this, getTxt("c00031"));
  ok->setOnClickHandlerWithSound([this] { close(); });
}

// It drops from above the window and bounces once; the mask lies behind it from the start.
void NewRankPanel::show(Node& screen) {
  // The base class runs first; whatever it has started on this node is then stopped and the scale
  // reset, so that the fall alone is seen.
  MMDialog::show(screen);
  stopAllActions();
  setScale(1);
  float above = g_gameManager->winSize.height;
  for (auto& part : children()) {
    if (dynamic_cast<GameMaskPanel*>(part.get())) continue;
    // The moves must add up to the lift, or the part would rest in the wrong place. With a height
    // of 720, a part at 100 starts at 820, falls to 90, rises to 120 and settles at 100.
    part->setY(part->y() + above);
    part->runAction(
        act::sequence({act::moveBy(0.3f, {0, -above - 10}), act::moveBy(0.1f, {0, 30}), act::moveBy(0.1f, {0, -20})}));
  }
}

}  // namespace zaro
