/*
 * Shows the day's score prizes as a scrolling column of chests beside a vertical bar, and lets the
 * player take those he has reached. The panel lays out bar and rows once, from the prize list;
 * after that ARENA_TOLD makes it reread the arena data and refresh rows, bar and marker. A row
 * sends the request for its own chest but doesn't mark it as taken: the stamp appears when a
 * refresh brings the new state.
 */
#include "features/arena/arena_award_panel.h"

#include "qx/node_effects.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

// The bar begins at 0; from there each score stands a step below the one before it, in the middle of its row.
constexpr float kStep = 150, kWidth = 880, kBar = 46, kBarWidth = 22, kAbove = 40;
constexpr float kNumbers = kBar + 52;  // beside the marker

// So many steps of the bar the score has come, counted in whole and partial ones.
float stepsReached(const std::vector<ScorePrize>& prizes, int64_t score) {
  // With prizes at 100 and 300, a score of 150 gives 1 + 50/200 = 1.25 steps, and 300 or more
  // gives 2. The prizes must stand in rising order, as the first one above the score ends the
  // search. The divisor is above zero for a score of 0 or more, since the score lies between
  // `before` and the prize.
  int64_t before = 0;
  for (size_t i = 0; i < prizes.size(); ++i) {
    if (score < prizes[i].score) return float(i) + float(score - before) / float(prizes[i].score - before);
    before = prizes[i].score;
  }
  return float(prizes.size());
}

Ref<Node> scoreNumber(int64_t score) {
  auto number = make<DigitLabel>(toText(score), g_load_ui + "arena_reward_Num.png", 40, 60);
  number->setAnchor(0, 0.5f);
  number->setScale(0.62f);
  return number;
}

}  // namespace

void ArenaAwardItemPanelRender::ctor(const ScorePrize& prize, size_t index) {
  constexpr float middle = kStep / 2;
  setContentSize({kWidth, kStep});
  auto ground = createScale9Sprite(g_load_ui + "arena_report_render.png", {30, 30, 30, 30}, {kWidth - 210, kStep - 14},
                                   {0, 0.5f});
  ground->setPosition(205, middle);
  addChild(ground);
  select_ =
      createScale9Sprite(g_load_ui + "arena_rewardSelect.png", {30, 30, 30, 30}, ground->contentSize(), {0, 0.5f});
  select_->setPosition(ground->position());
  addChild(select_);
  auto number = scoreNumber(prize.score);
  number->setPosition(kNumbers, middle);
  addChild(number);
  auto drops = make<MMDropGroup>(prize.dropId, DropGroupStyle{.toLeft = true});
  drops->setPosition(230, middle);
  addChild(drops);
  chest_ = add_btn(g_load_ui + "arenaReward0.png", "GET_REWARD_BTN" + toText(index + 1), kWidth - 90, middle, this);
  chest_->setOnClickHandlerWithSound([this] { take(); });
  stamp_ = add_img(g_load_ui + "img/img_hadGet.png", "", kWidth - 90, middle, this);
}

void ArenaAwardItemPanelRender::updateData(const ScorePrize& prize, bool reached) {
  prize_ = prize;
  reached_ = reached;
  // Three looks follow: a closed chest below the score, an open one with a shimmering frame when
  // it can be taken, and the stamp once it is taken.
  bool open = reached && !prize.taken;
  chest_->setVisible(!prize.taken);
  chest_->setNormalPicture(g_load_ui + (open ? "arenaReward1.png" : "arenaReward0.png"));
  stamp_->setVisible(prize.taken);
  select_->setVisible(open);
  // The same row is refreshed many times, so the old shimmer ends before a new one may start.
  select_->stopAllActions();
  if (open) shimmer(select_.get(), 50, 1.2f);
}

void ArenaAwardItemPanelRender::take() {
  // A chest that isn't reached answers with a message and sends no request.
  if (!reached_) {
    g_alertManager->popupMsg(getTxt("d00086"), C3_YELLOW);
    return;
  }
  proto::ArenaScorePrizeReq request;
  request.set_score(int(prize_.score));
  spend<proto::ArenaScorePrizeRes>(*chest_, request, this,
                                   [this](const proto::ArenaScorePrizeRes&) { showRewards(prize_.dropId); });
}

void ArenaAwardPanel::ctor() {
  constexpr Size size{960, 620};
  MMDialog::ctor(size, getTxt("d00085"));
  auto prizes = scorePrizes(**g_arenaData);
  // Three prizes give a bar of 450 with its zero mark at 525, in a content 565 high.
  float length = kStep * float(prizes.size()), top = length + kStep / 2;
  content_ = make<Node>();
  content_->setContentSize({kWidth, top + kAbove});
  auto addBar = [&](const char* picture) {
    auto part = createScale9Sprite(g_load_ui + picture, {7, 10, 7, 10}, {kBarWidth, length}, {0.5f, 1});
    part->setPosition(kBar, top);
    content_->addChild(part);
    return part;
  };
  addBar("sliderTrack.png");
  progress_ = addBar("sliderProgress.png");
  auto zero = scoreNumber(0);
  zero->setPosition(kNumbers, top);
  content_->addChild(zero);
  for (size_t i = 0; i < prizes.size(); ++i) {
    auto row = make<ArenaAwardItemPanelRender>(prizes[i], i);
    // A row is placed by its lower edge, hence the extra half step. With three prizes and the zero
    // mark at 525, the first row starts at 300, so its middle, 375, is one step of 150 below the
    // mark; the last row starts at 0.
    row->setPosition(0, top - kStep * (float(i) + 1.5f));
    content_->addChild(row);
    rows_.push_back(row);
  }
  auto scroll = make<MMScrollPanel>((size.width - kWidth) / 2, 34.f, kWidth, size.height - 34 - 88);
  scroll->addScrollNode(content_);
  addChild(scroll);
  addEventListener(ARENA_TOLD, this, &ArenaAwardPanel::onTold);
  onTold();
}

void ArenaAwardPanel::onTold() {
  int64_t score = (*g_arenaData)->score();
  auto prizes = scorePrizes(**g_arenaData);
  // The list is read afresh here, so the shorter of the two lengths bounds the loop.
  for (size_t i = 0; i < std::min(rows_.size(), prizes.size()); ++i)
    rows_[i]->updateData(prizes[i], prizes[i].score <= score);
  // Undoes the sum in ctor that made the content's height, to find the zero mark again.
  float reached = kStep * stepsReached(prizes, score), top = content_->height() - kAbove;
  progress_->setVisible(reached > 0);
  // A small score still gets a bar of 20, while the marker stands at the exact place.
  progress_->setContentSize({kBarWidth, std::max(reached, 20.f)});
  if (marker_) marker_->removeFromParent();
  marker_ = add_img(g_load_ui + "arena_reward_curMarkBg.png", "", kBar, top - reached, content_.get());
  marker_->addChild(createMMLabel(toText(score), 22, {marker_->width() / 2, marker_->height() / 2}));
}

}  // namespace zaro
