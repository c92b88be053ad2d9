/*
 * Shows the mines of one island page by page, for both guild wars. Arrows and swipes turn into a
 * page number, the page is requested from the server, and the reply is made into cells that the
 * common base window lays out. The base's page counters change only at that last step, so they
 * describe what is on the screen. In the first war a click on a mine replaces this window with the
 * one for that mine; in the second the player can also gather on a free place or give up a mine.
 */
#include "features/guildwar/island_window.h"

#include <algorithm>
#include <cmath>

#include "engine/action.h"
#include "features/guildwar/auto_result.h"
#include "features/guildwar/gather_panel.h"
#include "features/guildwar/war_entry.h"
#include "model/my_group_info_data.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"
#include "widgets/star_panel.h"

namespace zaro {
namespace {

constexpr Size kWindow{1140, 620}, kGround{1060, 440};

}  // namespace

// --- a mine

void MineSpot::ctor(const std::string& picture, std::function<void()> click) {
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  button_ = createButton(picture, "", {kSize.width / 2, 118});
  // Pictures taller than 120 are shrunk to that height and smaller ones stay as they are: 160
  // gives 0.75. The inner max keeps a picture without height from dividing by zero.
  float scale = std::min(1.f, 120 / std::max(button_->height(), 1.f));
  button_->setScale(scale);
  // The touch area is given in the button's own units, before scaling. Dividing by the scale keeps
  // it at 200 by 180 on the screen; at 0.75 that is about 267 by 240. It is centred on the picture
  // and may reach beyond it.
  Size touch{200 / scale, 180 / scale};
  button_->setTouchRect(
      {(button_->width() - touch.width) / 2, (button_->height() - touch.height) / 2, touch.width, touch.height});
  button_->setOnClickHandlerWithSound(std::move(click));
  addChild(button_);
}

void MineSpot::addPlate(const std::string& level, const std::string& name, Color color) {
  auto plate = createSprite(g_load_ui + "sociatyBattle/robmine/robmine_namebg.png", kSize.width / 2, kSize.height - 18);
  plate->setScaleX(1.35f);
  addChild(plate);
  // Without a level the gap goes too, so that the name alone stays centred.
  auto line = createContentNode({{.text = level, .fontSize = 20, .color = C3_ORANGE2, .gap = level.empty() ? 0.f : 6.f},
                                 {.text = name, .fontSize = 22, .color = color}});
  line->setAnchor(0.5f, 0.5f);
  line->setPosition(plate->position());
  // A line wider than 200 is shrunk to fit the plate: 250 gives 0.8.
  line->setScale(std::min(1.f, 200 / std::max(line->width(), 1.f)));
  addChild(line);
}

// Notes stack downwards in the order of the calls, the first at height 44 and the second at 22.
// The label is returned so that the caller can go on changing its text.
Ref<MMLabel> MineSpot::addNote(const std::string& text, Color color) {
  auto note = createMMLabel(text, 20, {kSize.width / 2, 44 - 22.f * float(notes_++)}, {.color = color});
  addChild(note);
  return note;
}

void MineSpot::addMark(const Ref<Node>& mark, Vec2 at, float scale) {
  mark->setPosition(at);
  mark->setScale(scale);
  addChild(mark);
}

// --- what both windows have

// Takes a finger that moves sideways, also from a mine that it began on.
class MinePages : public MMNode {
 public:
  void ctor(std::function<void(int step)> swiped) {
    // Covers the same area as the ground picture, from x 40 and y 106.
    setTouchRect({(kWindow.width - kGround.width) / 2, 326 - kGround.height / 2, kGround.width, kGround.height});
    setTouchHandler([this, swiped = std::move(swiped)](TouchPhase phase, Vec2 at) {
      // The start is kept when the finger goes down, and the distance counts only when it is
      // lifted. Ending 80 to the left of the start gives step 1, the next page; 60 or less does
      // nothing.
      if (phase == TouchPhase::Began) start_ = at.x;
      else if (float moved = at.x - start_; phase == TouchPhase::Ended && std::abs(moved) > kSwipe)
        swiped(moved < 0 ? 1 : -1);
      return phase == TouchPhase::Began;
    });
  }
  // A third of the swipe length, 20, is enough to claim the finger, well before the 60 at which a
  // page turns.
  bool takesDrag(Vec2 moved) const override { return std::abs(moved.x) > kSwipe / 3; }

