/*
 * Draws who defends a monster's place or a mine in a left panel, and what a victory brings in a
 * right one. Each drawing begins with clear(), which replaces both panels; the add and show
 * methods then fill the new ones. The mine's window keeps the last answer in mine_: turn() and
 * askAgain() replace it, and update() picks what to draw by the type of the defender. Buttons go
 * last, because their place depends on which panels clear() left visible.
 */
#include "features/guildwar/mine_info_ui.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guildwar/war_tips.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "sim/battle_define.h"
#include "tables/npc_group.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

// The two panels take 980 of the width of 1100, which leaves margins of 44 and a gap of 32 between
// them.
constexpr Size kWindow{1100, 620}, kLeft{520, 490}, kRight{460, 490};
constexpr float kStep = 102, kUnit = 0.72f;
constexpr DropGroupStyle kPrizes{.toLeft = true, .scale = 0.85f};

Ref<MMLabel> text(Node& parent, const std::string& words, Vec2 at, float size = 24, Color color = C3_WHITE,
                  Vec2 anchor = {0, 0.5f}) {
  auto label = createMMLabel(words, size, at, {.anchor = anchor, .color = color});
  parent.addChild(label);
  return label;
}

}  // namespace

// --- what both windows have

void DefenderWindow::ctor(const OpenArgs& data, const std::string& title) { WarWindow::ctor(data, kWindow, title); }

// Must run before anything is added. It drops the old panels with all their labels, buttons and
// timers. The right panel is made even when it stays hidden, so right_ is never null afterwards.
void DefenderWindow::clear(bool attackable) {
  auto panel = [this](Ref<Node>& one, Size size, float x) {
    if (one) one->removeFromParent();
    one = make<Node>();
    one->setContentSize(size);
    one->setPosition(x, 46);
    one->addChild(createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, size, {0, 0}), -1);
    addChild(one);
  };
  // Alone, the left panel starts at (1100 - 520) / 2 = 290, which is the middle of the window.
  panel(left_, kLeft, attackable ? 44 : (kWindow.width - kLeft.width) / 2);
  panel(right_, kRight, kWindow.width - kRight.width - 44);
  right_->setVisible(attackable);
  // The final place is read before the shift, so the panel slides in from 80 further left and ends
  // exactly where it was laid out.
  Vec2 place = left_->position();
  left_->setX(place.x - 80);
  left_->runAction(act::ease(Ease::SineOut, act::moveTo(0.21f, place)));
}

void DefenderWindow::addHead(const Ref<Node>& head, const std::string& name) {
  text(*left_, name, {kLeft.width / 2, kLeft.height - 40}, 28, C3_RED1, {0.5f, 0.5f});
  head->setScale(0.6f);
  head->setPosition(62, kLeft.height - 52);
  left_->addChild(head);
}

void DefenderWindow::addUnit(int place, const Ref<Node>& unit) {
  // Places 1 to 3 run down one column at heights 340, 238 and 136, and 4 to 6 run down a second
  // one 112 to the right. Place 5 gives (5 - 1) % 3 = 1 and so stands at 238, level with place 2.
  Vec2 at = place == 0 ? Vec2{86, 238}
                       : Vec2{place <= 3 ? 226.f : 226.f + kStep * 1.1f, 340 - kStep * float((place - 1) % 3)};
  auto slot = createSprite(g_load_ui + "line_empty.png", at.x, at.y);
  left_->addChild(slot);
  // A null unit still leaves its empty slot on view.
  if (!unit) return;
  unit->setPosition(at);
  unit->setScale(kUnit);
  left_->addChild(unit, 1);
  // The angel's place gets no health bar.
  if (place == 0) return;
  for (const char* part : {"coin_bar_bg.png", "coin_bar_green.png"}) {  // who defends is unharmed
    auto bar = createSprite(g_load_ui + part, at.x, at.y + 46);
    bar->setScale(0.2f, 0.34f);
    left_->addChild(bar, 2);
  }
}

