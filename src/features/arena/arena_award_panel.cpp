#include "features/arena/arena_award_panel.h"

#include "engine/action.h"
#include "features/arena/arena_data.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_scroll_panel.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr float kStep = 150, kWidth = 880, kBar = 46;

class ArenaAwardItemPanelRender : public MMNode {
 public:
  void ctor(const ArenaData::ScorePrize& prize, size_t index) {
    prize_ = prize;
    index_ = index;
    constexpr float middle = kStep / 2;
    setContentSize({kWidth, kStep});
    auto ground = createScale9Sprite(g_load_ui + "arena_report_render.png", {30, 30, 30, 30},
                                     {kWidth - 210, kStep - 14}, {0, 0.5f});
    ground->setPosition(205, middle);
    addChild(ground);
    select_ =
        createScale9Sprite(g_load_ui + "arena_rewardSelect.png", {30, 30, 30, 30}, ground->contentSize(), {0, 0.5f});
    select_->setPosition(ground->position());
    addChild(select_);
    auto number =
        add_label_atlas(toText(prize.score), g_load_ui + "arena_reward_Num.png", kBar + 30, middle, 40, 60, '0', this);
    number->setAnchor(0, 0.5f);
    number->setScale(0.75f);
    auto drops = make<MMDropGroup>(prize.dropId, DropGroupStyle{.toLeft = true});
    drops->setPosition(230, middle);
    addChild(drops);
    chest_ = add_btn(g_load_ui + "arenaReward0.png", "GET_REWARD_BTN" + toText(int64_t(index + 1)), kWidth - 90, middle,
                     this);
    chest_->setOnClickHandlerWithSound([this] { take(); });
    stamp_ = add_img(g_load_ui + "img/img_hadGet.png", "", kWidth - 90, middle, this);
    updateData();
  }

 private:
  void updateData() {
    bool reached = prize_.score <= g_arenaData->score, open = reached && !prize_.taken;
    chest_->setVisible(!prize_.taken);
    chest_->setNormalPicture(g_load_ui + (open ? "arenaReward1.png" : "arenaReward0.png"));
    stamp_->setVisible(prize_.taken);
    select_->setVisible(open);
    select_->stopAllActions();
    if (open) select_->runAction(act::repeatForever(act::sequence({act::fadeTo(0.6f, 50), act::fadeTo(0.6f, 255)})));
  }

  void take() {
    if (prize_.score > g_arenaData->score) {
      g_alertManager->popupMsg(getTxt("d00086"), C3_YELLOW);
      return;
    }
    proto::ArenaScorePrizeReq request;
    request.set_score(int(prize_.score));
    spend<proto::ArenaScorePrizeRes>(*chest_, request, this, [this](const proto::ArenaScorePrizeRes&) {
      prize_.taken = true;
      updateData();
      showRewards(prize_.dropId);
    });
  }

  ArenaData::ScorePrize prize_{};
  size_t index_ = 0;
  Ref<Node> select_, stamp_;
  Ref<MMSButton> chest_;
};

// So many steps of the bar the score has come, counted in whole and partial ones.
float stepsReached(const std::vector<ArenaData::ScorePrize>& prizes, int64_t score) {
  int64_t before = 0;
  for (size_t i = 0; i < prizes.size(); ++i) {
    if (score < prizes[i].score) return float(i) + float(score - before) / float(prizes[i].score - before);
    before = prizes[i].score;
  }
  return float(prizes.size());
}

}  // namespace

void ArenaAwardPanel::ctor() {
  constexpr Size size{960, 620};
  constexpr float bar = 22;
  MMDialog::ctor(size, getTxt("d00085"));
  auto prizes = g_arenaData->scorePrizes();
  float length = kStep * float(prizes.size()), top = length + 40;
  auto content = make<Node>();
  content->setContentSize({kWidth, length + 70});
  auto addBar = [&](const char* picture, float barLength) {
    auto part = createScale9Sprite(g_load_ui + picture, {7, 10, 7, 10}, {bar, std::max(barLength, 20.f)}, {0.5f, 1});
    part->setPosition(kBar, top);
    content->addChild(part);
  };
  addBar("sliderTrack.png", length);
  float reached = kStep * stepsReached(prizes, g_arenaData->score);
  if (reached > 0) addBar("sliderProgress.png", reached);
  for (size_t i = 0; i < prizes.size(); ++i) {
    auto row = make<ArenaAwardItemPanelRender>(prizes[i], i);
    row->setPosition(0, top - kStep * float(i + 1) - 40);
    content->addChild(row);
  }
  auto marker = add_img(g_load_ui + "arena_reward_curMarkBg.png", "", kBar, top - reached, content.get());
  marker->addChild(createMMLabel(toText(g_arenaData->score), 22, {marker->width() / 2, marker->height() / 2}));
  auto scroll = make<MMScrollPanel>((size.width - kWidth) / 2, 34.f, kWidth, size.height - 34 - 88);
  scroll->addScrollNode(content);
  addChild(scroll);
}

}  // namespace zaro
