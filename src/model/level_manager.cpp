/*
 * Joins the chapter and stage tables with the player's record and answers what is cleared, what
 * comes next and which star boxes wait. The tables are built at the first login and kept until
 * clear(); each login then overwrites the stars, attempts and boxes. Between logins, won campaign
 * fights and claimed boxes are applied here directly. Chapters and stages live in two maps, and
 * the ordered lists, the links between stages and the pointers handed out all point into these, so
 * they hold only until clear().
 */
#include "model/level_manager.h"

#include <algorithm>

#include "base/log.h"
#include "model/client_player.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/record.pb.h"
#include "services/data_manager.h"
#include "services/function_ids.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "tables/vip.h"

namespace zaro {

LevelManager* g_levelManager = nullptr;

LevelManager::LevelManager() {
  qx_eventManager->addEventListener(FIGHT_ENTER, this, &LevelManager::onFightEnter);
  qx_eventManager->addEventListener(FIGHT_END, this, &LevelManager::onFightEnd);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &LevelManager::tell);
}

void LevelManager::clear() {
  // The lists of pointers go before the maps that own their targets. The empty levelTable makes
  // the next on_login build everything again.
  levelListByChapterType.clear();
  chapterGroupTable.clear();
  levelTable.clear();
  chapterEntryTable.clear();
  maxComLevel = maxEleLevel = 0;
  mode = Mode_Common;
}

void LevelManager::build() {
  for (auto& row : g_dataManager->getWholeTable("chapter_info")) {
    // A std::map never moves its elements, so the address stored below stays good while more rows
    // are added.
    Chapter& chapter = chapterEntryTable[int(row.integer("entry"))];
    chapter = {row, int(row.integer("entry")), int(row.integer("type")), int(row.integer("idx")), false, {}};
    chapterGroupTable[chapter.type].push_back(&chapter);
  }
  for (auto& row : g_dataManager->getWholeTable("stage_info")) {
    Stage& stage = levelTable[int(row.integer("entry"))];
    stage.info = row;
    stage.entry = int(row.integer("entry"));
    stage.idx = int(row.integer("idx"));
    stage.catalog = int(row.integer("catalog"));
    stage.maxcount = int(row.integer("maxcount"));
    stage.position = {float(row.integer("posx")) * g_gameManager->iphoneSceneScaleX,
                      float(row.integer("posy")) * g_gameManager->iphoneSceneScaleY};
    // Each stage starts as its own successor, and the linking below replaces that where a next
    // stage exists. nextLevel is therefore never null after build().
    stage.nextLevel = &stage;
    // This needs the chapters to be in place already. A stage whose chapter isn't found keeps null
    // and enters no playing order.
    stage.chapter = getChapterByEntry(int(row.integer("chapter")));
    if (stage.chapter) stage.chapter->stages.push_back(&stage);
  }
  auto byIdx = [](auto* a, auto* b) { return a->idx < b->idx; };
  for (auto& [type, chapters] : chapterGroupTable) {
    std::stable_sort(chapters.begin(), chapters.end(), byIdx);
    auto& order = levelListByChapterType[type];
    for (Chapter* chapter : chapters) {
      std::stable_sort(chapter->stages.begin(), chapter->stages.end(), byIdx);
      // The last stage of one chapter leads to the first of the next only if their idx differ by
      // at most 1. With stages in chapters 1, 2 and 4, the way ends in chapter 2, though the
      // stages of 4 still join the list.
      for (Stage* stage : chapter->stages) {
        // A chapter without stages ends the way.
        if (!order.empty() && chapter->idx - order.back()->chapter->idx <= 1) order.back()->nextLevel = stage;
        order.push_back(stage);
      }
    }
  }
}

void LevelManager::on_login(const proto::PlayerRes& record) {
  if (levelTable.empty()) build();
  // The loop over the record touches only stages it lists, so the others must be set back first,
  // or they would keep values from an earlier login.
  for (auto& [entry, stage] : levelTable) stage.star = stage.count = stage.reset_count = 0;
  for (auto& [entry, chapter] : chapterEntryTable) chapter.server_award = false;
  for (auto& level : record.levels()) {
    Stage* stage = getLevelByID(level.level());
    if (!stage) continue;
    stage->star = level.star();
    stage->count = level.count();
    stage->reset_count = level.reset_count();
  }
  for (auto& award : record.chapters())
    if (Chapter* chapter = getChapterByEntry(award.chapter())) chapter->server_award = award.award() == 1;
  maxComLevel = nextAfter(record.player().last_level(), Mode_Common, 10000);
  maxEleLevel = nextAfter(record.player().last_elite(), Mode_Elite, 110000);
  // A fight that is still running may be in this record already; onFightEnd then raises
  // RECORD_IN_DOUBT.
  toldInFight_ = true;
}