void DefenderWindow::addStage(int stage, int level) {
  Row row = g_dataManager->getRow("stage_info", stage, "entry");
  Ref<MMHeroItem> head;  // of the first one, beside the name
  // The place moves on for empty entries too, so a gap in the table stays a gap in the formation.
  for (int place = 1; int npc : unitsOf(g_dataManager->getRow("npc_group_info", row.integer("group0"), "entry"))) {
    auto portrait = [&] {
      auto one = make<MMHeroItem>(HeroFace::npc(npc));
      one->showLevel(level);
      return one;
    };
    addUnit(place++, npc > 0 ? portrait() : nullptr);
    // A second portrait of the first monster, because the other one already stands in its slot.
    if (npc > 0 && !head) head = portrait();
  }
  if (head) addHead(head, row.text("name"));
  addPrizes("b00075", make<MMDropGroup>(int(row.integer("visible_drops")), kPrizes), {getTxt("b00076")});
}

// The notes start at height 490 - 230 = 260 and each next one stands 62 lower, so a second is at
// 198. The first label is returned for callers that keep its text up to date; without notes the
// result is null.
Ref<MMLabel> DefenderWindow::addPrizes(const char* title, const Ref<Node>& prizes,
                                       const std::vector<std::string>& notes, Color color) {
  text(*right_, getTxt(title), {kRight.width / 2, kRight.height - 40}, 26, C3_YELLOW_GOLD, {0.5f, 0.5f});
  prizes->setPosition(70, kRight.height - 130);
  right_->addChild(prizes);
  float y = kRight.height - 230;
  Ref<MMLabel> first;
  for (auto& note : notes) {
    auto label = createMMLabel(note, 22, {kRight.width / 2, y},
                               {.dimensions = {400, 0}, .hAlign = HAlign::Center, .color = color});
    right_->addChild(label);
    if (!first) first = label;
    y -= 62;
  }
  return first;
}

void DefenderWindow::addAction(const char* picture, const char* name, const std::string& title,
                               std::function<void()> click) {
  // The button goes to the prizes if they are visible, otherwise to the lower right of the lone
  // left panel. This relies on clear() having set the visibility for the current defender.
  Node& panel = right_->isVisible() ? *right_ : *left_;
  auto button = createButton(g_load_ui + picture, "", {right_->isVisible() ? kRight.width / 2 : kLeft.width - 116, 50},
                             name, title, 28);
  button->setOnClickHandlerWithSound(std::move(click));
  panel.addChild(button, 5);
}

// --- a monster

void EventMonsterUI::ctor(const OpenArgs& data) {
  auto event = data.getOr<proto::WarEvent>();
  DefenderWindow::ctor(data, getTxt("war_event_title"));
  clear(true);
  constexpr int kHighest = 99;
  // A level of 0 or less in the event shows the monsters at 99 instead.
  addStage(event.level(), event.defender_npc_level() > 0 ? event.defender_npc_level() : kHighest);
  addAction("btn/btn_red.png", "btn_attack", getTxt("b00070"), [id = event.id()] { openEventAttack(id); });
}

// --- a mine

void RobMineTeamInfoUI::ctor(const OpenArgs& data) {
  mine_ = data.getOr<RobMineTeamInfoOpen>();
  Row island = g_war ? g_war->getIslandModelByEntry(mine_.mine.island_id) : Row();
  DefenderWindow::ctor(data, island ? island.text("name") : getTxt("b00005"));
  for (int i = 0; i < 2; ++i) {
    arrows_[i] = createButton(g_load_ui + (i ? "hero_train_arrow_right.png" : "hero_train_arrow_left.png"), "",
                              {i ? kWindow.width - 10 : 10, 300}, i ? "btn_next" : "btn_last");
    // With a single mine there is nowhere to turn. Hiding the arrows also means that turn() can
    // count on a list that isn't empty.
    arrows_[i]->setVisible(mine_.mine_ids.size() > 1);
    arrows_[i]->setCoolTime(0);
    arrows_[i]->setOnClickHandlerWithSound([this, i] { turn(i ? 1 : -1); });
    addChild(arrows_[i], 5);
  }
  // The data that opened the window already holds an answer, so the first drawing needs no
  // request. It does need g_war, from which showYield() reads the island.
  if (g_war && mine_.mine.mine_id) update();
  addEventListener(WAR_TOLD, this, &RobMineTeamInfoUI::askAgain);
}

