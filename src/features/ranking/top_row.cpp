/*
 * Draws one line of a ranking from a LadderRow and turns its score into text. The columns come
 * from kTopColumns, which the screen also uses for its headings, so both stay aligned. In the
 * guild ladder a row ignores its click handler and asks the server when a finger comes down on it.
 * Two messages can bring a tip, RankedPlayerRes and LineUpNtf, and both check isPressed_, so an
 * answer that comes after the finger has lifted opens nothing.
 */
#include "features/ranking/top_row.h"

#include "features/ranking/top_view.h"
#include "model/level_manager.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "services/language_manager.h"
#include "widgets/arena/line_up_tip.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/portrait.h"
#include "widgets/tips.h"

namespace zaro {
namespace {

// A guild's leader in short.
class TipU : public Tip {
 public:
  // The background is sized last, from the finished content: the content stands at 25, 20, so
  // adding 50 and 40 leaves the same margin on both sides.
  void ctor(const proto::LadderRow& row, const proto::RankedPlayerRes& player) {
    std::vector<ContentItem> lines;
    for (auto& [key, value] : {std::pair{"b00081", row.level()},
                               {"b00082", player.hero_count()},
                               {"b00083", player.angel_count()},
                               {"b00084", player.total_star()},
                               {"b00085", row.score()}})
      lines.push_back({.text = getTxt(key) + toText(value), .gap = 5});
    auto content = createContentNodeY(lines);
    content->setAnchor(0, 0);
    content->setPosition(25, 20);
    addChild(content);
    initBg(content->width() + 50, content->height() + 40, g_load_ui + "sign_tip_bg.png");
  }
};

// The same with his defence.
class TipS : public Tip {
 public:
  // The size is fixed here, unlike in TipU, and the text runs down from the top: the level at 306,
  // the score at 270, then the line-up centred at 130.
  void ctor(const proto::LadderRow& row, const proto::LineUpNtf& lineUp) {
    constexpr Size size{300, 350};
    float y = size.height - 44;
    for (auto& [key, value] : {std::pair{"b00081", row.level()}, {"b00064", row.score()}}) {
      add_txt(24, getTxt(key) + toText(value), 25, y, this, {.anchor = {0, 0.5f}});
      y -= 36;
    }
    auto cell = make<MMLineUpCell>();
    showLineUp(*cell, lineUp.heroes(), lineUp.angel());
    cell->showLevels();
    cell->setPosition(size.width / 2, 130);
    addChild(cell);
    initBg(size.width, size.height, g_load_ui + "sign_tip_bg.png");
  }
};

}  // namespace

// In the tower the score is a stage id and is told as chapter and floor; an id without a stage or
// chapter falls back to the bare number. Elsewhere scores above 10000 are shortened to one
// decimal: 10000 stays as it is, 12345 becomes 1.2 and the unit text. Arena scores are not
// shortened.
std::string topScore(int type, int64_t score) {
  if (type == proto::LADDER_TOWER) {
    if (score <= 0) return getTxt("x07048");
    Stage* floor = g_levelManager->getLevelByID(int(score));
    return floor && floor->chapter ? getTxt("x07047", floor->chapter->idx, floor->idx) : toText(score);
  }
  constexpr int tenThousand = 10000;
  if (type == proto::LADDER_ARENA || score <= tenThousand) return toText(score);
  return format("%.1f", double(score) / tenThousand) + getTxt("b00088");
}

// The row keeps its own copy of the data, because the tips need it long after the constructor has
// returned.
void TopRightRow::ctor(const proto::LadderRow& row, int type, std::function<void()> click) {
  row_ = row;
  setContentSize(kSize);
  float middle = kSize.height / 2;
  std::string medal = row.rank() <= 3 ? toText(row.rank()) : "other";
  ground_ = createButton(g_load_ui + "top/row/row_top_" + medal + ".png", "", {kSize.width / 2, middle},
                         "top_row_" + toText(row.rank()));
  ground_->setMargins({24, 24, 24, 24});
  // Six less than the cell, which leaves a narrow gap between neighbouring rows.
  ground_->setContentSize({kSize.width, kSize.height - 6});
  ground_->setPressScale(1.01f);
  addChild(ground_);
  if (type == proto::LADDER_GUILDS) explainWhilePressed();
  else ground_->setOnClickHandlerWithSound(std::move(click));

  // Without an old rank the top rank is compared instead, and with neither the row counts as
  // unmoved. From 8 to 5 gives 3, a rise, since a smaller rank is better.
  int before = row.old_rank() ? row.old_rank() : row.top_rank();
  addMove(before ? before - row.rank() : 0);
  if (row.rank() <= 3) add_img(g_load_ui + "item_rank_medal" + medal + ".png", "", kTopColumns[1], middle, this);
  else addChild(createBMFontLabel(toText(row.rank()), "assets/fight/red_number.fnt", {kTopColumns[1], middle}));
  // The guild ladder has no portrait, so its name starts 92 left of the column, where the head
  // stands in the others. It also swaps the two names: the guild comes first and the player
  // second.
  float name = kTopColumns[2];
  bool guilds = type == proto::LADDER_GUILDS;
  if (!guilds) {
    auto head = make<MMPlayerHeadBox>(row.avatar(), row.avatar_type(), row.level());
    head->setScale(0.6f);
    head->setPosition(name - 92, middle);
    addChild(head);
  }
  std::string guild = row.guild_name().empty() ? getTxt("b00087") : row.guild_name();
  addChild(createMMLabel(guilds ? guild : row.nickname(), 24, {guilds ? name - 92 : name - 46, middle},
                         {.anchor = {0, 0.5f}, .maxWidth = 180}));
  addChild(createMMLabel(guilds ? row.nickname() : guild, 22, {kTopColumns[3], middle},
                         {.color = C3_WHITE2, .maxWidth = 160}));
  addChild(createMMLabel(topScore(type, row.score()), 26, {kTopColumns[4], middle},
                         {.color = C3_YELLOW_2, .maxWidth = 160}));
}

// The sign picks the picture and the colour, and the number is shown without it. At 0 there is
// only a picture, centred in the column; otherwise it moves 18 to the left to make room for the
// number.
void TopRightRow::addMove(int64_t steps) {
  const char* picture = steps > 0 ? "status_up" : steps < 0 ? "status_down" : "row_top_ranklevel";
  add_img(g_load_ui + "top/row/" + picture + ".png", "", steps ? kTopColumns[0] - 18 : kTopColumns[0], kSize.height / 2,
          this);
  if (steps) {
    addChild(createMMLabel(toText(std::abs(steps)), 26, {kTopColumns[0] + 6, kSize.height / 2},
                           {.anchor = {0, 0.5f}, .color = steps > 0 ? C3_GREEN : C3_RED}));
  }
}

// The message is not tied to a row here: each guild row listens, and isPressed_ picks the one
// under the finger.
void TopRightRow::onLineUp(const proto::LineUpNtf& lineUp) {
  if (isPressed_) g_tipsManager->showTipAt(make<TipS>(row_, lineUp), worldRect());
}

void TopRightRow::explainWhilePressed() {
  g_socketListener->addEventListener<proto::LineUpNtf>(this, &TopRightRow::onLineUp);
  ground_->onTouch([this](TouchPhase phase, Vec2) {
    // A finger that only moves changes nothing; any phase other than Began and Moved counts as the
    // end of the press and hides the tip.
    if (phase == TouchPhase::Moved) return;
    isPressed_ = phase == TouchPhase::Began;
    if (!isPressed_) return g_tipsManager->hideTip();
    proto::RankedPlayerReq request;
    request.set_type(row_.type());
    request.set_rank_player_id(row_.objid());
    // Each new press asks again, as the reply is not kept. It may come after the finger has gone,
    // hence the second look at isPressed_ inside.
    g_socketManager->request<proto::RankedPlayerRes>(request, this,
                                                     [this](const proto::RankedPlayerRes& reply) {
                                                       if (isPressed_)
                                                         g_tipsManager->showTipAt(make<TipU>(row_, reply), worldRect());
                                                     },
                                                     {}, {.noWait = true, .safeToRepeat = true});
  });
}

}  // namespace zaro
