/*
 * Plays a campaign stage as a chain of three requests, each later one sent from the reply handler
 * of the one before. The level and the line-up are read once in enter and handed along by value,
 * so a change to the saved team in between doesn't mix two teams in one stage. The last reply
 * becomes a FIGHT_END event, which tells listeners the result.
 */
#include "develop/level_next.h"

#include "model/fight_data.h"
#include "model/level_manager.h"
#include "proto/campaign.pb.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "widgets/spend.h"

namespace zaro {

void LevelNext::ctor() {
  button_ = add_btn(g_load_ui + "btn/btn_red.png", "inc_btn", 0, 0, this, getTxt("c00055"), 24);
  button_->setOnClickHandlerWithSound([this] { enter(); });
}

void LevelNext::enter() {
  proto::LevelIntoReq request;
  request.set_level(g_levelManager->getMaxLevel(g_levelManager->mode));
  LineUp team = readLayInfoFromFront(LineType::STORE_TYPE_LEVEL);
  spend<proto::LevelIntoRes>(*button_, request, this,
                             [=, this, level = request.level()](const proto::LevelIntoRes&) { fight(level, team); });
}

void LevelNext::fight(int level, const LineUp& team) {
  proto::FightUnitsReq request;
  request.set_fight_type(FightType::serverKind(FightType::MAIN_LINE_COPY));
  request.add_units(team.angel);
  for (int hero : team.heroes) request.add_units(hero);
  // One zero for each unit, the angel included, keeps both lists equally long: five heroes give
  // six entries in each.
  for (int i = 0; i < request.units_size(); ++i) request.add_renter_units(0);
  spend<proto::FightUnitsRes>(*button_, request, this, [=, this](const proto::FightUnitsRes&) { leave(level, team); });
}

void LevelNext::leave(int level, const LineUp& team) {
  proto::LevelOutReq request;
  request.set_level(level);
  request.set_star(3);
  for (int hero : team.heroes) request.add_heroes(hero);
  request.set_angel(team.angel);
  for (int wave = 0; wave < 3; ++wave) request.add_ops();
  spend<proto::LevelOutRes>(*button_, request, this, [level](const proto::LevelOutRes& reply) {
    auto fight = std::make_shared<FightData>();
    fight->fightType = FightType::MAIN_LINE_COPY;
    fight->levelEntry = level;
    // The stars come from the reply, not from the 3 that was sent; none at all counts as a defeat.
    qx_eventManager->dispatchEvent(FIGHT_END, {.fight = fight, .win = reply.star() > 0, .star = reply.star()});
  });
}

}  // namespace zaro
