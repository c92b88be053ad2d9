/*
 * Builds a dialog of head pictures in titled groups and sends the one tapped to the server.
 * groups() collects ids from the variables table, the role's heroes and angels, and the list of
 * special heads, which must be filled before the dialog is made. makeGroup() turns each group into
 * a panel whose cells are named by id and type. A tap goes through choose(), and markWorn() later
 * finds the cell by that name to move the mark.
 */
#include "features/playerinfo/head_choice.h"

#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "proto/profile.pb.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "tables/hero_quality.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

// Five cells 148 apart have their middles at 94 to 686, so with a width of 112 they span 38 to 742
// of the 780.
constexpr float kWidth = 780, kCell = 112, kStepX = 148, kStepY = 125, kCaption = 78;
constexpr int kInRow = 5, kHeroGrade = 4;                        // heroes show their heads from this grade on
constexpr int64_t kWinterHead = 7020001, kWinterAngel = 702000;  // the angel's festive picture is saved as her own

// makeGroup names a cell with this and markWorn looks it up with the same; the type is part of the
// name because an id alone need not be unique among the groups.
std::string cellName(int64_t id, int64_t type) { return "head_" + toText(id) + "_" + toText(type); }

}  // namespace

// Base heads and heroes always give a group, even an empty one, which then shows a text instead;
// angels and special heads are left out when there are none.
std::vector<GroupHeadImgSetPanel::Group> GroupHeadImgSetPanel::groups() {
  std::vector<Group> groups;
  // The reference holds only until the next push_back, which may move the groups, so the base
  // heads are filled in before that.
  Group& base = groups.emplace_back(Group{getTxt("d00141"), "", {}});
  for (auto& id : split(g_dataManager->getVariables("PLAYER_BASE_IMAGE"), ","))
    base.heads.push_back({toInt(id), proto::AVATAR_BASE});
  Group heroes{getTxt("d00142"), getTxt("d00145", getTxt("d00150")) + getTxt("d00146") + getTxt("d00147"), {}};
  for (auto& hero : g_roleData->heroes) {
    if (gradeOf(hero->quality) >= kHeroGrade)
      heroes.heads.push_back({hero->getNpcVo().integer("head_icon_id"), proto::AVATAR_HERO});
  }
  groups.push_back(std::move(heroes));
  Group angels{getTxt("d00143"), getTxt("d00148"), {}};
  for (auto& angel : g_roleData->angelManager.getCalledAngelTable())
    angels.heads.push_back({angel->info.integer("icon"), proto::AVATAR_ANGEL});
  if (!angels.heads.empty()) groups.push_back(std::move(angels));
  Group special{getTxt("f00175"), getTxt("f00176"), {}};
  for (int id : g_groupInfo->specialHeadList) special.heads.push_back({id, proto::AVATAR_SPECIAL});
  if (!special.heads.empty()) groups.push_back(std::move(special));
  return groups;
}

void GroupHeadImgSetPanel::ctor() {
  constexpr Size size{860, 600};
  MMDialog::ctor(size, getTxt("c00102"));
  auto scroll = make<MMScrollPanel>((size.width - kWidth) / 2, 34.f, kWidth, size.height - 34 - 88);
  for (auto& group : groups()) scroll->addScrollNode(makeGroup(group), 16);
  addChild(scroll);
  // Must follow the adding of the groups, as the worn cell is looked up by name among the
  // children.
  markWorn();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GroupHeadImgSetPanel::onPlayerChange);
}

Ref<Node> GroupHeadImgSetPanel::makeGroup(const Group& group) {
  // Rounds up: 5 heads take one row, 6 take two and a height of 78 + 250 + 10 = 338. No heads
  // still take one row, as room for the text.
  size_t rows = std::max<size_t>(1, (group.heads.size() + kInRow - 1) / kInRow);
  float height = kCaption + kStepY * float(rows) + 10;
  auto panel = make<Node>();
  panel->setContentSize({kWidth, height});
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {20, 20, 20, 20}, {kWidth, height}, {0, 0});
  panel->addChild(ground);
  add_txt(26, group.title, kWidth / 2, height - 24, panel.get(), {.color = C3_GOLD});
  if (!group.note.empty()) add_txt(20, group.note, kWidth / 2, height - 56, panel.get(), {.color = C3_WHITE2});
  if (group.heads.empty()) add_txt(24, getTxt("d00149"), kWidth / 2, kStepY / 2, panel.get());
  for (size_t i = 0; i < group.heads.size(); ++i) {
    Head head = group.heads[i];
    // Columns count from the middle one, rows from the top: in a panel of two rows, i = 7 is
    // column 2 of row 1, at x = 390 and y = 338 - 78 - 187.5 = 72.5.
    Vec2 place{kWidth / 2 + kStepX * (float(i % kInRow) - 2), height - kCaption - kStepY * (float(i / kInRow) + 0.5f)};
    auto cell = add_btn(ClientPlayer::getGroupHeadUrl(head.id, head.imgType), cellName(head.id, head.imgType), place.x,
                        place.y, panel.get());
    float picture = cell->width();
    auto frame = add_img(g_load_ui + "group_info_headBd.png", "", picture / 2, picture / 2, cell.get());
    // The frame is sized in the cell's own units, 4 wider than the picture on each side; the scale
    // of the cell then shrinks both together.
    frame->setScale((picture + 8) / frame->width());
    cell->setScale(kCell / picture);
    cell->setOnClickHandlerWithSound([this, head] { choose(head); });
  }
  return panel;
}

void GroupHeadImgSetPanel::choose(const Head& head) {
  const ClientPlayer& player = g_roleData->player;
  if (player.avatar == head.id && player.avatar_type == head.imgType) return;
  proto::SetAvatarReq request;
  request.set_avatar(int(head.id == kWinterHead ? kWinterAngel : head.id));
  request.set_avatar_type(head.imgType);
  // Nothing is done on the reply itself: the mark moves when INFO_CHANGE_NTF_PLAYER reports the
  // player's new head.
  g_socketManager->request<proto::SetAvatarRes>(request, this, {});
}

// Takes the old mark away before looking for the cell, so a head that has no cell here leaves the
// dialog without a mark.
void GroupHeadImgSetPanel::markWorn() {
  if (mark_) mark_->removeFromParent();
  mark_ = createSprite(g_load_ui + "btn/ui_checkBox_bg1.png");
  Node* cell = childByName(cellName(g_roleData->player.avatar, g_roleData->player.avatar_type));
  if (!cell) return;
  mark_->setPosition(cell->width() - 18, 18);
  cell->addChild(mark_, 5);
}

}  // namespace zaro