 private:
  static constexpr float kSwipe = 60;
  float start_ = 0;
};

void IslandWindow::ctor(const OpenArgs& data, const std::string& title) {
  WarWindow::ctor(data, kWindow, title);
  auto ground = createScale9Sprite(g_load_ui + "robmine_mine_bg.png", {20, 20, 20, 20}, kGround);
  ground->setPosition(kWindow.width / 2, 326);
  addChild(ground);
  mines_ = make<MinePages>([this](int step) { swipe(step); });
  addChild(mines_, 1);
  bottom = make<Node>();
  bottom->setPosition(kWindow.width / 2, 66);
  addChild(bottom, 1);
  pageText_ = add_txt(24, "", kWindow.width - 150, 66, this);
  // News of the war makes the window ask again, so a page can be rebuilt without any click by the
  // player.
  addEventListener(WAR_TOLD, this, &IslandWindow::askAgain);
  for (int i = 0; i < 2; ++i) {
    arrows_[i] = createButton(g_load_ui + (i ? "img_arrow_right.png" : "img_arrow_left.png"), "",
                              {i ? kWindow.width - 26 : 26, 326}, i ? "btn_next" : "btn_last");
    arrows_[i]->setCoolTime(0);
    arrows_[i]->setOnClickHandlerWithSound([this, i] { turn(i ? 1 : -1); });
    // Hidden until showPage knows that there is more than one page.
    arrows_[i]->setVisible(false);
    addChild(arrows_[i], 2);
  }
}

// Round in a circle.
void IslandWindow::turn(int step) {
  // With 5 pages, a step on from 5 gives 6 and so page 1, and a step back from 1 gives 0 and so
  // page 5.
  int to = page_ + step;
  leaf(to < 1 ? pages_ : to > pages_ ? 1 : to);
}

// A swipe stops at the first and the last page, unlike the arrows.
void IslandWindow::swipe(int step) {
  int to = page_ + step;
  if (to < 1 || to > pages_) g_alertManager->floatMsg(getTxt(to < 1 ? "f00219" : "f00220"));
  else leaf(to);
}

void IslandWindow::showPage(int page, int pages, const std::vector<Ref<Node>>& mines) {
  // turn and swipe count from these values, which means from the page last shown, not from one
  // still being asked for.
  page_ = page;
  pages_ = pages;
  // This also removes a text set by showNote, so a note has to be added after the page is shown.
  mines_->removeAllChildren();
  const float upper = mines.size() > 3 ? 426 : 326;  // a single row stands in the middle
  for (size_t i = 0; i < std::min<size_t>(mines.size(), kMinesOnPage); ++i) {
    // The columns stand at x 240, 570 and 900. With more than three mines the rows lie at 426 and
    // 213; mines beyond kMinesOnPage are left out.
    mines[i]->setPosition(kWindow.width / 2 + 330 * (float(i % 3) - 1), i < 3 ? upper : upper - 213);
    mines_->addChild(mines[i]);
  }
  pageText_->setText(pages > 0 ? getTxt("f00215", page, pages) : getTxt("f00214"));
  for (auto& arrow : arrows_) arrow->setVisible(pages > 1);
}

void IslandWindow::showNote(const std::string& text) {
  mines_->addChild(createMMLabel(text, 34, {kWindow.width / 2, 326}, {.color = C3_YELLOW_GOLD}));
}

// --- the first war

class RobMineSubCell : public MineSpot {
 public:
  void ctor(const proto::WarMine& mine, int number, const Row& island, std::function<void()> click) {
    // A mine counts as held when its owner has a name; the checks for the player and the guild
    // below depend on that, so an empty owner never matches either.
    bool held = !mine.owner().name().empty();
    bool fought = mine.status() == proto::WarMine::FOUGHT, won = mine.status() == proto::WarMine::WON;
    MineSpot::ctor(minePicture(island), std::move(click));
    setName("mine_" + toText(number));
    addMark(createMMLabel(toText(number), 26, {}, {.color = C3_YELLOW_GOLD}), {52, 150});
    bool own = held && isOwnPlayer(mine.owner().id()), ours = held && isSame(mine.owner().guild_id(), ownGuild());
    if (fought) addMark(createSwords(), {kSize.width / 2, 120});
    if (won) addMark(createSign(), {kSize.width / 2, 120});
    if (!held) {
      std::string guard = g_dataManager->getRow("stage_info", mine.defender_npc_group(), "entry").text("name");
      // A mine without an owner shows its state if it is fought over or won, and otherwise the
      // name of the group that guards it.
      addPlate("", fought ? getTxt("f00221") : won ? getTxt("f00223") : guard, fought || won ? C3_WHITE : C3_RED1);
    } else {
      addPlate(own ? "" : "Lv" + toText(mine.owner().level()), own ? getTxt("f00222") : mine.owner().name(),
               fought ? C3_WHITE
               : ours ? C3_GREEN
                      : C3_RED1);
      // The flag is left out when there is no current war data or it does not know the owner's
      // guild.
      if (auto* guild = g_war ? g_war->getGuildInfoByMember(mine.owner().guild_id()) : nullptr)
        addMark(createSprite(flagPicture(guild->index)), {246, 96}, 0.6f);
      if (!ours && !fought) addMark(createSprite(g_load_ui + "robmine_sign.png"), {52, 96}, 0.7f);
      auto time = addNote("", C3_VIP_YELLOW_LIGHT);
      // The label is a child of this cell, whose own schedule runs the function, so a plain
      // pointer is enough. The start time is copied because the mine is only a reference to the
      // caller's data.
      auto show = [time = time.get(), since = mine.occupied()] {
        time->setText(getTimeStr5(g_timeManager->getTime() - since));
      };
      // Fills in the time at once; otherwise the note would stay blank until the first tick a
      // second later.
      show();
      schedule(show, 1);
    }
    // Compared with the server's clock once, when the cell is made; the mark changes only with the
    // next rebuild of the page.
    if (mine.protection_cd() > g_timeManager->getTime())
      addMark(createSprite(g_load_ui + "robmine_icon_sh.png"), {246, 160}, 0.7f);
  }

