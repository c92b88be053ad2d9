/*
 * Adapts the common line-up window to boss fights, where a hero or angel can serve only once. The
 * lists of those excluded come with the boss data in open_; the init hooks turn them into the
 * isLevelLimit flag, which the compare hooks use for sorting and the canUp hooks for refusing.
 * onEnterFight sends the chosen team to the server and builds the fight from its reply.
 */
#include "features/guildwar/boss_line.h"

#include <algorithm>

#include "battle/scene/fight_extras.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/time_text.h"
#include "widgets/alert_manager.h"

namespace zaro {

void BossLine::ctor(const OpenArgs& data) {
  // onInitHero and onInitAngel read open_, so it is filled before the base class sets itself up.
  open_ = data.getOr<BossOpen>();
  uiLayerBg = "searider_mini_bg";
  LineFrame::ctor(LineType::STORE_TYPE_GUILD_BATTLE_BOSS, data);
  lineLeft->setY(lineLeft->y() + 26);
  add_txt(20, getTxt("x05053"), 330, 84, widgetBg.get(), {.color = C3_WHITE2, .maxWidth = 470});
  // Without an end time there is nothing to count down to. What every boss window needs must be
  // added above this line.
  if (!open_.told().endtime()) return;
  auto caption = add_txt(22, getTxt("x05029"), 1110, 160, widgetBg.get(), {.maxWidth = 200});
  auto time = add_txt(26, "", 1110, 126, widgetBg.get(), {.color = C3_YELLOW_GOLD});
  time->countDown(open_.told().endtime(),
                  {.format = getTimeStr5, .finished = [caption = caption.get(), time = time.get()] {
                     caption->setText(getTxt("x05030"));
                     caption->setColor(C3_RED1);
                     time->setVisible(false);
                   }});
}

static bool has(const google::protobuf::RepeatedField<int>& list, int entry) {
  return std::find(list.begin(), list.end(), entry) != list.end();
}

void BossLine::onInitHero(LineUnit& hero) { hero.isLevelLimit = has(open_.told().excludeheros(), hero.entry); }
void BossLine::onInitAngel(LineUnit& angel) { angel.isLevelLimit = has(open_.told().excludeangels(), angel.entry); }

bool BossLine::compareHero(const LineUnit& a, const LineUnit& b) const {
  // If just one of the two is excluded, the other goes first: a free and b excluded gives true,
  // the reverse false. Equal flags leave the order to the base class.
  return a.isLevelLimit != b.isLevelLimit ? b.isLevelLimit : LineFrame::compareHero(a, b);
}
bool BossLine::compareAngel(const LineUnit& a, const LineUnit& b) const {
  return a.isLevelLimit != b.isLevelLimit ? b.isLevelLimit : LineFrame::compareAngel(a, b);
}

bool BossLine::canUpHero(const LineUnit& hero, bool byHand) {
  // Only a placement by hand gets the message; otherwise the hero is refused silently.
  if (hero.isLevelLimit && byHand) g_alertManager->floatMsg(getTxt("x05032"));
  return !hero.isLevelLimit && LineFrame::canUpHero(hero, byHand);
}
bool BossLine::canUpAngel(const LineUnit& angel, bool byHand) {
  if (angel.isLevelLimit && byHand) g_alertManager->floatMsg(getTxt("x05031"));
  return !angel.isLevelLimit && LineFrame::canUpAngel(angel, byHand);
}

void BossLine::onEnterFight() {
  proto::WarBossIntoReq request;
  // Places count from 1 to 6. An empty one is sent as 0 and not left out, so that each hero's
  // position in the request is also his place.
  for (int place = 1; place <= 6; ++place) {
    auto& hero = lineData->rightHeroes[size_t(place)];
    request.add_heroes(hero ? hero->entry : 0);
  }
  request.set_angel(angelID());
  dispatchEvent(LINE_BEGIN_ENTER_FIGHT);
  auto enter = [this](const proto::WarBossIntoRes& reply) {
    auto fight = std::make_shared<FightData>();
    fight->fightType = kindOf(open_.war).bossFight;
    // The stage is taken from the reply, so the server decides which boss is fought.
    fight->levelEntry = reply.level_stage();
    fight->attacker = getLayoutTeam();
    fight->max_tick = int(g_dataManager->getVariableInt(kindOf(open_.war).bossTicks));
    auto boss = std::make_shared<GuildBossFight>();
    boss->player_level = reply.player_level();
    boss->completedTimes = open_.told().completedtimes();
    boss->totalTimes = open_.told().totaltimes();
    fight->extra = boss;
    EnterFight(fight);
  };
  // A failure takes back LINE_BEGIN_ENTER_FIGHT. Success sends no such event, as EnterFight leads
  // on from there.
  auto failed = [this](const RequestFailure&) { dispatchEvent(LINE_END_ENTER_FIGHT); };
  spend<proto::WarBossIntoRes>(*btn_fight, request, this, enter, failed, {.service = kindOf(open_.war).service});
}

}  // namespace zaro