// Asks about the shown mine again when the war reports a change. The window is redrawn only if the
// type of defender or the terms differ, because each redraw rebuilds the panels and repeats their
// slide. A new resource amount alone doesn't cause one.
void RobMineTeamInfoUI::askAgain() {
  proto::WarMineInfoReq request;
  request.set_mine_id(mine_.mine.mine_id);
  g_socketManager->request<proto::WarMineInfoRes>(
      request, this,
      [this, mine = mine_.mine.mine_id](const proto::WarMineInfoRes& reply) {
        // The terms are compared in serialized form, which covers all their fields at once.
        bool same = reply.defender_type() == mine_.info.defender_type() &&
                    reply.terms().SerializeAsString() == mine_.info.terms().SerializeAsString();
        // The player may have turned to another mine while the request was under way; its answer
        // must not overwrite the new one.
        if (mine != mine_.mine.mine_id || same) return;
        mine_.info = reply;
        update();
      },
      {}, {.noWait = true, .safeToRepeat = true});
}

void RobMineTeamInfoUI::onBackHandler() {
  // Holds the window through its own closing, since mine_ is still read afterwards.
  Ref<BaseUI> self = this;
  onCloseHandler();
  if (g_war && mine_.mine.island_id) openIsland(mine_.mine.island_id, mine_.mine.page());
}

// The next mine of the island. What the buttons do follows the mine that is shown.
void RobMineTeamInfoUI::turn(int step) {
  auto& ids = mine_.mine_ids;
  // An id that isn't in the list gives at == ids.size(), and the turn then starts from the first
  // mine.
  int at = int(std::find(ids.begin(), ids.end(), mine_.mine.mine_id) - ids.begin());
  int to = at < int(ids.size()) ? wrapIndex(at, step, int(ids.size())) : 0;
  proto::WarMineInfoReq request;
  request.set_mine_id(ids[size_t(to)]);
  // The comparison picks the arrow that was tapped: step -1 gives index 0, step 1 gives index 1.
  spend<proto::WarMineInfoRes>(*arrows_[step > 0], request, this,
                               [this, to](const proto::WarMineInfoRes& reply) {
                                 // Answer, id and index change together and only on a reply, so a
                                 // failed request leaves the window on the former mine. The index
                                 // counts from 1, so position 0 becomes 1.
                                 mine_.info = reply;
                                 mine_.mine.mine_id = mine_.mine_ids[size_t(to)];
                                 mine_.mine.mine_index = to + 1;
                                 update();
                               },
                               {}, {.safeToRepeat = true});
}

