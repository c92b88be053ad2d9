/*
 * Shows the rules of a mode in a dialog and, for modes with a reward table, the prizes and the
 * player's own standing. The constructor lays out the rules and chooses the table rows; update()
 * then appends them to the scroll panel one at a time. Independently, askRank() sends a request
 * whose reply fills the strip above the panel through getMySelfRank() or showMedal().
 */
#include "widgets/mode_help.h"

#include "net/net_manager.h"
#include "proto/crossarena.pb.h"
#include "proto/ranking.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "tables/rank_bands.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

struct Texts {
  const char *title, *rules;
  const char *rewardTable = nullptr, *rewardTime = nullptr;  // of ranked modes
};
// Indexed by the help type less 1, so the order must follow that of Type. An entry without a
// reward table shows its rules only.
constexpr Texts kTexts[] = {
    {"d00206", "d00200", "angeltrials_rank_award_info", "d00213"},
    {"d00207", "d00201"},
    {"d00208", "d00202"},
    {"d00209", "d00203", "arena_daily_rank_prize_info", "d00214"},
    {"b00091", "d00204"},
    {"d00211", "d00205"},
    {"x07043", "x07044"},
    {"m00025", "d00110", "battlefield_medal_prize_info"},
};
constexpr Size kWindow{626, 650};
// kTop comes to 554 and kRoom, the width inside the scroll area, to 526. kOwnRank is the height
// kept free for the player's own standing.
constexpr float kLeft = 34, kEdge = 16, kFoot = 36, kOwnRank = 108, kTop = kWindow.height - 96;
constexpr float kRoom = kWindow.width - 2 * (kLeft + kEdge);

// The column holds the number of a drop list; seasonPrizeOf() uses this with another column.
Ref<Node> rewardsOf(const Row& band, const RewardRowStyle& style = {}, const char* column = "drops") {
  return make<MMRewardPanelRender>(DropList(int(band.integer(column))), style);
}

Ref<Node> seasonPrizeOf(const Row& medal) { return rewardsOf(medal, {}, "season_drops"); }

}  // namespace

