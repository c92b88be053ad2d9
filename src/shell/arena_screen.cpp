/*
 * Lays out an information panel, a menu bar and a field of opponents' cards, and fills them from
 * standing(), which the derived arena answers. ctor builds the nodes and leaves the rank empty;
 * enter then hands over the opponents, refreshes the rest and slides everything in. Later changes
 * go through refreshInfo, which also runs when show brings the screen back. Taps on the buttons
 * pass to the arena's own virtual methods.
 */
#include "shell/arena_screen.h"

#include "engine/action.h"
#include "shell/system_event_manager.h"
#include "widgets/portrait.h"

namespace zaro {

constexpr float kWidth = 1200;  // of the narrowest window
constexpr float kCardsX = 298, kCardsWidth = kWidth - kCardsX - 8;

void ArenaScreen::ctor(const OpenArgs& data, const Look& look) {
  // Only kept here; BaseUI::show passes it to the layer's mask.
  uiLayerBg = look.shade;
  BaseUI::ctor(data, {.cornerTitle = look.title,
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .resources = {true, true, false, true}});
  mainSp_ = make<Node>();
  mainSp_->setContentSize({kWidth, 620});
  mainSp_->setAnchor(0.5f, 0.5f);
  mainSp_->setPosition(width() / 2, height() / 2 - 40);
  addChild(mainSp_);
  buildInfo(look);
  buildMenu(look);
  cards_ = createScale9Sprite(g_load_ui + "arena_innerBg1.png", {20, 20, 20, 20}, {kCardsWidth, 430}, {0, 0});
  cards_->setPosition(kCardsX, 160);
  mainSp_->addChild(cards_);
  otherPlayerPanel_ = make<OtherPlayerPanel>(look.shots);
  otherPlayerPanel_->setPosition((kCardsWidth - OtherPlayerPanel::kSize.width) / 2, 29);
  cards_->addChild(otherPlayerPanel_);
}

void ArenaScreen::buildInfo(const Look& look) {
  constexpr Size size{280, 570};
  constexpr float left = 24, middle = size.width / 2;
  info_ = createScale9Sprite(g_load_ui + "bg/arenaBg1.png", {30, 30, 30, 30}, size, {0, 0});
  info_->setPosition(8, 20);
  mainSp_->addChild(info_);
  auto& player = g_roleData->player;
  auto head = make<MMPlayerHeadBox>(player.avatar, player.avatar_type, int(player.level));
  head->setPosition(middle, 490);
  info_->addChild(head);
  add_txt(26, player.nickname, middle, 404, info_.get(), {.maxWidth = size.width - 40});
  add_txt(24, getTxt("d00101"), left, 356, info_.get(), {.anchor = {0, 0.5f}});
  rank_ = add_txt(28, "", left + 80, 356, info_.get(), {.anchor = {0, 0.5f}, .color = C3_GOLD});
  auto coins = make<CostNode>(look.coins);
  coins->setPosition(left, 238);
  info_->addChild(coins);
  times_ = make<ChallengeTimesPanel>(look.attacksCaption, [this](MMSButton& button) { askForAttacks(button); });
  times_->setPosition(left, 166);
  info_->addChild(times_);
  cdPanel_ = make<CdPanel>(
      look.cooldownCaption, [this](MMSButton& button) { askToAttackNow(button); },
      [this](MMSButton& button) { askForEnemies(button); });
  cdPanel_->setPosition(left, 34);
  info_->addChild(cdPanel_);
}

void ArenaScreen::buildMenu(const Look& look) {
  constexpr float step = 150;
  auto bar = createScale9Sprite(g_load_ui + "arena_main_menuBg.png", {40, 30, 40, 30}, {kCardsWidth, 116}, {0, 0});
  bar->setPosition(kCardsX, 20);
  mainSp_->addChild(bar);
  // i is the Menu value that menuSelect gets, while look.buttons changes just the picture. The
  // offset centres the row: i = 1 stands 300 left of the middle, i = 3 on it.
  for (int i = 1; i <= 5; ++i) {
    auto button = make<MMSBtnWithNum>(g_load_ui + "arenaTopBtn" + toText(look.buttons[size_t(i) - 1]) + ".png",
                                      bar->width() / 2 + step * float(i - 3), bar->height() / 2);
    button->setName("topBtnClick_" + toText(i));
    button->setOnClickHandlerWithSound([this, i] { menuSelect(i); });
    bar->addChild(button);
    menu_[size_t(i) - 1] = button;
  }
}

void ArenaScreen::enter(bool dealsCards) {
  otherPlayerPanel_->updatePlayerHdr(standing().opponents);
  refreshInfo();
  // The present place is taken as the end of the move, so enter must not run again while the slide
  // is under way.
  Vec2 rest = mainSp_->position();
  mainSp_->setPosition(rest + Vec2{0, height()});
  mainSp_->runAction(act::ease(Ease::ElasticOut, act::moveTo(1.2f, rest)));
  performWithDelay([this, dealsCards] { otherPlayerPanel_->beginShowCard(dealsCards); }, dealsCards ? 0.4f : 0);
}

void ArenaScreen::show() {
  BaseUI::show();
  // Comes after BaseUI::show, which may make the player's information visible again; it has to
  // stay hidden while the ranking is open.
  if (ranking_) g_uiLayer->setPlayerInfoVisible(false);
  refreshInfo();
}

void ArenaScreen::refreshInfo() {
  // Asked once, so that all parts show the same state.
  Standing now = standing();
  rank_->setText(toText(now.rank));
  times_->updateNumHdr(now.limits);
  cdPanel_->updateCdHdr(now.limits);
  if (ranking_) ranking_->updateMyRankHdr(now.rank);
  // Unchanged opponents end it here, so a new rank or limit alone doesn't deal the cards again.
  if (otherPlayerPanel_->isShown(now.opponents)) return;
  // Cards in view are exchanged by refreshCard. Covered ones are replaced and dealt, and on a
  // screen that isn't the first they are just replaced.
  bool isSeen = g_systemEventManager->getFirstUI() == this;
  if (isSeen && !hidesCards()) return otherPlayerPanel_->refreshCard(now.opponents);
  otherPlayerPanel_->updatePlayerHdr(now.opponents);  // out of sight, so the former ones needn't leave first
  if (isSeen) otherPlayerPanel_->deal();
}

void ArenaScreen::openPanel(const Ref<MMDialog>& panel) {
  // The shift starts from the y that the panel has once shown, so show comes first.
  panel->show(*this);
  panel->setY(panel->y() - 30);  // below the resource bar
}

void ArenaScreen::openRanking(const std::vector<RankEntry>& entries, const std::string& headings,
                              std::function<void(int, Node&)> tapped) {
  RankPanelStyle style{.ownRank = standing().rank, .hint = getTxt("d00083"), .tapped = std::move(tapped)};
  // The pictures count from 1, so the first heading ends in "1.png".
  for (size_t i = 0; i < style.headings.size(); ++i) style.headings[i] = g_load_ui + headings + toText(i + 1) + ".png";
  auto panel = make<RankPanel>(entries, style);
  // Held weakly, so this screen doesn't keep a closed panel alive; show and refreshInfo test it
  // before use.
  ranking_ = panel.get();
  panel->show(*this);
  g_uiLayer->setPlayerInfoVisible(false);
  // Captures nothing of this screen, so it doesn't depend on the screen still being there.
  panel->onClosed([] { g_uiLayer->setPlayerInfoVisible(true); });
}

}  // namespace zaro