// Draws everything anew from mine_.info. clear() has to come first, then the defenders and the
// yield, then the buttons.
void RobMineTeamInfoUI::update() {
  const proto::WarMineInfoRes& info = mine_.info;
  int type = info.defender_type();
  // Compares by number, so HELD_BY_NOBODY has to stay the highest type that is handled here. For a
  // higher one, the panels stay as they were.
  if (type > proto::HELD_BY_NOBODY) return;  // nothing that this game knows
  // Leaves settlers, monsters and enemies. Own mines, those of comrades and those held by nobody
  // get no prizes and no attack.
  bool attackable = type != proto::HELD_BY_SELF && type != proto::HELD_BY_COMRADE && type != proto::HELD_BY_NOBODY;
  clear(attackable);
  if (type == proto::HELD_BY_SETTLER) showSettlers();
  else if (type == proto::HELD_BY_MONSTERS) addStage(info.level(), info.defender_npc_level());
  else if (type == proto::HELD_BY_NOBODY) showWon();
  else showTeam();
  showYield();
  // The defence buttons carry their own copy of the mine, while attack() reads mine_ at the moment
  // of the tap.
  auto ref = mine_.mine;
  if (type == proto::HELD_BY_SELF)
    addAction("btn/btn_gold.png", "btn_defence", getTxt("f00212"), [ref] { openDefence(ref); });
  // Only the player who beat the defenders may occupy the mine, and is recognized by nickname. The
  // deadline travels along to the defence window.
  if (type == proto::HELD_BY_NOBODY && info.attacker_name() == g_roleData->player.nickname)
    addAction("btn/btn_gold.png", "btn_occupy", getTxt("f00213"), [ref, cd = info.cd()] { openDefence(ref, cd); });
  if (!attackable) return;
  // Protection changes only the title here. attack() checks the time again, because it may have
  // run out by then.
  bool hard = info.protection_cd() > g_timeManager->getTime();
  addAction("btn/btn_red.png", "btn_attack", getTxt(hard ? "b00071" : "b00070"), [this] { attack(); });
}

// Settlers hide their level, but not their power. They fill the places without gaps.
void RobMineTeamInfoUI::showSettlers() {
  constexpr int kFace = 211000, kColumns = 2, kRows = 3;
  Row guard = g_dataManager->getRow("guildwar_random_event_npc", mine_.info.npc_id(), "id");
  Row group = g_dataManager->getRow("npc_group_info", guard.integer("group0"), "entry");
  int64_t power = 0;
  std::vector<Ref<Node>> units;
  for (int npc : unitsOf(group)) {
    // Empty entries are skipped, so the units move up; addStage() keeps such gaps.
    if (npc <= 0) continue;
    power += g_dataManager->getRow("npc_info", npc, "entry").integer("ability");
    units.push_back(make<MMHeroItem>(HeroFace::npc(npc)));
  }
  if (!units.empty()) {
    addHead(make<MMHeroItem>(HeroFace::npc(kFace)), guard.text("name"));
    text(*left_, "Lv.", {118, kLeft.height - 34});
    text(*left_, "??", {156, kLeft.height - 34}, 24, C3_YELLOW);
  }
  // Fills up with null units, so that six slots are drawn however few settlers there are.
  units.resize(size_t(kColumns * kRows));
  // Fills the front and back places in turn: i = 0, 1, 2, 3, 4, 5 become places 1, 4, 2, 5, 3, 6.
  // Three settlers thus stand at 1, 4 and 2.
  for (int i = 0; i < kColumns * kRows; ++i) addUnit(1 + i % kColumns * kRows + i / kColumns, units[size_t(i)]);
  Ref<Node> angel;
  // Without a row for the angel its slot stays empty. With one, its ability counts towards the
  // power, which is why that label is made only afterwards.
  if (Row info = g_dataManager->getRow("angel_info", group.integer("angel"), "entry")) {
    angel = make<MMAngelItem>(AngelFace(int(info.integer("angel_entry")), int(info.integer("star"))));
    power += info.integer("ability");
  }
  addUnit(0, angel);
  text(*left_, getTxt("b00064") + toText(power), {kLeft.width - 24, kLeft.height - 78}, 24, C3_YELLOW_GOLD, {1, 0.5f});
  addPrizes("b00075", make<MMDropGroup>(int(guard.integer("drops")), kPrizes), {getTxt("b00076")}, C3_ORANGE);
}

