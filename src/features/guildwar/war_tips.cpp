/*
 * Fills the tips of the guild wars: buffs with their givers, the yield of a mine in the first war,
 * and the bonuses of one in the second. Each constructor gathers its rows in a Lines, has putInto
 * place them in the tip, and passes the resulting size to initBg. Rows are gathered before they
 * are placed because the widest one sets the middle for the titles and the sum of heights sets the
 * top.
 */
#include "features/guildwar/war_tips.h"

#include <algorithm>
#include <cmath>

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_data.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "sim/battle_define.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

constexpr float kEdge = 18, kGap = 6, kLeast = 240;

// Lines below each other, titles in the middle.
class Lines {
 public:
  void add(const std::vector<ContentItem>& parts) { lines_.push_back(createContentNode(parts)); }
  void addNode(const Ref<Node>& line) { lines_.push_back(line); }  // stands on its lower left corner
  void title(const char* key) {
    // The index is taken before add, while the size still equals the place the new line will get.
    titles_.push_back(lines_.size());
    add({{.text = getTxt(key), .color = C3_YELLOW}});
  }
  void none() {
    titles_.push_back(lines_.size());
    add({{.text = getTxt("all11004"), .fontSize = 22}});
  }

  // The height starts one gap short, since the loop adds a gap for the last line too. Two lines of
  // 24 give 30 + 30 + 30 = 90, which is 18 + 24 + 6 + 24 + 18. Positions then run down from the
  // top, to 48 and 18.
  Size putInto(Node& tip) {
    float width = kLeast, height = 2 * kEdge - kGap;
    for (auto& line : lines_) {
      width = std::max(width, line->width());
      height += line->height() + kGap;
    }
    float y = height - kEdge;
    for (size_t i = 0; i < lines_.size(); ++i) {
      bool middle = std::find(titles_.begin(), titles_.end(), i) != titles_.end();
      y -= lines_[i]->height();
      lines_[i]->setPosition(kEdge + (middle ? (width - lines_[i]->width()) / 2 : 0), y);
      tip.addChild(lines_[i]);
      y -= kGap;
    }
    return {width + 2 * kEdge, height};
  }

 private:
  std::vector<Ref<Node>> lines_;
  std::vector<size_t> titles_;
};

// The magnitude must come without a sign, so callers pass the absolute value; zero gets a plus.
std::string signedText(double value, const std::string& magnitude) { return (value < 0 ? "-" : "+") + magnitude; }

}  // namespace

void ConsortiaBattleBuffTip::ctor(const std::vector<proto::WarBuff>& buffs, bool withGivers) {
  std::map<int, int> kinds;
  std::map<int64_t, std::pair<std::string, int>> givers;  // by player: name and number
  for (auto& buff : buffs) {
    ++kinds[buff.entry()];
    // A buff without a known giver still counts among the kinds above, but not in the list of
    // givers.
    if (buff.player_id() <= 0 || buff.player_name().empty()) continue;
    givers[buff.player_id()].first = buff.player_name();
    ++givers[buff.player_id()].second;
  }
  Lines lines;
  lines.title("x05007");
  for (auto& [entry, count] : kinds) {
    Row kind = g_dataManager->getRow("guildwar_buff_info", entry, "entry");
    std::string attribute = zaro::getAttrName(int(kind.integer("type")));
    if (attribute.empty()) continue;  // nothing that a player knows
    double scale = kind.number("scale"), value = kind.number("value");
    // Equal buffs add up: three with a scale of 0.05 show 15%. The small addend keeps floor from
    // losing one to rounding, as 100 * 0.29 comes out just below 29.
    std::string text = getTxt(attribute) + " " +
                       signedText(scale, toText(int64_t(std::floor(count * 100 * std::abs(scale) + 1e-9)))) + "%";
    if (value != 0) text += " " + signedText(value, toText(count * std::abs(value)));
    lines.add(
        {{.picture = getSkillCoinPath(kind.text("icon")), .scale = 0.4f, .gap = 8}, {.text = text, .fontSize = 22}});
  }
  if (kinds.empty()) lines.none();
  if (withGivers) {
    lines.title("x05009");
    std::vector<std::pair<int64_t, std::pair<std::string, int>>> order(givers.begin(), givers.end());
    // The map hands the givers over by player id, and the stable sort keeps that order among those
    // who gave equally many.
    std::stable_sort(order.begin(), order.end(), [](auto& a, auto& b) { return a.second.second > b.second.second; });
    // One colour for each of the first three places; from the fourth on the index stays at 3,
    // white.
    constexpr Color kPlaces[] = {C3_ORANGE, C3_PURPLE, C3_BLUE, C3_WHITE};
    for (size_t i = 0; i < std::min<size_t>(order.size(), 10); ++i) {
      lines.add(
          {{.text = order[i].second.first,
            .fontSize = 22,
            .color = order[i].first == g_roleData->player.id ? C3_SKY_BLUE : C3_WHITE,
            .width = 180},
           {.text = "x" + toText(order[i].second.second), .fontSize = 22, .color = kPlaces[std::min<size_t>(i, 3)]}});
    }
    if (order.empty()) lines.none();
  }
  Size size = lines.putInto(*this);
  initBg(size.width, size.height);
}

