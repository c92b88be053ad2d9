/*
 * Spreads the chapters' boxes over the pages of one dialog, while title, star count and claim
 * button stand outside the pages and are shared by them. Turning a page runs update, which looks
 * the chapter up and leaves it in chapter_, and claim sends whatever chapter_ holds then.
 * STAGES_TOLD refreshes the shared parts and lets each cell stamp itself if its box has been
 * opened meanwhile.
 */
#include "features/campaign/level_box_alert.h"

#include "engine/action.h"
#include "features/campaign/campaign_requests.h"
#include "proto/campaign.pb.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/reward_panel.h"

namespace zaro {
namespace {

constexpr Size kPage{560, 210};

// Keeps a pointer into the level manager's chapter instead of a copy, so that stamp sees a
// server_award that was set after the cell was made. The chapter must outlive the cell.
class LevelBoxCell : public MMNode {
 public:
  void ctor(const Chapter& chapter) {
    chapter_ = &chapter;
    setContentSize(kPage);
    auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, kPage, {0, 0});
    addChild(ground);
    rewards_ = make<MMDropGroup>(int(chapter.info.integer("award0")), DropGroupStyle{.spacing = 124});
    rewards_->setPosition(kPage.width / 2, kPage.height / 2);
    addChild(rewards_);
    stamp(false);
  }

  // Once the box has been opened.
  void stamp(bool drops = true) {
    // onTold calls this for each cell at every STAGES_TOLD, so the flag keeps a box from getting a
    // second stamp.
    if (stamped_ || !chapter_->server_award) return;
    stamped_ = true;
    rewards_->setGrey(true);
    Vec2 place{kPage.width / 2, kPage.height / 2};
    auto stamp = add_img(g_load_ui + "level_box_got.png", "", place.x, place.y, this);
    // A box that was open before the dialog has its stamp in place at once. One opened now gets it
    // from 180 above, shrinking from double size as it lands.
    if (!drops) return;
    stamp->setPosition(place + Vec2{0, 180});
    stamp->setScale(2);
    stamp->runAction(act::spawn({act::moveTo(0.1f, place), act::scaleTo(0.1f, 1)}));
  }

 private:
  const Chapter* chapter_ = nullptr;
  Ref<MMDropGroup> rewards_;
  bool stamped_ = false;
};

}  // namespace

void LevelBoxAlert::ctor() {
  MMDialog::ctor(kSize);
  setName("LevelBoxAlert");
  mode_ = g_levelManager->mode;
  float middle = kSize.width / 2;
  auto plate = add_img(g_load_ui + "ui_title_bg.png", "", middle, kSize.height - 50, this);
  title_ = add_txt(28, getTxt("c00053"), plate->width() / 2, plate->height() / 2, plate.get(),
                   {.maxWidth = plate->width() - 90});
  add_img(g_load_ui + "star_big.png", "", middle - 50, 372, this)->setScale(0.8f);
  stars_ = add_txt(28, "", middle - 24, 372, this, {.anchor = {0, 0.5f}});

  Stage* next = g_levelManager->getLevelByID(g_levelManager->getMaxLevel(mode_));
  pages_ = make<PageView>(kPage);
  pages_->setPosition(middle - kPage.width / 2, 130);
  pages_->setScrollSpeed(0.75f);
  // Pages count from 0 and chapters from 1, so page 0 asks for chapter 1. Without a highest stage
  // or its chapter there is still one page. A chapter that can't be found gives an empty node,
  // which onTold's cast passes over.
  pages_->setPages(next && next->chapter ? next->chapter->idx : 1, [mode = mode_](int page) -> Ref<Node> {
    Chapter* chapter = g_levelManager->getChapterInfo(mode, page + 1);
    return chapter ? Ref<Node>(make<LevelBoxCell>(*chapter)) : Ref<Node>(make<MMNode>());
  });
  pages_->onTurn([this](int page) { update(page); });
  addChild(pages_);

  claim_ = add_btn(g_load_ui + "btn/btn_gold.png", "btn_ok", middle, 72, this, getTxt("c00054"), 28);
  claim_->setOnClickHandlerWithSound([this] { claim(); });
  left_ = add_btn(g_load_ui + "img_arrow_left.png", "left_arrow", 48, 235, this);
  left_->setOnClickHandlerWithSound([this] { turn(-1); });
  right_ = add_btn(g_load_ui + "img_arrow_right.png", "right_arrow", kSize.width - 48, 235, this);
  right_->setOnClickHandlerWithSound([this] { turn(1); });
  for (auto& arrow : {left_, right_}) arrow->setCoolTime(0);
  // Again from chapter to page: box chapter 3 opens page 2. The explicit update fills title, stars
  // and buttons without relying on the turn to report itself.
  int first = g_levelManager->getLastBoxChapterIdx() - 1;
  pages_->turnTo(first, false);
  update(first);
  addEventListener(STAGES_TOLD, this, &LevelBoxAlert::onTold);
}

void LevelBoxAlert::onTold() {
  update(pages_->currentPage());
  for (int page = 0; page < pages_->pageCount(); ++page)
    if (auto* cell = dynamic_cast<LevelBoxCell*>(pages_->page(page))) cell->stamp();
}

void LevelBoxAlert::update(int page) {
  chapter_ = g_levelManager->getChapterInfo(mode_, page + 1);
  left_->setVisible(page > 0);
  // Counts all chapters of the mode, not just the pages. With 3 pages of 5 chapters the arrow
  // still shows on page 2, and turn answers it with a message.
  right_->setVisible(page + 1 < g_levelManager->getChapterNumber(mode_));
  if (!chapter_) return;
  BoxStatus status = g_levelManager->boxStatus(*chapter_);
  title_->setText(chapter_->info.text("name"));
  stars_->setText(toText(LevelManager::getAllGotStar(*chapter_)) + "/" + chapter_->info.text("star_req0"));
  // Three states: a claimed box has no button, a ready one a live button, any other a disabled
  // one.
  claim_->setVisible(status != BoxStatus::Claimed);
  claim_->setEnabled(status == BoxStatus::Ready);
}

void LevelBoxAlert::turn(int pages) {
  int page = pages_->currentPage() + pages;
  // Only the upper end is tested, because update hides the left arrow on page 0.
  if (page < pages_->pageCount()) pages_->turnTo(page);
  else g_alertManager->popupMsg(getTxt("z00102"), C3_YELLOW);  // the chapters behind are still to be reached
}

void LevelBoxAlert::claim() {
  if (!chapter_) return;
  proto::LevelChapterPrizeReq request;
  request.set_chapter(chapter_->entry);
  // Both handlers take the chapter from the reply, not from chapter_, since the player may have
  // turned the page while the request was under way.
  auto keep = [](const proto::LevelChapterPrizeRes& reply) { g_levelManager->gotBoxPrize(reply.chapter()); };
  auto show = [this](const proto::LevelChapterPrizeRes& reply) {
    if (Chapter* opened = g_levelManager->getChapterByEntry(reply.chapter()))
      showRewards(int(opened->info.integer("award0")), this);
  };
  spendInCampaign<proto::LevelChapterPrizeRes>({claim_.get()}, request, this, keep, show);
}

}  // namespace zaro