// Draws a team of players, whether the player's own, a comrade's or an enemy's. Name, guild, power
// and units are common to them; the prizes, the holding time and the protection follow for an
// enemy only.
void RobMineTeamInfoUI::showTeam() {
  const proto::WarDefender& defender = mine_.info.defender();
  const proto::ServerTeamBase& team = defender.team();
  auto head = make<MMPlayerHeadBox>(team.avatar(), team.avatar_type(), team.level());
  head->setScale(0.75f);
  head->setPosition(62, kLeft.height - 56);
  left_->addChild(head);
  text(*left_, team.name(), {118, kLeft.height - 34}, 24,
       mine_.info.defender_type() == proto::HELD_BY_ENEMY ? C3_RED1 : C3_GREEN);
  auto guild = text(*left_, defender.guild_name(), {118, kLeft.height - 66}, 22, C3_WHITE2);
  // The flag stands behind the guild's name, so the label must exist first for its width. Guilds
  // that the war doesn't know get none.
  if (auto* known = g_war->getGuildInfoByMember(guid(defender.district(), defender.guild()))) {
    auto flag = createSprite(flagPicture(known->index), 118 + guild->width() + 24, kLeft.height - 72);
    flag->setScale(0.4f);
    left_->addChild(flag);
  }
  text(*left_, getTxt("b00064") + toText(team.fightability()), {kLeft.width - 24, kLeft.height - 34}, 24,
       C3_YELLOW_GOLD, {1, 0.5f});
  text(*left_, team.origin(), {kLeft.width - 24, kLeft.height - 66}, 22, C3_WHITE2, {1, 0.5f});
  // Index 0 is the angel's and 1 to 6 are the fighters', matching the places of addUnit().
  std::array<Ref<Node>, 7> units;
  for (auto& unit : team.units()) {
    Ref<MMPortrait> portrait;
    if (!isAngelFighter(unit.type())) portrait = make<MMHeroItem>(HeroFace(unit));
    else portrait = make<MMAngelItem>(AngelFace(unit.refer(), unit.star(), unit.level()));
    portrait->showLevel(unit.level());
    // The clamp keeps any position within the array: 0 becomes 1 and 9 becomes 6. If two fighters
    // claim one place, the later one is shown.
    units[size_t(isAngelFighter(unit.type()) ? 0 : std::clamp(unit.position(), 1, 6))] = portrait;
  }
  for (int place = 0; place <= 6; ++place) addUnit(place, units[size_t(place)]);
  if (mine_.info.defender_buffs_size()) {
    auto buffs = createButton(g_load_ui + "mainSceneImg/guildWarBuff.png", "", {kLeft.width - 52, 360}, "btn_buffs");
    buffs->setScale(0.7f);
    // The tip takes whole buff messages, but the answer has only their entries, so each is wrapped
    // here.
    std::vector<proto::WarBuff> list;
    for (int entry : mine_.info.defender_buffs()) list.emplace_back().set_entry(entry);
    setPressTip(*buffs, [list] { return make<ConsortiaBattleBuffTip>(list, false); });
    left_->addChild(buffs, 2);
  }
  if (mine_.info.defender_type() != proto::HELD_BY_ENEMY) return;
  // For a held mine cd() is the moment since when it has been held, and the text counts up from
  // it. In showWon() the same field is a moment to count down to.
  int64_t now = g_timeManager->getTime(), since = mine_.info.cd(), until = mine_.info.protection_cd();
  auto held = [since] {
    return since > 0 ? getTimeStr5(g_timeManager->getTime() - since) + getTxt("b00072") : getTxt("b00073");
  };
  auto time = addPrizes("b00065", make<MMDropGroup>(mine_.info.drop(), kPrizes), {held(), getTxt("b00068")});
  // The timer hangs on right_, which also owns the label, so both go when clear() replaces the
  // panel.
  right_->schedule([time = time.get(), held] { time->setText(held()); }, 1);
  if (until <= now) return;
  auto guarded = text(*right_, "", {kRight.width / 2, 104}, 24, C3_RED1, {0.5f, 0.5f});
  // When protection ends the whole window is drawn again, which also gives the attack button its
  // ordinary title.
  guarded->countDown(until, {.format = [](int64_t left) { return getTxt("b00074") + getTimeStr5(left); },
                             .finished = [this] { update(); }});
}

