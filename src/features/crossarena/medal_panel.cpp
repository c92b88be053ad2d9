/*
 * Draws the player's medal with its stars, and the pages of prizes that the medal levels bring.
 * The top panel either shows a medal at once or plays the winning of one star, with a change of
 * medal if the level rises. The prize page builds its pages from a table once; after that,
 * update() gives it the medal level and a bit mask of prizes taken, from which each page's look
 * follows.
 */
#include "features/crossarena/medal_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Vec2 kMedal{KFArenaTopPanel::kSize.width / 2, 140};
constexpr Medal kFull{11, 5};  // there is nothing above it

// --- the medal

void KFArenaTopPanel::ctor() {
  setContentSize(kSize);
  xz_ = make<Sprite>();
  xz_->setPosition(kMedal);
  addChild(xz_);
  levelLable_ = add_txt(26, "", kMedal.x, kSize.height - 22, this, {.color = C3_GOLD});
  refreshLevel(1);
}

int KFArenaTopPanel::needed(int level) {
  return int(g_dataManager->getRow("battlefield_star_for_level_info", level, "medal_level")
                 .integer("star_for_next_medal_level"));
}

void KFArenaTopPanel::refreshLevel(int level) {
  xz_->setPicture(g_load_ui + "kfarena/kfArena_xz_img_" + toText(level) + ".png");
  levelLable_->setText(format(getTxt("m00004").c_str(), level));
}

// On an arc below the medal, the middle one lowest.
void KFArenaTopPanel::drawStars(const Medal& medal, int count) {
  for (auto& star : starTab_) star->removeFromParent();
  starTab_.clear();
  // Other counts leave starTab_ empty, and playStar then falls back to the plain picture.
  if (count < 3 || count > 5) return;
  for (int i = 0; i < count; ++i) {
    // The offset from the middle star, in steps of 48. With 5 stars it runs from -2 to 2, so the
    // outer ones stand 96 to the side and 5 * 4 = 20 higher than the middle one.
    float x = float(i) - float(count - 1) / 2;
    auto star = add_img(g_load_ui + (i < medal.star ? "img_star_light.png" : "img_star_dark.png"), "",
                        kMedal.x + 48 * x, kMedal.y - 96 + 5 * x * x, this);
    star->setScale(1.2f);
    starTab_.push_back(star);
  }
}

void KFArenaTopPanel::refreshStart(const Medal& medal) {
  medal_ = medal;
  // With no star count for this level the old picture stays, though medal_ has already changed.
  if (!needed(medal.level)) return;
  refreshLevel(medal.level);
  drawStars(medal, needed(medal.level));
}

void KFArenaTopPanel::playStar(const Medal& before, const Medal& now) {
  if (before == now || now == kFull) return refreshStart(now);
  medal_ = now;
  bool rises = now.level > before.level;
  // The star that lights up is counted on the old medal if the level rises. From level 3 with 2
  // stars to level 4, won is 3 and level 3: two stars are drawn lit and the third lights up. From
  // 1 star to 2 on the same level, won is 2.
  int won = rises ? before.star + 1 : now.star, level = rises ? before.level : now.level;
  refreshLevel(level);
  drawStars({level, won - 1}, needed(level));
  if (won < 1 || won > int(starTab_.size())) return refreshStart(now);
  Ref<Sprite> star = starTab_[size_t(won) - 1];
  // The star runs this action itself, so the call holds a plain pointer; a Ref would make the star
  // keep itself alive.
  star->runAction(act::sequence({act::delay(1), act::call([star = star.get()] {
                                   star->setPicture(g_load_ui + "img_star_light.png");
                                   g_mediaManager->playEffect("kf_add_star");
                                 }),
                                 act::scaleTo(0.5f, 1.6f), act::scaleTo(0.5f, 1.2f)}));
  // The delays below follow on from the star's action, which ends after 1 + 0.5 + 0.5 = 2 seconds.
  // At 2.1 the stars fly into the medal for another second, and at 3.2 the new medal replaces
  // them. Change one time and the others must move too.
  if (!rises) return;
  performWithDelay(
      [this] {
        for (auto& star : starTab_)
          star->runAction(act::sequence({act::moveTo(0.5f, kMedal), act::scaleTo(0.5f, 1.6f)}));
      },
      2.1f);
  performWithDelay(
      [this, now] {
        refreshStart(now);
        g_mediaManager->playEffect("kf_medal_level_up");
      },
      3.2f);
}

// --- its prizes