 private:
  static Ref<Node> createSwords() {
    auto swords = createEffect("55000");
    swords->playAnimation("body", true);
    return swords;
  }

  // Marks a mine that the player has won and may take.
  static Ref<Node> createSign() {
    auto sign = make<Node>();
    auto picture = createSprite(g_load_ui + "sociatyBattle/robmine/robmine_zhan.png");
    picture->runAction(act::repeatForever(act::jumpBy(1, {}, 20, 1)));
    sign->addChild(picture);
    return sign;
  }
};

void RobMineUI::ctor(const OpenArgs& data) {
  auto open = data.getOr<RobMineOpen>();
  island_ = open.island;
  // Without an island row the window gets a general title and requests no page.
  IslandWindow::ctor(data, island_ ? island_.text("name") : getTxt("b00005"));
  if (island_) askPage(open.page);
  g_socketListener->addEventListener<proto::WarPrizeNtf>(this, &RobMineUI::onAttacked);
}

void RobMineUI::leaf(int page) {
  // While clouds_ still points to the effect of the last turn, a further turn is dropped. The
  // arrows have no cool time of their own, so this is what holds back quick clicks.
  if (clouds_) return;
  auto clouds = playEffect(*this, "cloud", "effect", {kWindow.width / 2, 326}, 3);
  clouds->setScale(1.7f, 1.5f);
  clouds_ = clouds.get();
  askPage(page);
}

void RobMineUI::askPage(int page) {
  proto::WarIslandReq request;
  request.set_id(int(island_.integer("entry")));
  request.set_page(page);
  g_socketManager->request<proto::WarIslandRes>(
      request, this, [this](const proto::WarIslandRes& reply) { update(reply); }, {}, {.safeToRepeat = true});
}

void RobMineUI::update(const proto::WarIslandRes& reply) {
  std::vector<Ref<Node>> mines;
  for (int i = 0; i < reply.mines_size(); ++i) {
    auto& mine = reply.mines(i);
    // Numbers run on across the pages: the first mine of page 2 gets kMinesOnPage + 1.
    int number = kMinesOnPage * (reply.page() - 1) + i + 1;
    // The click comes long after the reply has been handled, so the mine and the whole reply are
    // copied into it.
    mines.push_back(
        make<RobMineSubCell>(mine, number, island_, [this, mine, number, reply] { openMine(mine, number, reply); }));
  }
  showPage(reply.page(), pageOf(reply.mine_count(), kMinesOnPage), mines);
  bottom->removeAllChildren();
  // The bonus line appears only on islands with at least three mines and a level other than 3. The
  // old line is already removed by then, so nothing stale stays behind.
  if (reply.mine_count() < 3 || island_.integer("level") == 3) return;
  // Rounded to a tenth of a percent: 0.1234 becomes 123, then 12.3%.
  std::string bonus = toText(std::round(reply.addition() * 1000) / 10) + "%";
  auto line = reply.guild_name().empty()
                  ? createContentNode({{.text = getTxt("f00218"), .gap = 8}, {.text = bonus}})
                  : createContentNode({{.text = getTxt("f00216"), .gap = 8},
                                       {.text = reply.guild_name(), .color = C3_YELLOW_GOLD, .gap = 8},
                                       {.text = getTxt("f00217")},
                                       {.text = "+" + bonus, .color = C3_GREEN}});
  line->setAnchor(0.5f, 0.5f);
  bottom->addChild(line);
}

void RobMineUI::openMine(const proto::WarMine& mine, int index, const proto::WarIslandRes& island) {
  // A mine under attack gets a message, and its details are not requested.
  if (mine.status() == proto::WarMine::FOUGHT) return g_alertManager->floatMsg(getTxt("war_mine_busy"));
  proto::WarMineInfoReq request;
  request.set_mine_id(mine.id());
  // Carries the running number across pages, not the position within the page.
  WarMineRef ref{int(island_.integer("entry")), mine.id(), index};
  g_socketManager->request<proto::WarMineInfoRes>(
      request, this,
      [this, ref,
       ids = std::vector<int>(island.mine_ids().begin(), island.mine_ids().end())](const proto::WarMineInfoRes& reply) {
        // Closing may drop the last other reference to this window, so one is held here until the
        // next window has been opened.
        Ref<BaseUI> self = this;
        onCloseHandler();
        g_systemEventManager->openUI(UI_ROB_MINE2, RobMineTeamInfoOpen{.info = reply, .mine = ref, .mine_ids = ids});
      },
      {}, {.safeToRepeat = true});
}

// --- the second war

class IslandsBox : public MineSpot {
 public:
  void ctor(const proto::WarMine2& mine, int place, bool ours, bool robbed, MMNode* window) {
    Row kind = g_dataManager->getRow("sparda_efficiency", mine.entry(), "entry");
    MineSpot::ctor(g_load_ui + "consortiaBattle/500" + kind.text("level") + ".png",
                   [id = mine.id()] { openMine2(id); });
    // Rows without an effect give null. The light is added at -1 so that it lies behind the
    // picture.
    if (auto light = gatherEffect(kind)) {
      light->setPosition(kSize.width / 2, 118);
      addChild(light, -1);
    }
    setName("mine_" + toText(place));
    addPlate("Lv" + toText(mine.level()), mine.nickname(), ours ? C3_GREEN : C3_RED1);
    addMark(make<MMStarPanel>(int(kind.integer("quality"))), {kSize.width / 2, 66}, 0.7f);
    auto time = addNote("", C3_YELLOW_GOLD);
    // A mine whose end has passed shows a fixed zero. It gets no countdown and so no finished
    // callback, which would otherwise ask for the page again.
    if (mine.end_time() > g_timeManager->getTime()) {
      time->countDown(mine.end_time(), {.format = getClockText, .finished = askLater(*this)});
    } else {
      time->setText(getClockText(0));
    }
    addNote(getTxt("b00064") + toText(mine.real_ability()), C3_WHITE);
    // The shield is shown only on other guilds' mines; on the player's own guild's mines can_rob
    // is not considered.
    if (!mine.can_rob() && !ours) addMark(createSprite(g_load_ui + "robmine_icon_sh.png"), {246, 160}, 0.7f);
    if (robbed) addMark(createSprite(g_load_ui + "sociaty/robmine/robmine_sign.png"), {kSize.width / 2 + 40, 96}, 0.8f);
    if (!isOwnPlayer(mine.owner())) return;
    auto giveUp = createButton(g_load_ui + "btn/btn_close_mini.png", "", {250, 190}, "btn_giveup");
    // The handler lives in the button and so keeps a plain pointer to it. The question takes a Ref
    // instead, because it can outlast the cell when the page is rebuilt. The reminder is forgotten
    // only once the server has confirmed.
    giveUp->setOnClickHandlerWithSound([window, id = mine.id(), giveUp = giveUp.get()] {
      auto ask = [window, id, button = Ref(giveUp)] {
        proto::WarGiveUpReq2 request;
        request.set_mineid(id);
        spend<proto::WarGiveUpRes2>(*button, request, window, [id](const proto::WarGiveUpRes2&) {
          g_groupInfo->forgetIslandGather(gatherReminder(id));
        });
      };
      MMAlert::show(getTxt("x06034"), {.ok = ask, .isCancel = true, .target = window});  // mines come and go
    });
    addChild(giveUp);
  }
};

void IslandsUI::ctor(const OpenArgs& data) {
  island_ = data.getOr<IslandsOpen>();
  IslandWindow::ctor(data, island_.model ? island_.model.text("name") : getTxt("b00005"));
  // Without a model there is no level to ask with, so neither listeners nor controls are set up.
  if (!island_.model) return;
  bool ours = isSame(island_.guild.member, ownGuild());
  // The text is centred on the own guild's island and moved left on others, to leave room for the
  // check box.
  bottom->addChild(createMMLabel(getTxt("w03001"), 24, {ours ? 0.f : -336.f, 0}));
  if (!ours) {
    auto box = make<MMCheckBox>(g_load_ui + "btn/ui_checkBox_bg.png", g_load_ui + "btn/ui_checkBox_bg1.png",
                                [this](bool selected) {
                                  isNoFight = selected;
                                  // Hiding mines changes how many pages there are, so the list
                                  // starts again from the first.
                                  askPage(1);
                                });
    box->setName("check_hide");
    box->setPosition(-126, 0);
    bottom->addChild(box);
    bottom->addChild(createMMLabel(getTxt("war_hide_robbed"), 24, {-90, 0}, {.anchor = {0, 0.5f}}));
  }
  g_socketListener->addEventListener<proto::WarGatherRes>(this, &IslandsUI::onGathering);
  addEventListener(GUILD_BATTLE_AUTO_FIGHT_SUCCESS, this, &IslandsUI::onRobbed);
  askPage(1);
}

// The island is named by its guild member and its level, not by an entry as in the first war, and
// the filter travels with each request.
void IslandsUI::askPage(int page) {
  proto::WarIslandReq2 request;
  request.set_hide(isNoFight);
  *request.mutable_member() = island_.guild.member;
  request.set_level(int(island_.model.integer("level")));
  request.set_page(page);
  g_socketManager->request<proto::WarIslandRes2>(
      request, this, [this](const proto::WarIslandRes2& reply) { update(reply); }, {}, {.safeToRepeat = true});
}

void IslandsUI::update(const proto::WarIslandRes2& reply) {
  bool ours = isSame(reply.member(), ownGuild());
  std::vector<Ref<Node>> mines;
  for (auto& mine : reply.mine_list())
    mines.push_back(make<IslandsBox>(mine, int(mines.size()) + 1, ours, robbed_.contains(mine.id()), this));
  // The old button goes away with the old page, so the reference is cleared and set again only
  // when this page has a free place.
  free_ = nullptr;
  // The free place takes up a cell of its own, so it is offered only if the page has room for one
  // more.
  if (reply.can_mine() && mines.size() < kMinesOnPage) {
    auto place = make<MMNode>();
    place->setAnchor(0.5f, 0.5f);
    place->setContentSize(MineSpot::kSize);
    place->addChild(
        createSprite(g_load_ui + "sociatyBattle/robmine/robmine_yinying.png", MineSpot::kSize.width / 2, 80));
    free_ = createButton(g_load_ui + "sociatyBattle/robmine/robmine_zhan.png", "", {MineSpot::kSize.width / 2, 110},
                         "btn_gather");
    free_->setOnClickHandlerWithSound([this] { askGathers(); });
    breath(free_.get(), {.forever = true, .scale = 1.3f});
    place->addChild(free_);
    mines.push_back(place);
  }
  // At least one page is reported, so an empty island reads as page 1 of 1 and not as the text for
  // no pages.
  showPage(reply.page(), std::max(1, reply.total_page()), mines);
  if (mines.empty()) showNote(getTxt("w03008"));
}

// Reached only through the button in free_, which has to exist here because spend is given it. An
// empty list of choices ends in a message and opens no panel.
void IslandsUI::askGathers() {
  proto::WarGathersReq request;
  request.set_level(int(island_.model.integer("level")));
  spend<proto::WarGathersRes>(*free_, request, this, [this](const proto::WarGathersRes& reply) {
    if (!reply.minelist_size()) return g_alertManager->floatMsg(getTxt("w03009"));
    IslandsSelectedGatherPanel::show(reply, int(island_.model.integer("entry")), this);
  });
}

}  // namespace zaro