void ConsortiaBattleResTip::ctor(const Row& island, const proto::WarOwnMine& mine) {
  Lines lines;
  lines.title("x05060");
  lines.add({{.picture = dropPicture({int(island.integer("resource_type")), int(island.integer("resource_refer"))}),
              .scale = 0.36f,
              .gap = 8},
             {.text = getTxt("ad1_efficiency1", int64_t(std::lround(mine.efficiency()))), .color = C3_YELLOW}});
  // The place in the list picks the text: factor 0 reads x05071, factor 1 x05072. A factor that is
  // not above zero is left out without shifting the numbers of the others.
  for (int i = 0; i < mine.efficiency_factors_size(); ++i) {
    if (mine.efficiency_factors(i) > 0) {
      lines.add({{.text = getTxt("x0507" + toText(i + 1)), .fontSize = 22, .gap = 12},
                 {.text = "+" + rateToPercent(mine.efficiency_factors(i)), .fontSize = 22, .color = C3_GREEN}});
    }
  }
  // Anchored at its lower left corner, as putInto expects. The countdown is started before the
  // line is measured, because the label begins empty.
  auto protection = createMMLabel("", 22, {}, {.anchor = {0, 0}, .color = C3_GREEN});
  // A plain pointer, because the label keeps this callback; a Ref in it would make the label hold
  // itself.
  auto over = [label = protection.get()] {
    label->setText(getTxt("x05062", getTxt("x05056")));
    label->setColor(C3_YELLOW);
  };
  protection->countDown(mine.protection_cd(),
                        {.format = [](int64_t left) { return getTxt("x05062", getTimeStr5(left)); }, .finished = over});
  lines.addNode(protection);
  Size size = lines.putInto(*this);
  initBg(size.width, size.height);
}

void GuildBattleResTip::ctor(const proto::WarOwnMine2& mine) {
  Lines lines;
  lines.title("x06027");
  // A bonus of zero gets no line. The check for none below repeats the same conditions, so a
  // further bonus has to be added there as well.
  auto bonus = [&](const char* key, double factor, int number) {
    if (factor == 0) return;
    lines.add({{.text = getTxt(key), .fontSize = 22, .gap = 8},
               {.text = toText(number), .fontSize = 22, .color = C3_GREEN, .gap = 8},
               {.text = getTxt("x06027"), .fontSize = 22, .gap = 8},
               {.text = "+" + rateToPercent(factor), .fontSize = 22, .color = C3_GREEN}});
  };
  bonus("x06061", mine.extra_exploit_factor(), mine.extra_tech_level());
  bonus("x06062", mine.fix_factor(), mine.ability());
  if (mine.extra_exploit_factor() == 0 && mine.fix_factor() == 0) lines.none();
  Size size = lines.putInto(*this);
  initBg(size.width, size.height);
}

}  // namespace zaro