void KFArenaHelpRewardRender::ctor(const Row& medal, float width) {
  constexpr float height = 76, middle = height / 2;
  setContentSize({width, height});
  add_img(g_load_ui + "kfarena/kfArena_xz_img_" + medal.text("medal_level") + ".png", "", 40, middle, this)
      ->setScale(0.56f);
  add_txt(22, getTxt("d00116", medal.integer("medal_level")), 90, middle, this,
          {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
  auto prize = seasonPrizeOf(medal);
  prize->setPosition(160, middle);
  addChild(prize);
}

void TryTypeHelpPanel::ctor(Type helpType) {
  helpType_ = helpType;
  const Texts& texts = kTexts[helpType - 1];
  MMDialog::ctor(kWindow, getTxt(texts.title), {.closeOutside = false});
  // The ground is 518 high, or 410 where the own standing needs room above it.
  Size area{kWindow.width - 2 * kLeft, kTop - kFoot - (texts.rewardTable ? kOwnRank : 0)};
  auto ground = createScale9Sprite(g_load_ui + "angel_aura_panel_bg.png", {20, 20, 20, 20}, area, {0, 0});
  ground->setPosition(kLeft, kFoot);
  addChild(ground);
  scrollPanel_ = make<MMScrollPanel>(kLeft + kEdge, kFoot + kEdge, kRoom, area.height - 2 * kEdge);
  auto rules = createMMLabel(getTxt(texts.rules), 22, {}, {.dimensions = {kRoom, 0}, .anchor = {0, 0}});
  rules->setLineHeight(32);
  scrollPanel_->addScrollNode(rules);
  addChild(scrollPanel_);
  if (!texts.rewardTable) return;
  allRewardAry_ = g_dataManager->getWholeTable(texts.rewardTable);
  if (helpType_ == HELP_TYPE_KF_ARENA) {
    // Reads the table backwards, so its last medal comes first, and leaves out medals without a
    // season prize.
    std::copy_if(allRewardAry_.rbegin(), allRewardAry_.rend(), std::back_inserter(rewardAry_),
                 [](auto& medal) { return medal.integer("season_drops") != 0; });
    scheduleUpdate();
    return askRank();
  }
  int64_t before = 0;
  for (auto& row : allRewardAry_) {
    // Keeps rows that cover a single rank, which shows in a rank just one above the row before: of
    // 1, 2, 3, 5 and 10 the first three stay. The line of dots that update() adds stands for the
    // rest.
    if (row.integer("rank") == before + 1) rewardAry_.push_back(row);
    before = row.integer("rank");
  }
  if (!rewardAry_.empty()) scheduleUpdate();
  askRank();
}

// Adds one line per call, so that a long table doesn't build all its icons at once. The first line
// gets a wider gap, to set it off from the rules.
void TryTypeHelpPanel::update(float) {
  if (size_t at = curIndex_; at < rewardAry_.size()) {
    ++curIndex_;
    return scrollPanel_->addScrollNode(rewardLine(rewardAry_[at]), at ? 8 : 20);
  }
  if (helpType_ != HELP_TYPE_KF_ARENA) scrollPanel_->addScrollNode(createMMLabel("……", 24, {}, {.anchor = {0, 0}}), 10);
  // Reached once the rows are used up; without it the dots would be added again at the next call.
  unscheduleUpdate();
}

Ref<Node> TryTypeHelpPanel::rewardLine(const Row& band) const {
  if (helpType_ == HELP_TYPE_KF_ARENA) return make<KFArenaHelpRewardRender>(band, kRoom);
  auto line = make<MMNode>();
  line->setContentSize({kRoom, 50});
  line->addChild(createMMLabel(getTxt("d00212", band.integer("rank")), 22, {0, 25},
                               {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
  auto rewards = rewardsOf(band, {.coinWidth = 70, .itemWidth = 35, .otherWidth = 57});
  rewards->setPosition(96, 25);
  line->addChild(rewards);
  return line;
}

// Called only for types with a reward table, so the last branch serves the one type left. Its
// reply passes 0 as the highest rank, which getMySelfRank() reads for the arena alone.
void TryTypeHelpPanel::askRank() {
  RequestOptions background{.noWait = true, .safeToRepeat = true};
  if (helpType_ == HELP_TYPE_ARENA) {
    g_socketManager->request<proto::ArenaSelfRankRes>(
        proto::ArenaSelfRankReq(), this,
        [this](const proto::ArenaSelfRankRes& reply) { getMySelfRank(reply.selfrank(), reply.maxrank()); }, {},
        background);
  } else if (helpType_ == HELP_TYPE_KF_ARENA) {
    g_socketManager->request<proto::BattlefieldQueryRes>(
        proto::BattlefieldQueryReq(), this,
        [this](const proto::BattlefieldQueryRes& reply) { showMedal(reply.medal_level()); }, {}, background);
  } else {
    g_socketManager->request<proto::AngeltrialsSelfRankRes>(
        proto::AngeltrialsSelfRankReq(), this,
        [this](const proto::AngeltrialsSelfRankRes& reply) { getMySelfRank(reply.selfrank(), 0); }, {}, background);
  }
}

// A row names the last rank of its band, so the start comes from the row before: for the row 10
// after 3 and 5, from ends as 5. This relies on rows in ascending order.
TryTypeHelpPanel::Band TryTypeHelpPanel::getRewardDataByRank(int64_t rank) const {
  Band band{bandOf(allRewardAry_, rank)};
  for (auto& row : allRewardAry_)
    if (row.integer("rank") < band.row.integer("rank")) band.from = row.integer("rank");
  return band;
}

// Lowers y by 34 for the next line, which is why callers share one y.
void TryTypeHelpPanel::addLine(const Ref<Node>& node, float& y) {
  node->setAnchor(0, 0.5f);
  node->setPosition(kLeft + 8, y);
  addChild(node);
  y -= 34;
}

// Puts the rewards 8 points after the caption's end, then hands the finished line to the other
// addLine().
void TryTypeHelpPanel::addLine(const std::string& caption, const Ref<Node>& rewards, float& y) {
  auto line = make<MMNode>();
  auto text = createMMLabel(caption, 22, {0, 17}, {.anchor = {0, 0.5f}});
  rewards->setPosition(text->width() + 8, 17);
  line->setContentSize({kRoom, 34});
  line->addChild(text);
  line->addChild(rewards);
  addLine(line, y);
}

// The first medal has no prize of its own.
void TryTypeHelpPanel::showMedal(int medal) {
  // The first line is centred at 540 and further ones at 506 and 472, above the ground's upper
  // edge at 446.
  float y = kTop - 14;
  // Without a medal or with the first, the prize of medal 2 is shown, under a caption of its own.
  Row prize = g_dataManager->getRow("battlefield_medal_prize_info", std::max(2, medal), "medal_level");
  if (!prize) return;
  addLine(medal < 2 ? getTxt("d00114") : getTxt("d00115", medal), seasonPrizeOf(prize), y);
  for (const char* key : {"d00112", "d00113"}) addLine(createMMLabel(getTxt(key), 22), y);
}

void TryTypeHelpPanel::getMySelfRank(int64_t selfRank, int64_t maxRank) {
  float y = kTop - 14;
  auto text = [&](const std::string& words) { addLine(createMMLabel(words, 22), y); };
  // A rank of 0 or one beyond the table's last row counts as unranked; the band then stays empty
  // and the general texts are shown.
  bool ranked = selfRank > 0 && !allRewardAry_.empty() && selfRank <= allRewardAry_.back().integer("rank");
  Band band = ranked ? getRewardDataByRank(selfRank) : Band();
  if (!band.row) {
    text(getTxt(kTexts[helpType_ - 1].rewardTime));
    if (!allRewardAry_.empty()) text(getTxt("d00194", allRewardAry_.back().integer("rank")));
    return;
  }
  int64_t last = band.row.integer("rank");
  if (helpType_ == HELP_TYPE_ARENA) {
    text(getTxt("d00197", maxRank) + toText(selfRank));
    addLine(getTxt("d00198"), rewardsOf(band.row), y);
    return text(getTxt("d00199"));
  }
  // A band of one rank is told by one number: 3 after 2 gives just 3, while 10 after 5 names both
  // 5 and 10.
  text(last - band.from <= 1 ? getTxt("d00195", last) : getTxt("d00196", band.from, last));
  addLine(rewardsOf(band.row), y);
}

}  // namespace zaro
