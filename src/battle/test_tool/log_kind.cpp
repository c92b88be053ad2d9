/*
 * Compares the computed end of a logged fight with the record, traces the verdict and, if they
 * differ, leaves an empty marker file named after the record id.
 */
#include "battle/test_tool/log_kind.h"

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {

std::pair<bool, int> BattleFactoryLog::fixResult(bool win, int score) {
  bool won = data->fight_result == proto::FIGHT_WON;
  bool agrees = win == won && score == data->fight_score;
  if (agrees) {
    trace("战斗正确");
  } else {
    trace("前后端不一致 win=%d,%d score=%d,%d", win, won, score, data->fight_score);
    engine().files().write(engine().files().writableFolder() + "fight_log_err_" + toText(data->recordId) + ".txt", "");
  }
  // The computed pair goes on, even where the record differs.
  return {win, score};
}

}  // namespace zaro
