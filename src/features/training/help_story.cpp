/*
 * Turns each training log into two talk rows, the helper's words on the right and the player's
 * answer after them, and plays all of them as one story.
 */
#include "features/training/help_story.h"

#include "model/level_help.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "shell/guide/story_manager.h"

namespace zaro {

void tellHelp(const google::protobuf::RepeatedPtrField<proto::TrainLog>& logs) {
  auto portrait = [](int64_t avatar, int64_t type) {
    Row row = g_dataManager->getTableByConTwo("head_half_relation", "player_head_icon_id", avatar, "type", type);
    // An avatar without a matching row gets the picture 10110.
    return row ? row.text("player_half_icon_id") : "10110";
  };
  const ClientPlayer& player = g_roleData->player;
  std::vector<TalkRow> talks;
  for (auto& log : logs) {
    // Only an angel is looked up here. The name stays empty if she isn't found or the unit is
    // neither hero nor angel.
    ClientAngel* angel =
        log.trainee_refer_type() == UnitKind::Angel ? g_roleData->getAngelByEntry(log.trainee_refer_id()) : nullptr;
    std::string unit = log.trainee_refer_type() == UnitKind::Hero ? RoleData::getHeroName(log.trainee_refer_id())
                       : angel                                    ? angel->info.text("name")
                                                                  : "";
    // Drawn once for both rows, so that the answer fits the words: m00339 goes with m00341, m00340
    // with m00342.
    bool first = randomBetween(0, 1);
    talks.push_back({.url = portrait(log.trainer_avatar(), log.trainer_avatar_type()),
                     .name = log.trainer_name(),
                     .talk = getTxt(first ? "m00339" : "m00340", unit, log.addxp()),
                     .right = true,
                     .time = 1.f});
    talks.push_back({.url = portrait(player.avatar, player.avatar_type),
                     .name = player.nickname,
                     .talk = getTxt(first ? "m00341" : "m00342"),
                     .time = 1.f,
                     .last = 1});
  }
  if (!talks.empty()) g_storyManager->show(std::move(talks));
}

}  // namespace zaro