int LevelManager::nextAfter(int lastCleared, int type, int otherwise) {
  // Nothing cleared yet: the first stage in playing order is next, or the given fallback if the
  // type has no stages.
  if (lastCleared == 0) return stagesOf(type).empty() ? otherwise : stagesOf(type).front()->entry;
  // After the final stage nextLevel is the stage itself, so the result is a stage that is already
  // cleared.
  if (Stage* last = getLevelByID(lastCleared)) return last->nextLevel->entry;
  trace("the last stage cleared isn't in the tables: %d", lastCleared);
  return otherwise;
}

// --- stages

Stage* LevelManager::getLevelByID(int entry) {
  auto at = levelTable.find(entry);
  return at == levelTable.end() ? nullptr : &at->second;
}

int LevelManager::getLevelMode(int entry) {
  Stage* stage = getLevelByID(entry);
  return stage && stage->chapter ? stage->chapter->type : 0;
}

const std::vector<Stage*>& LevelManager::stagesOf(int type) const {
  // A shared empty list lets the function return a reference even for an unknown type.
  static const std::vector<Stage*> none;
  auto at = levelListByChapterType.find(type);
  return at == levelListByChapterType.end() ? none : at->second;
}

LevelManager::Neighbours LevelManager::getLevelData(int entry, int type) {
  // A positive entry decides the type by itself and the argument is ignored; otherwise the
  // argument counts.
  auto& order = stagesOf(entry > 0 ? getLevelMode(entry) : type);
  if (order.empty()) return {};
  auto at = std::find_if(order.begin(), order.end(), [&](Stage* stage) { return stage->entry == entry; });
  // Entry 0, or one that isn't in this list, falls back to the first stage.
  if (at == order.end()) at = order.begin();
  return {*at, at == order.begin() ? nullptr : at[-1], at + 1 == order.end() ? nullptr : at[1]};
}

bool LevelManager::levelPlayed(int entry) {
  Stage* stage = getLevelByID(entry);
  return stage && stage->star > 0;
}

LevelStatus LevelManager::getLevelStatus(int entry) {
  Stage* stage = getLevelByID(entry);
  if (!stage) return LevelStatus::Missing;
  // Stars are checked before the position, because at the end of the campaign getMaxLevel still
  // names the cleared last stage, which must not show as Next.
  if (stage->star > 0) return LevelStatus::Cleared;
  int type = getLevelMode(entry);
  if (entry != getMaxLevel(type)) return LevelStatus::Ahead;
  // An elite stage also needs the stage in its relation_level to have stars.
  bool waits = type == Mode_Elite && !levelPlayed(int(stage->info.integer("relation_level")));
  return waits ? LevelStatus::WaitsForCommon : LevelStatus::Next;
}

bool LevelManager::levelLocked(const Stage& stage) {
  return getLevelStatus(stage.entry) == LevelStatus::Next &&
         g_roleData->player.level < stage.info.integer("unlock_level");
}

int LevelManager::getLeftTimes(int entry) {
  Stage* stage = getLevelByID(entry);
  // Stages that aren't elite give 0 here, which doesn't mean that they can't be played.
  return stage && getLevelMode(entry) == Mode_Elite ? std::max(0, stage->maxcount - stage->count) : 0;
}

void LevelManager::onFightEnd(const FightEnd& end) {
  if (!end.fight || end.fight->fightType != FightType::MAIN_LINE_COPY) return;
  // A record that came meanwhile may count this fight already, and one that was given up may have been won all the
  // same.
  if (toldInFight_ || end.isCancel) qx_eventManager->queueEvent(RECORD_IN_DOUBT);
  Stage* stage = getLevelByID(end.fight->levelEntry);
  if (!end.win || !stage || !stage->chapter) return;
  // A worse replay doesn't lower the stars: 3 stay 3 after a win with 1.
  stage->star = std::max(stage->star, end.star);
  int type = stage->chapter->type;
  if (type == Mode_Elite) ++stage->count;
  // Only a win at the furthest stage moves the player on; replays stop here and leave the mode as
  // it was.
  if (stage->entry != getMaxLevel(type)) return;
  mode = type;
  (type == Mode_Common ? maxComLevel : maxEleLevel) = stage->nextLevel->entry;
}