void RobMineTeamInfoUI::showWon() {
  auto line = [this](const std::vector<ContentItem>& parts, float y) {
    auto node = createContentNode(parts);
    node->setAnchor(0.5f, 0.5f);
    node->setPosition(kLeft.width / 2, y);
    left_->addChild(node);
  };
  line({{.text = getTxt("b00056"), .fontSize = 32, .color = C3_YELLOW_GOLD}}, kLeft.height - 60);
  line({{.text = getTxt("b00057")},
        {.text = mine_.info.attacker_name(), .color = C3_YELLOW_GOLD},
        {.text = getTxt("b00058")}},
       kLeft.height - 120);
  left_->addChild(createMMLabel(getTxt("b00060"), 24, {kLeft.width / 2, kLeft.height - 190},
                                {.dimensions = {430, 0}, .hAlign = HAlign::Center, .color = C3_WHITE2}));
  auto time = text(*left_, "", {kLeft.width / 2, kLeft.height - 260}, 26, C3_YELLOW_GOLD, {0.5f, 0.5f});
  // Counts down to cd(); once nothing is left the clock stays at 00:00.
  time->countDown(mine_.info.cd(), {.format = [](int64_t left) {
                    return (left > 0 ? getClockText(left) : "00:00") + getTxt("b00059");
                  }});
}

// What the mine gives in an hour, and what has come together.
void RobMineTeamInfoUI::showYield() {
  Row island = g_war->getIslandModelByEntry(mine_.mine.island_id);
  std::string icon = dropPicture({int(island.integer("resource_type")), int(island.integer("resource_refer"))});
  // Every line ends with the icon of the island's resource. Subtracting half the height puts the
  // middle of the line at y, whatever the height of its parts.
  auto line = [&](std::vector<ContentItem> parts, float y) {
    for (ContentItem& part : parts) part.fontSize = 20;  // leaves room for the button
    parts.push_back({.picture = icon, .scale = 0.3f});
    auto node = createContentNode(parts);
    node->setPosition(30, y - node->height() / 2);
    left_->addChild(node);
  };
  const proto::WarMineInfoRes& info = mine_.info;
  std::vector<ContentItem> parts{{.text = getTxt("f00210") + " " + toText(info.base_efficiency())}};
  bool settlers = info.defender_type() == proto::HELD_BY_SETTLER;
  // Settlers show the bonus even when it is zero, as "+0"; for other defenders a zero is left out.
  if (info.extra_efficiency() > 0 || settlers)
    parts.push_back({.text = "+" + toText(info.extra_efficiency()), .color = C3_GREEN});
  parts.push_back({.text = "/" + getTxt("c00163"), .gap = 8});
  line(parts, 66);
  // The amount is shown for a range of types, so the order of the enum decides which holders have
  // one.
  if (info.defender_type() >= proto::HELD_BY_SELF && info.defender_type() <= proto::HELD_BY_ENEMY)
    line({{.text = getTxt("f00211") + " " + toText(info.resource_amount()), .gap = 8}}, 30);
}

// Settlers are attacked without a question. Otherwise at most one warning is shown, and the attack
// goes on only once it is confirmed.
void RobMineTeamInfoUI::attack() {
  auto go = [this] { openMineAttack(mine_.mine, false, mine_.info.terms()); };
  if (mine_.info.defender_type() == proto::HELD_BY_SETTLER) return go();
  // Full mines come before protection: if both hold, the player is asked only about the full
  // mines.
  const char* warning = firstWar() && firstWar()->isFull()                      ? "war_mines_full"
                        : mine_.info.protection_cd() > g_timeManager->getTime() ? "war_strong_attack"
                                                                                : nullptr;
  if (warning) MMAlert::show(getTxt(warning), {.ok = go, .isCancel = true, .target = this});
  else go();
}

}  // namespace zaro