void KFArenaXZPage::ctor() {
  setContentSize(kSize);
  constexpr float left = (kSize.width - kPage.width) / 2;
  view_ = make<PageView>(kPage);
  view_->setPosition(left, 0);
  view_->onTurn([this](int page) { onTurned(page); });
  addChild(view_);
  RowList rows = g_dataManager->getWholeTable("battlefield_medal_prize_info");
  std::stable_sort(rows.begin(), rows.end(),
                   [](auto& a, auto& b) { return a.integer("medal_level") < b.integer("medal_level"); });
  // The click handlers keep references to the pages and take() works out an index from an address,
  // so the vector must not move its elements. Without the reserve, growing it would leave those
  // references dangling.
  pages_.reserve(rows.size());
  for (auto& row : rows) {
    Page& page = pages_.emplace_back(Page{int(row.integer("medal_level")), int(row.integer("drops"))});
    page.wood = createButton(g_load_ui + "kfArena_wood_normal.png", "", {kPage.width / 2, kPage.height / 2},
                             "medal_prize_" + toText(page.level));
    page.wood->setPressScale(1.02f);
    page.wood->setOnClickHandlerWithSound([this, &page] { take(page); });
    add_txt(26, format(getTxt("m00020").c_str(), page.level), 30, 164, page.wood.get(), {.anchor = {0, 0.5f}});
    page.state = add_txt(24, "", kPage.width - 80, 164, page.wood.get());
    page.drops = make<MMDropGroup>(page.dropId);
    page.drops->setScale(0.95f);
    page.drops->setPosition(kPage.width / 2, 76);
    page.wood->addChild(page.drops);
    page.cell = make<Node>();
    page.cell->setContentSize(kPage);
    page.cell->addChild(page.wood);
  }
  view_->setPages(int(pages_.size()), [this](int page) { return pages_[size_t(page)].cell; });
  auto arrow = [this](const char* name, float x, int step) {
    auto button = add_btn(g_load_ui + name + ".png", name, x, kPage.height / 2, this);
    button->setCoolTime(0);
    button->setOnClickHandlerWithSound([this, step] { view_->turnTo(view_->currentPage() + step); });
    return button;
  };
  former_ = arrow("kfArena_arrow_left", 28, -1);
  later_ = arrow("kfArena_arrow_right", kSize.width - 28, 1);
}

void KFArenaXZPage::refreshPage(int medalLevel, uint32_t taken) {
  update(medalLevel, taken);
  // Opens at the lowest level with a prize to take, else at the player's own level, else at the
  // first page.
  auto open = std::find_if(pages_.begin(), pages_.end(), [this](auto& page) { return isReady(page); });
  if (open == pages_.end())
    open = std::find_if(pages_.begin(), pages_.end(), [this](auto& page) { return page.level == medalLevel_; });
  view_->turnTo(open == pages_.end() ? 0 : int(open - pages_.begin()), false);
  onTurned(view_->currentPage());
}

void KFArenaXZPage::update(int medalLevel, uint32_t taken) {
  medalLevel_ = medalLevel;
  taken_ = taken;
  for (auto& page : pages_) refresh(page);
}

void KFArenaXZPage::refresh(Page& page) {
  // Level n has bit n - 1: a mask of 5, binary 101, says that the prizes of levels 1 and 3 are
  // taken. Levels must therefore start at 1.
  bool taken = taken_ >> (page.level - 1) & 1, ready = isReady(page);
  page.wood->setNormalPicture(g_load_ui + (ready ? "kfArena_wood_dark.png" : "kfArena_wood_normal.png"));
  page.wood->setEnabled(ready, false);
  // What can be taken is taken by a tap anywhere; else the icons explain themselves.
  for (auto& item : page.drops->coinTable()) item->setTouchEnabled(!ready);
  page.state->setText(getTxt(taken ? "m00022" : ready ? "m00023" : "m00021"));
  page.state->setColor(ready ? Color{0, 255, 0} : C3_WHITE);
  page.state->stopAllActions();
  page.state->setScale(1);
  if (ready) breath(page.state.get(), {.forever = true});
}

int KFArenaXZPage::getRewardNum() const {
  return int(std::count_if(pages_.begin(), pages_.end(), [this](auto& page) { return isReady(page); }));
}

// Does not mark the page as taken; its look changes when update() brings a new mask. The pages are
// sorted by level, so turning to this page's index + 1 leads to the next level's prize.
void KFArenaXZPage::take(Page& page) {
  proto::BattlefieldMedalPrizeReq request;
  request.set_medal_level(page.level);
  spend<proto::BattlefieldMedalPrizeRes>(*page.wood, request, this,
                                         [this, &page](const proto::BattlefieldMedalPrizeRes&) {
                                           showRewards(page.dropId);
                                           view_->turnTo(int(&page - pages_.data()) + 1);
                                         });
}

void KFArenaXZPage::onTurned(int page) {
  former_->setGrey(page == 0);
  // Pages count from 0, so the last of 11 is page 10, where 10 + 1 >= 11 greys the arrow.
  later_->setGrey(page + 1 >= view_->pageCount());
}

}  // namespace zaro
