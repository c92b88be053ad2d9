/*
 * Shows widgets of the guild wars together on one screen, each at a fixed place. The list of mines
 * on the left is filled by a reply from the server; the others get table rows, the player's own
 * heroes and angels, or sample numbers. The team collected in WarWidgetsUI::ctor is used twice:
 * for the line-up, and for the result panel that a tap on the boss card opens.
 */
#include "develop/war_widgets.h"

#include "engine/scroll_view.h"
#include "features/guildwar/island_window.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "widgets/portrait.h"

namespace zaro {

static Row islandOf(int entry) { return g_dataManager->getRow("guildwar_island_info", entry, "entry"); }

void RobMineLeftPanel::ctor() {
  setContentSize(kSize);
  auto list = createListView(0, 0, kSize.width, kSize.height);
  list->setCellSize({kSize.width, 70});
  addChild(list);
  // The list stays empty until the reply is there. The handler has only a bare pointer to the
  // list, which belongs to this panel, so it must not run once the panel is gone.
  g_socketManager->request<proto::WarOwnMinesRes>(
      proto::WarOwnMinesReq(), this,
      [list = list.get()](const proto::WarOwnMinesRes& reply) {
        std::vector<proto::WarOwnMine> mines(reply.mines().begin(), reply.mines().end());
        list->reloadByData(mines, [](const proto::WarOwnMine& mine, int) {
          auto button = createButton(g_load_ui + "btn/btn_blue.png", "", {kSize.width / 2, 35}, "",
                                     islandOf(mine.island_id()).text("name") + toText(mine.idx()));
          // Takes a copy of the mine, since the vector goes away at the end of the reply's
          // handler.
          button->setOnClickHandlerWithSound([mine] {
            // Asked at the tap and not when the button is made, as the war may have changed in
            // between.
            if (firstWar()) openIsland(mine.island_id(), mine.page());
          });
          return button;
        });
      },
      {}, {.safeToRepeat = true, .service = kindOf(War::First).service});
}

void RobMinePage::ctor(const Row& island, int mines) {
  setContentSize(kSize);
  auto pages = make<PageView>(kSize);
  pages->setPages(pageOf(mines, kMinesOnPage), [island, mines](int page) {
    auto cell = make<Node>();
    cell->setContentSize(kSize);
    // Stops at the end of the page or of the mines, whichever comes first. If a page held six,
    // nine mines would leave 7, 8 and 9 for the second page.
    for (int i = 0; i < kMinesOnPage && page * kMinesOnPage + i < mines; ++i) {
      auto mine = make<MineSpot>(minePicture(island), [] {});
      mine->setScale(0.6f);
      // Three columns at 100, 300 and 500; the first three mines stand in the upper row, the
      // others in the lower.
      mine->setPosition(100 + 200 * float(i % 3), i < 3 ? 220 : 80);
      mine->addChild(createMMLabel(toText(page * kMinesOnPage + i + 1), 30, {150, 40}));
      cell->addChild(mine);
    }
    return cell;
  });
  addChild(pages);
}

void SociatyBattleBossGuildItem::ctor(int kind, std::function<void()> click) {
  // One number picks both pictures: kind 1 takes hero_try_bg_1.png and hero_try_type_1.png.
  std::string number = toText(kind) + ".png";
  auto card = createButton(g_load_ui + "hero_try_bg_" + number);
  card->setPressScale(1.1f);
  card->setOnClickHandlerWithSound(std::move(click));
  Vec2 middle{card->width() / 2, card->height() / 2};
  card->addChild(createSprite(g_load_ui + "hero_try_type_" + number, middle.x, middle.y - 50));
  openLabel_ = createMMLabel("", 28, middle - Vec2{0, 150}, {.dimensions = {435, 33}, .hAlign = HAlign::Center});
  card->addChild(openLabel_);
  addChild(card);
}

void GuildBattleResResultPanel::ctor(bool won, const std::vector<int>& heroes, int angel, const DropList& drops) {
  // Describes a level and experience as they are now, with no gain filled in.
  auto still = [](int64_t level, int64_t exp) { return ExpChange{.level = int(level), .exp = exp}; };
  const ClientPlayer& player = g_roleData->player;
  BattleResultShow show{.win = won, .player = still(player.level, player.xp), .drops = drops};
  // An angel the player doesn't own, or one without server data, is left out; so are unknown
  // heroes below.
  if (ClientAngel* own = g_roleData->getAngelByEntry(angel); own && own->serverInfo)
    show.angels.push_back({*own, still(own->serverInfo->level(), own->serverInfo->exp())});
  for (int entry : heroes) {
    if (ClientHero* hero = g_roleData->getHeroByEntry(entry))
      show.heroes.push_back({*hero, still(hero->level, hero->xp)});
  }
  // Has to be set before show is moved into the base class on the next line.
  show.goOn = [this] { removeFromParent(); };
  BattleEndLayer::ctor(std::move(show));
}

void WarWidgetsUI::ctor(const OpenArgs& data) {
  constexpr Size kWindow{1160, 600};
  BaseUI::ctor(data, {.background = "ui_bg", .backgroundSize = kWindow, .backButton = true, .closeButton = false});
  auto show = [this](const Ref<Node>& widget, Vec2 at, float scale = 1) {
    widget->setPosition(at);
    widget->setScale(scale);
    addChild(widget);
  };
  show(make<RobMineLeftPanel>(), {30, 50});
  constexpr int kIsland = 101, kMines = 9;
  show(make<RobMinePage>(islandOf(kIsland), kMines), {280, 30});
  auto monsters = MMLineUpCell::newMonstFormat(g_dataManager->getRow("npc_group_info", 32000011, "entry"));
  show(monsters, {420, 450});
  std::array<HeroFace, 6> faces;
  std::vector<int> heroes;
  for (auto& hero : g_roleData->heroes) {
    // Takes the first five heroes. The size of the list is also the next free place in faces, so
    // both stay in step.
    if (heroes.size() < 5) {
      faces[heroes.size()] = *hero;
      heroes.push_back(hero->entry);
    }
  }
  auto angels = g_roleData->angelManager.getCalledAngelTable();
  auto team = make<MMLineUpCell>();
  team->updatePanelData(faces, angels.empty() ? AngelFace() : AngelFace(*angels.front()));
  team->showLevels();
  show(team, {700, 450});
  // 0 stands for no angel.
  int angel = angels.empty() ? 0 : angels.front()->angel_entry;
  // Keeps copies of the entries, so a tap shows the team as it was when the screen opened, with
  // levels looked up at the tap.
  auto showResult = [heroes, angel] {
    g_LayerManager->alertLayer->addChild(
        make<GuildBattleResResultPanel>(true, heroes, angel, DropList{{ITEM_TYPE, 70002, 5}}), nullptr);
  };
  show(make<SociatyBattleBossGuildItem>(1, showResult), {1000, 300}, 0.9f);
}

}  // namespace zaro
