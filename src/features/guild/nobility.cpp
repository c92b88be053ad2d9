/*
 * Turns rows of the nobility table into texts, a list of privileges and a badge. It keeps no
 * state: the player's experience and VIP level are read from g_roleData at each call, so texts
 * already made do not follow a change.
 */
#include "features/guild/nobility.h"

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/star_panel.h"

namespace zaro {

Row nobilityLevel(int64_t level) { return g_dataManager->getRow("nobility_level_info", level, "level"); }
RowList nobilityClass(int number) { return g_dataManager->getTableData("nobility_level_info", number, "class"); }

// Not clamped: a player who has more than the level asks for gets a negative number.
int64_t nobilityExpTo(int64_t level) {
  return g_roleData->getBanneretCurDifferExp(int(level)) - g_roleData->player.nobility_exp;
}

std::string nobilityName(const Row& level) {
  if (!level.integer("star")) return level.text("name");
  return replaceAll(replaceAll(getTxt("f00142"), "%s", level.text("name")), "%d", level.text("star"));
}

std::string nobilityGain(const Row& level, const char* column) {
  return replaceAll(level.text(column), "$", level.text("max_hp"));
}

std::vector<Privilege> privilegesOf(const Row& level) {
  std::vector<Privilege> lines;
  size_t held = 0;
  for (int tier = 0; tier < 4; ++tier) {
    std::string number = toText(tier);
    int64_t vip = level.integer("vip" + number);
    // Tier 0 is listed even without a VIP level, so `lines` is never empty and lines[held] exists.
    if (tier > 0 && vip == 0) continue;
    // Adding 0.5 before the cut rounds to the nearest whole number: 12.6 becomes 13.
    int64_t value = int64_t(level.number("arg" + number) * level.number("show_ratio") + 0.5);
    std::string text = replaceAll(nobilityGain(level, "des1"), "%d", toText(value));
    if (vip > 0) text += replaceAll(getTxt("f00143"), "%d", toText(vip));
    if (g_roleData->player.vip >= vip) held = lines.size();
    lines.push_back({text, false});
  }
  lines[held].held = true;
  return lines;
}

void BanneretIcon::ctor(const Row& level, bool withName) {
  MMNode::ctor();
  std::string icon = level.integer("level") ? level.text("icon") : "9999";
  addChild(createSprite(g_load_ui + "sociaty/rank_" + icon + ".png", 0, 10));
  if (level.integer("star")) {
    auto stars = make<MMStarPanel>(int(level.integer("star")));
    stars->setScale(0.8f);
    stars->setPosition(0, -50);
    addChild(stars);
  }
  if (withName) addChild(createMMLabel(nobilityName(level), 24, {0, -80}, {.color = C3_YELLOW_5}));
}

}  // namespace zaro
