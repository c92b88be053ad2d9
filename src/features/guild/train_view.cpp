/*
 * Lists the units that one guild member trains and sends the request to help one of them.
 * TrainView builds a cell for each filled entry of the shared guild data and builds them anew
 * whenever GUILD_TRAINING_TOLD arrives. A click runs from the cell through TrainView::help to the
 * server, and the reply comes back to onHelped, which finds the cell by its train number. The cell
 * then plays the gain on its own copy of the unit, so level and bar move without a new list.
 */
#include "features/guild/train_view.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guild/own_guild.h"
#include "features/guild/sociaty_train.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "tables/hero_quality.h"
#include "widgets/alert_manager.h"
#include "widgets/armature_box.h"
#include "widgets/chat_bubble.h"
#include "widgets/game_ui_tools.h"
#include "widgets/portrait.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{1040, 604};

// --- a unit

void MemberTrainCell::ctor(const proto::MemberTraining& unit, int playerLevel, std::function<void(MMSButton&)> help) {
  unit_ = unit;
  // showLevel and the click handler reach levels_ through isFull, so it has to exist before either
  // can run. The level passed in is the trainee's, not that of the player who looks on.
  levels_.emplace(UnitKind(unit.refer_type()), unit.refer_id(), playerLevel);
  setContentSize(kSize);
  bool hero = unit.refer_type() == UnitKind::Hero;
  // A hero's quality goes through gradeOf before it picks the name's colour; an angel's is used as
  // it is.
  int quality = hero ? gradeOf(unit.refer_quality()) : unit.refer_quality();
  slot_ = createButton(g_load_ui + "sociaty_card.png", "", {kSize.width / 2, kSize.height / 2},
                       "train_slot_" + toText(unit.train()));
  slot_->setMargins({30, 30, 30, 30});
  slot_->setContentSize({kSize.width - 12, kSize.height - 12});
  slot_->setPressScale(1.02f);
  slot_->onTouch([this](TouchPhase phase, Vec2 world) {
    if (phase == TouchPhase::Began) touchStart_ = world;
    else hasMoved_ = (world - touchStart_).length() > 50;
  });
  slot_->setOnClickHandlerWithSound([this, help = std::move(help)] {
    if (hasMoved_) return;
    // Asked at the click and not when the cell is built, because floatExp can raise unit_ to its
    // limit while the cell is on screen.
    if (isFull()) {
      g_alertManager->popupMsg(getTxt("m00316"));
      return;
    }
    help(*slot_);
  });
  addChild(slot_);
  Ref<MMPortrait> head;
  std::string name;
  if (hero) {
    head = make<MMHeroItem>(HeroFace(unit.refer_id(), unit.refer_quality(), unit.refer_star()));
    name = getHeroName(unit.refer_id(), unit.refer_quality());
  } else {
    head = make<MMAngelItem>(AngelFace(unit.refer_id(), unit.refer_star()));
    name = g_dataManager->getRow("angel_info", unit.refer_id(), "angel_entry").text("name");
  }
  head->setPosition(92, kSize.height / 2);
  addChild(head);
  constexpr float x = 316;
  add_txt(26, name, x, 134, this, {.color = getQualityColor(quality), .maxWidth = 250});
  level_ = add_txt(24, "", x, 96, this, {.color = C3_YELLOW_GOLD});
  bar_ = make<MMProgressBar>(g_load_ui + "progress_long_bg.png", g_load_ui + "progress_long.png", x, 56.f);
  bar_->setScale(0.9f);
  bar_->setPercent(unit.refer_exp(), unit.refer_maxexp());
  addChild(bar_);
  full_ = add_txt(24, getTxt("m00314"), x, 56, this, {.color = C3_GREEN});
  showLevel();
  schedule([this] { showLevel(); }, 1);
}

// "Lv12 训练中..."
void MemberTrainCell::showLevel() {
  bool full = isFull();
  // Runs 1, 2, 3, 1 and so on, one step for each call: mostly the timer's, once a second, but a
  // level gained moves the dots on too.
  dots_ = dots_ % 3 + 1;
  std::string level = "Lv" + toText(unit_.refer_level());
  level_->setText(full ? level : level + getTxt("m00330") + std::string(size_t(dots_), '.'));
  bar_->setVisible(!full);
  if (full && !full_->isVisible()) breath(full_.get(), {.forever = true});
  full_->setVisible(full);
}

void MemberTrainCell::addExpCall() {
  constexpr const char* thanks[] = {"f00109", "f00110", "f00111"};
  make<MMChatBubble>()->show(this, getTxt(thanks[randomBetween(0, 2)]), 130, 118, {.seconds = 1.9f, .arrow = 1});
  // Two coins fall half a second apart. Each lands after 0.9 seconds and has faded out after 0.4 +
  // 0.6 = 1 second, so it is removed only once its jump is over.
  for (float wait : {0.f, 0.5f}) {
    performWithDelay(
        [this] {  // TrainDropCoin
          auto coin = createEffect("fight_eff_get_coin");
          coin->playAnimation("body", true);
          coin->setPosition(90, 80);
          coin->runAction(act::jumpBy(0.9f, {float(randomBetween(70, 130)), -40}, 70, 1));
          coin->runAction(act::sequence({act::delay(0.4f), act::fadeOut(0.6f), act::removeSelf()}));
          addChild(coin, 10);
        },
        wait);
  }
}

