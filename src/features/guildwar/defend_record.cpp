/*
 * Lists the fights of one attack, attackers on the left and defenders on the right, each side with
 * a mark for won or lost. The window gets the server's reply as its opening data and makes a row
 * from each battle in it. A row that has a reporter id also gets a button that plays the fight
 * again.
 */
#include "features/guildwar/defend_record.h"

#include <algorithm>

#include "battle/scene/fight_extras.h"
#include "features/guildwar/war_data.h"
#include "services/language_manager.h"
#include "shell/replay.h"
#include "widgets/portrait.h"

namespace zaro {
namespace {

constexpr Size kRow{960, 236};

class DefendRecordRow : public MMNode {
 public:
  void ctor(const proto::WarBattle& battle) {
    setContentSize(kRow);
    float middle = kRow.width / 2, y = kRow.height / 2;
    addChild(
        createScale9Sprite(g_load_ui + "defend_row_bg.png", {30, 30, 30, 30}, {kRow.width, kRow.height - 6}, {0, 0}));
    // Seen from the defender: 1 means that the mine was held, so the attackers get the opposite
    // mark.
    bool held = battle.is_win() == 1;
    auto side = [&](const google::protobuf::RepeatedPtrField<proto::ServerFightUnit>& units, bool right, bool won) {
      proto::ServerTeamBase team;
      *team.mutable_units() = units;
      // Mirrors the layout about the middle at 480: the teams stand at 270 and 690, the marks at
      // 86 and 874.
      float out = right ? 1.f : -1.f;
      auto cell = make<MMLineUpCell>(right);
      cell->updatePanelData(team);
      cell->hideEmpty();
      cell->setDirection(right ? -1 : 1);
      cell->setScale(1.15f);
      cell->setPosition(middle + out * 210, y);
      addChild(cell);
      auto mark =
          createSprite(g_load_ui + (won ? "arena_battle_win.png" : "arena_battle_lost.png"), middle + out * 394, y);
      // Brings the mark to a width of 120 whatever its picture measures; the lower bound keeps a
      // width of 0 from being a divisor.
      mark->setScale(120 / std::max(mark->width(), 1.f));
      addChild(mark);
    };
    side(battle.attackers(), false, !held);
    side(battle.defenders(), true, held);
    addChild(createMMLabel(getTxt("f00196"), 30, {middle, y + 38}, {.color = C3_YELLOW_GOLD}));
    if (!battle.reporter_id()) return;
    auto watch = createButton(g_load_ui + "arena_look_report.png", "", {middle, y - 40}, "btn_watch");
    // The button is captured as a plain pointer, since a Ref inside its own handler would keep it
    // alive.
    watch->setOnClickHandlerWithSound([this, id = battle.reporter_id(), watch = watch.get()] {
      watchFight(*watch, id, this,
                 {.fightType = kindOf(g_war ? g_war->war : War::First).mineFight,
                  .extra = std::make_shared<WatchedFight>(true)});
    });
    addChild(watch);
  }
};

}  // namespace

void DefendRecord::ctor(const OpenArgs& data) {
  auto reply = data.getOr<proto::WarRecordInfoRes>();
  // High enough for one or two rows, 366 or 602; an empty reply gets the height of one, and
  // further rows have to be scrolled to.
  const Size window{1040, 130 + kRow.height * float(std::clamp(reply.records_size(), 1, 2))};
  BaseUI::ctor(data, {.background = "", .backgroundSize = window, .showResources = true, .alwaysOpen = true});
  add_txt(30, getTxt("f00195"), window.width / 2 - 210, window.height - 50, this);
  add_txt(30, getTxt("f00194"), window.width / 2 + 210, window.height - 50, this, {.color = C3_GREEN});
  auto list = createListView((window.width - kRow.width) / 2, 36, kRow.width, window.height - 120);
  list->setCellSize(kRow);
  list->reloadByData(std::vector<proto::WarBattle>(reply.records().begin(), reply.records().end()),
                     [](const proto::WarBattle& battle, int) { return make<DefendRecordRow>(battle); });
  addChild(list);
}

}  // namespace zaro
