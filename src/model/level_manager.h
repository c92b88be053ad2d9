// The campaign: chapters and their stages from the tables, joined with what the player has won there.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/geometry.h"
#include "model/fight_end.h"
#include "model/records.h"
#include "tables/row.h"
#include "tables/row_kinds.h"

namespace zaro {

namespace proto {
class PlayerRes;
}

struct Stage;

struct Chapter {
  Row info;  // its chapter_info row
  int entry = 0;
  int type = 0;                // 1 common, 2 elite, 8 the tower
  int idx = 0;                 // its place among the chapters of its type, from 1
  bool server_award = false;   // its star box has been opened
  std::vector<Stage*> stages;  // in playing order
};

struct Stage {
  Row info;  // its stage_info row
  int entry = 0, idx = 0;
  int catalog = 0;             // a StageBuilding
  int maxcount = 0;            // attempts a day
  Chapter* chapter = nullptr;  // null for a stage outside the campaign
  Vec2 position;               // on the chapter's map
  int star = 0, count = 0, reset_count = 0;
  Stage* nextLevel = nullptr;  // itself at the end of the campaign
};

enum class LevelStatus { Missing = 0, Cleared = 1, Next = 2, Ahead = 3, WaitsForCommon = 4 };
enum class BoxStatus { Claimed = 1, Ready = 2, NotYet = 3 };

// Stars, attempts or star boxes aren't what they were: whoever shows them looks again.
inline constexpr Event<> STAGES_TOLD{"STAGES_TOLD"};

// Whether a star box can be claimed; raised after STAGES_TOLD, and when the campaign screens ask for it.
inline constexpr Event<bool> LEVEL_REFESH_RED_DOT{"LEVEL_REFESH_RED_DOT"};

// The player leaves a stage's detail: lists that show attempts and states of stages read them again.
inline constexpr Event<> SUVO_GET_COPY_LINE_LEFT_NUM_EVENT{"SUVO_GET_COPY_LINE_LEFT_NUM_EVENT"};

class LevelManager : public EventTarget {
 public:
  static constexpr int Mode_Common = kCommonChapters, Mode_Elite = kEliteChapters;

  LevelManager();

  int mode = Mode_Common;  // what the campaign screens show

  void on_login(const proto::PlayerRes& record);
  void clear();

  Stage* getLevelByID(int entry);
  int getLevelMode(int entry);
  int getMaxLevel(int type) const { return type == Mode_Common ? maxComLevel : maxEleLevel; }  // the next to play
  LevelStatus getLevelStatus(int entry);
  bool levelPlayed(int entry);
  bool levelLocked(const Stage& stage);  // the player's level is too low for the next one
  // Done for good.
  bool isThumb(const Stage& stage) const { return stage.catalog == StageBuilding::Waypoint && stage.star > 0; }
  int getLeftTimes(int entry);                          // of an elite stage, today
  const std::vector<Stage*>& stagesOf(int type) const;  // in playing order

  struct Neighbours {
    Stage *stage = nullptr, *previous = nullptr, *next = nullptr;
  };
  // Entry 0 asks for the first stage of a type.
  Neighbours getLevelData(int entry, int type);

  const std::vector<Chapter*>& chaptersOf(int type) const;
  int getChapterNumber(int type) const { return int(chaptersOf(type).size()); }
  Chapter* getChapterInfo(int type, int idx);
  Chapter* getChapterByEntry(int entry);
  static int getAllGotStar(const Chapter& chapter);
  BoxStatus boxStatus(const Chapter& chapter) const;
  void gotBoxPrize(int chapterEntry);
  int getLastBoxChapterIdx();
  bool showRedDot(int type);
  bool showBoxRedDot() { return showRedDot(Mode_Common) || showRedDot(Mode_Elite); }
  void refreshLevelRedDot();
  // After an answer was kept here, or the whole record came.
  void tell();

  // From which levels on the player may sweep.
  static int getSweepUnlockLevel();
  static int getSweepUnlockVip();
  static int getSweep_1_Level();
  static int getSweep_10_Vip();  // ten at once

 private:
  void build();
  void onFightEnter() { toldInFight_ = false; }
  void onFightEnd(const FightEnd& end);
  int nextAfter(int lastCleared, int type, int otherwise);
  int nextChapterIdx(int type);

  std::map<int, Chapter> chapterEntryTable;
  std::map<int, Stage> levelTable;
  std::map<int, std::vector<Chapter*>> chapterGroupTable;  // by type
  std::map<int, std::vector<Stage*>> levelListByChapterType;
  int maxComLevel = 0, maxEleLevel = 0;
  bool toldInFight_ = false;  // the record came since the last fight began
};

extern LevelManager* g_levelManager;

}  // namespace zaro