void MemberTrainCell::floatExp(int64_t amount) {
  auto gain = add_txt(24, getTxt("m00331") + toText(amount), 316, 30, this, {.color = C3_GREEN});
  gain->runAction(act::sequence({act::delay(1), act::fadeOut(0.6f), act::removeSelf()}));
  playEffect(*this, "train_exp_effect", "effect", {92, kSize.height / 2}, 5);
  g_mediaManager->playEffect("train_exp_up");
  // Called when the bar is full. It raises the unit by one level and returns the experience the
  // new level needs, or returns 0 when checkLevel refuses the next level. The level changes here,
  // step by step, so that text and effects keep pace with the bar.
  auto lap = [this](int64_t) -> int64_t {
    if (!levels_->checkLevel(unit_.refer_level() + 1)) {
      g_alertManager->popupMsg(getTxt("m00316"));
      return 0;
    }
    unit_.set_refer_level(unit_.refer_level() + 1);
    unit_.set_refer_maxexp(int(levels_->getNeeded(unit_.refer_level())));
    playEffect(*this, "train_icon_effect", "effect", {92, kSize.height / 2}, 5);
    g_mediaManager->playEffect("train_level_up");
    showLevel();
    return unit_.refer_maxexp();
  };
  auto end = [this] {
    // The remainder is read back from the bar, since the laps have used up part of the amount.
    // Until then refer_exp keeps its old value.
    unit_.set_refer_exp(int(bar_->curNum()));
    showLevel();
  };
  // The target may lie above the maximum: with 80 of 100 and a gain of 50 it is 130, and lap deals
  // with the part beyond 100.
  bar_->setProgress(unit_.refer_exp() + amount, unit_.refer_maxexp(), lap, end);
}

// --- the screen

void TrainView::ctor(const OpenArgs& data) {
  open_ = data.getOr<TrainViewOpen>();
  std::string title = replaceAll(getTxt("f00107"), "%s", open_.member.trainee_name());
  GuildUI::ctor(data, kWindow, title);
  add_txt(24, getTxt("f00108"), kWindow.width / 2, 500, this, {.color = C3_WHITE2});
  nobody_ = add_txt(28, getTxt("c00311"), kWindow.width / 2, 280, this, {.color = C3_WHITE2});
  // Two columns of 480 take 960 of the window's 1040, which leaves 40 on each side.
  list_ =
      createListView((kWindow.width - 2 * MemberTrainCell::kSize.width) / 2, 40, 2 * MemberTrainCell::kSize.width, 436);
  list_->setCellSize(MemberTrainCell::kSize);
  list_->setRowNum(2);
  addChild(list_);
  addEventListener(GUILD_TRAINING_TOLD, this, &TrainView::showUnits);
  showUnits();
}

void TrainView::showUnits() {
  std::vector<proto::MemberTraining> units;
  // Entries without a type, id or quality hold no unit and get no cell. If none remain, the text
  // for an empty list shows.
  for (auto& unit : g_guild->training->trains())
    if (unit.refer_type() && unit.refer_id() && unit.refer_quality()) units.push_back(unit);
  // Sorted by train number, so the units keep their places when the list is built again.
  std::sort(units.begin(), units.end(), [](auto& a, auto& b) { return a.train() < b.train(); });
  nobody_->setVisible(units.empty());
  list_->reloadByData(units, [this](const proto::MemberTraining& unit, int) {
    return make<MemberTrainCell>(unit, open_.member.trainee_level(),
                                 [this, unit](MMSButton& slot) { help(slot, unit); });
  });
}

bool TrainView::hasHelped() const {
  for (auto& member : g_guild->help->trainees())
    if (member.trainee_id() == open_.member.trainee_id()) return member.trainee_status() == proto::Trainee::WAS_HELPED;
  // A member who isn't among the trainees counts as not helped yet.
  return false;
}

void TrainView::help(MMSButton& slot, const proto::MemberTraining& unit) {
  // Checked before anything is sent, so a second try costs no request.
  if (hasHelped()) {
    g_alertManager->popupMsg(getTxt("f00113"));
    return;
  }
  proto::HelpTrainingReq request;
  request.set_trainee(open_.member.trainee_id());
  request.set_train(unit.train());
  request.set_refer_type(unit.refer_type());
  request.set_refer_id(unit.refer_id());
  spend<proto::HelpTrainingRes>(slot, request, this, [this](const proto::HelpTrainingRes& reply) { onHelped(reply); });
}

void TrainView::onHelped(const proto::HelpTrainingRes& reply) {
  // The list may have been rebuilt while the request ran, so the cell is looked up by its number
  // and not remembered from the click. Places in the list without a cell are passed over.
  for (int i = 0; i < list_->count(); ++i) {
    auto* cell = list_->cell<MemberTrainCell>(i);
    if (!cell || cell->train() != reply.train()) continue;
    cell->addExpCall();
    cell->floatExp(reply.add_xp());
    g_alertManager->floatMsg2(replaceAll(getTxt("f00112"), "%d", toText(reply.gold())));
    return;
  }
}

}  // namespace zaro