// --- chapters and their star boxes

const std::vector<Chapter*>& LevelManager::chaptersOf(int type) const {
  static const std::vector<Chapter*> none;
  auto at = chapterGroupTable.find(type);
  return at == chapterGroupTable.end() ? none : at->second;
}

Chapter* LevelManager::getChapterInfo(int type, int idx) {
  auto& chapters = chaptersOf(type);
  // idx is used as a place in the sorted list, counted from 1. It matches Chapter::idx only as
  // long as those run from 1 without gaps.
  return idx >= 1 && idx <= int(chapters.size()) ? chapters[size_t(idx - 1)] : nullptr;
}

Chapter* LevelManager::getChapterByEntry(int entry) {
  auto at = chapterEntryTable.find(entry);
  return at == chapterEntryTable.end() ? nullptr : &at->second;
}

int LevelManager::getAllGotStar(const Chapter& chapter) {
  // Stages marked `once` add nothing towards the star box.
  int stars = 0;
  for (Stage* stage : chapter.stages)
    if (stage->info.integer("once") == 0) stars += stage->star;
  return stars;
}

BoxStatus LevelManager::boxStatus(const Chapter& chapter) const {
  // The claim is checked first, since the stars still suffice after the box was opened.
  if (chapter.server_award) return BoxStatus::Claimed;
  return getAllGotStar(chapter) >= chapter.info.integer("star_req0") ? BoxStatus::Ready : BoxStatus::NotYet;
}

void LevelManager::gotBoxPrize(int chapterEntry) {
  if (Chapter* chapter = getChapterByEntry(chapterEntry)) chapter->server_award = true;
}

int LevelManager::nextChapterIdx(int type) {
  Stage* next = getLevelByID(getMaxLevel(type));
  // Without a known next stage the first chapter is assumed.
  return next && next->chapter ? next->chapter->idx : 1;
}

int LevelManager::getLastBoxChapterIdx() {
  // Searches back from the furthest chapter reached to the nearest with a box to claim. If none is
  // ready, the furthest one is the answer.
  int last = nextChapterIdx(mode);
  for (int idx = last; idx >= 1; --idx)
    if (Chapter* chapter = getChapterInfo(mode, idx); chapter && boxStatus(*chapter) == BoxStatus::Ready) return idx;
  return last;
}

bool LevelManager::showRedDot(int type) {
  if (type != Mode_Common && type != Mode_Elite) return false;
  auto& chapters = chaptersOf(type);
  // The limit keeps the end of the range inside the list: with no chapters at all, nextChapterIdx
  // gives 1 but nothing is searched.
  int reached = std::min(nextChapterIdx(type), int(chapters.size()));
  return std::any_of(chapters.begin(), chapters.begin() + reached,
                     [&](Chapter* chapter) { return boxStatus(*chapter) == BoxStatus::Ready; });
}

void LevelManager::refreshLevelRedDot() { qx_eventManager->dispatchEvent(LEVEL_REFESH_RED_DOT, showBoxRedDot()); }

void LevelManager::tell() {
  // Listeners read the new states first, and the red dot follows.
  qx_eventManager->dispatchEvent(STAGES_TOLD);
  refreshLevelRedDot();
}

// --- sweeping

int LevelManager::getSweepUnlockLevel() {
  Row row = g_dataManager->getRow("functions", int(FunctionIds::LEVEL_SWEEP), "entry");
  // Level 11 applies if the functions table has no row for sweeping.
  return row ? int(row.integer("unlock_level")) : 11;
}
int LevelManager::getSweepUnlockVip() { return g_dataManager->getVipUnlock(VipRow::Sweeps, 0, 1); }
int LevelManager::getSweep_1_Level() {
  int64_t level = g_dataManager->getVariableInt("LEVEL_SWEEP_MINLEVEL");
  // A variable that is zero or negative counts as unset, and 10 is used.
  return level > 0 ? int(level) : 10;
}
int LevelManager::getSweep_10_Vip() { return g_dataManager->getVipUnlock(VipRow::ManySweeps, 1, 4); }

}  // namespace zaro
