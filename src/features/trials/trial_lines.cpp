/*
 * Lets the player line up a team for the gold or the hero trial and starts the fight. Each screen
 * sets its stage before it calls TrialLine::ctor(), which after a login asks isToday() and goes
 * back to the choice if the stage is out of date. To fight, onEnterFight() sends a request through
 * enterBy(); the reply reaches fight(), which fills a FightData from it and from the chosen team
 * and hands that to EnterFight().
 */
#include "features/trials/trial_lines.h"

#include <tuple>

#include "battle/scene/fight_extras.h"
#include "features/trials/gold_try.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "proto/trials.pb.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/open/level_line_open.h"
#include "shell/open/trial_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

// choice names the screen that onRecord() opens once the stage is no longer today's.
void TrialLine::ctor(const std::string& lineType, const OpenArgs& data, const char* choice) {
  choice_ = choice;
  LineFrame::ctor(lineType, data);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &TrialLine::onRecord);
}

void TrialLine::onRecord() {
  if (isToday()) return;
  onCloseHandler();
  g_systemEventManager->openUI(choice_);
}

// --- the gold trial

void CoinLine::ctor(const OpenArgs& data) {
  stage_ = data.getOr<LevelLineOpen>().dstLevel;
  storeType = LineType::STORE_TYPE_GOLD_TRY;
  place = "11";
  TrialLine::ctor(LineType::STORE_TYPE_GOLD_TRY, data, UI_COIN_TRAIN);
  // Comes after the base constructor because it draws on widgetBg and lineRight, which this class
  // doesn't make itself.
  freshUIInfo();
}

bool CoinLine::isToday() const { return stage_ == goldTryStage(); }

void CoinLine::freshUIInfo() {
  LineFrameHireGuild::freshUIInfo();
  // The labels are made on the first call only; txt_star_ stands for both of them, and later calls
  // just renew the texts.
  if (!txt_star_) {
    auto line = [this](const char* key, float y, Color color) {
      auto caption = createMMLabel(getTxt(key), 20, {618, y}, {.anchor = {0, 0.5f}});
      auto value = createMMLabel("", 20, {620 + caption->width(), y}, {.anchor = {0, 0.5f}, .color = color});
      widgetBg->addChild(caption);
      widgetBg->addChild(value);
      return value;
    };
    txt_star_ = line("z00307", 550, C3_YELLOW_GOLD);
    constexpr float star = 22;
    auto picture =
        add_img(g_load_ui + "hero_train_progress_star.png", "", txt_star_->x() + star / 2, 550, widgetBg.get());
    // The star is scaled to a height of 22 and put where the number was; the number then moves 26
    // to the right.
    picture->setScale(star / picture->height());
    txt_star_->setX(txt_star_->x() + star + 4);
    txt_gold_ = line("z00308", 518, C3_GREEN);
  }
  int stars = lineRight->rightLineStar();
  txt_star_->setText(toText(stars));
  // The format drops the noise of binary fractions: a rate of 0.07 times 100 comes out slightly
  // above 7, yet three stars read 21%.
  txt_gold_->setText(format("%.14g%%", stars * (g_dataManager->getVariableNumber("GOLD_TRAILS_STAR_GOLD_RATE") * 100)));
}

void CoinLine::onEnterFight() {
  proto::GoldTrailsInfoReq request;
  request.set_level(stage_);
  enterBy<proto::GoldTrailsInfoRes>(request, [this](const proto::GoldTrailsInfoRes& reply) { fight(reply); });
}

// Level, drops, random numbers and length in ticks come from the reply, not from this screen. They
// are copied, since the fight outlives the message.
void CoinLine::fight(const proto::GoldTrailsInfoRes& reply) {
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::GOLD_TRY;
  fight->levelEntry = reply.level();
  fight->drops.assign(reply.drop().begin(), reply.drop().end());
  fight->attacker = getLayoutTeam();
  fight->played = g_levelManager->levelPlayed(reply.level());
  fight->randoms.assign(reply.urandom().begin(), reply.urandom().end());
  fight->max_tick = reply.fight_tick();
  EnterFight(fight);
}

// --- the hero trial

void HeroTryLine::ctor(const OpenArgs& data) {
  tryInfo_ = g_dataManager->getRow("herotrials_stage_info", data.getOr<HeroTryOpen>().trial, "entry");
  storeType = LineType::STORE_TYPE_GOLD_TRY;  // its picture
  TrialLine::ctor(LineType::STORE_TYPE_HERO_TRY, data, UI_HERO_TRAIN);
}

bool HeroTryLine::isToday() const { return tryInfo_.integer("weekday") == trialDay(); }

// For a stage of level 50, a hero of the right vocation is recommended from level 40 on; 39 is too
// low, and there is no upper limit.
void HeroTryLine::onInitHero(LineUnit& hero) {
  constexpr int farBelow = 10;  // levels
  hero.recommand = RoleData::getHeroType(hero.entry) == tryInfo_.integer("vocation") &&
                   hero.level + farBelow >= tryInfo_.integer("level");
}

// Higher values come first, and recommended heroes before all others, so onInitHero() must have
// marked them. The entry settles ties, and equal units give false, as a sort requires.
bool HeroTryLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  return std::tie(a.recommand, a.quality, a.level, a.star, a.ability, a.entry) >
         std::tie(b.recommand, b.quality, b.level, b.star, b.ability, b.entry);
}

void HeroTryLine::onEnterFight() {
  proto::HeroTrialIntoReq request;
  request.set_trialentry(int(tryInfo_.integer("entry")));
  enterBy<proto::HeroTrialIntoRes>(request, [this](const proto::HeroTrialIntoRes& reply) { fight(reply); });
}

void HeroTryLine::fight(const proto::HeroTrialIntoRes& reply) {
  auto extra = std::make_shared<HeroTryFight>();
  Row asked = g_dataManager->getRow("herotrials_stage_info", reply.trialentry(), "entry");
  // If the reply names a trial without a row, the one chosen here is used.
  extra->heroTryInfo = asked ? asked : tryInfo_;
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::HERO_TRY;
  // The fight runs on the stage behind the trial, not on the trial's own entry. It is set before
  // levelPlayed() is asked about it.
  fight->levelEntry = int(extra->heroTryInfo.integer("level_stage"));
  fight->attacker = getLayoutTeam();
  fight->played = g_levelManager->levelPlayed(fight->levelEntry);
  fight->randoms.assign(reply.urandom().begin(), reply.urandom().end());
  fight->extra = extra;
  EnterFight(fight);
}

}  // namespace zaro
