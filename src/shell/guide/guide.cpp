#include "shell/guide/guide.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "base/log.h"
#include "base/text.h"
#include "engine/button.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/key_value_store.h"
#include "engine/touch.h"
#include "model/fight_data.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/shell.pb.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "services/services.h"
#include "shell/function_type.h"
#include "shell/guide/guide_overlay.h"
#include "shell/guide/start_movie.h"
#include "shell/guide/story_manager.h"
#include "shell/main_screen_events.h"
#include "shell/ready_tasks.h"
#include "shell/system_event_manager.h"
#include "tables/sql_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

Guide* g_guide = nullptr;

constexpr int kFirstStep = 10010;
constexpr float kLook = 0.25f;     // seconds between two looks at what can be seen
constexpr float kPatience = 1.5f;  // until a step that doesn't come is thought lost
constexpr int kMostShows = 4;      // of one step, before the player is left in peace
enum PlayType { Target = 0, Movie = 1, Fight = 2, InTheCity = 100 };

static int idOf(const Row& row) { return int(row.integer("id")); }

static Vec2 pairOf(const std::string& text) {
  auto parts = split(text, "|");
  return {float(toNumber(parts[0])), parts.size() > 1 ? float(toNumber(parts[1])) : 0};
}

static int64_t countOf(const std::string& kind) {
  if (kind == "heroes") return g_roleData->getHeroNum();
  if (kind == "angels") return g_roleData->angelManager.getCalledAngelNum();
  if (kind == "tasks") return readyTaskTab() != TaskTab::None;
  if (kind == "experience") return readyTasksWithExperience();
  auto& stages = g_levelManager->stagesOf(LevelManager::Mode_Common);
  if (kind == "stars") {
    return std::ranges::count_if(stages,
                                 [](auto* stage) { return stage->star == 3 && !g_levelManager->isThumb(*stage); });
  }
  if (kind == "locked")
    return std::ranges::any_of(stages, [](auto* stage) { return g_levelManager->levelLocked(*stage); });
  if (kind == "dress") return std::ranges::count_if(g_roleData->heroes, [](auto& hero) { return hero->canDress(); });
  int64_t worn = 0, level = 0;
  for (auto& hero : g_roleData->heroes) {
    worn += std::ranges::count_if(hero->items, [](int item) { return item > 0; });
    level = std::max<int64_t>(level, hero->level);
  }
  if (kind == "gear") return worn;
  if (kind == "hero") return level;
  logError("the guide knows no %s", kind.c_str());
  return 0;
}

// "heroes|3": whether the player's record shows what a step asks for. Several stand apart by blanks.
static bool isReached(const std::string& goals) {
  return std::ranges::all_of(split(goals, " "), [](const std::string& goal) {
    bool turned = goal.starts_with('!');
    auto parts = split(goal.substr(turned), "|");
    if (parts.size() < 2) return goal.empty();
    int wanted = int(toInt(parts[1]));
    return turned != (parts[0] == "stage" ? g_levelManager->levelPlayed(wanted) : countOf(parts[0]) >= wanted);
  });
}

Guide::Guide() {
  qx_eventManager->addEventListener(Alert_Box_Show, this, &Guide::onBox);
  qx_eventManager->addEventListener(Alert_Box_Close, this, &Guide::onBox);
  qx_eventManager->addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &Guide::onRecord);
}

void Guide::onBox() {
  bool isNext = OpenBox::count() == 0;
  if (overlay_) overlay_->setVisible(isNext);
  if (isNext) soon_ = engine().scheduler().after(0, [this] { look(); });
}

// The record also comes after a lost link, over which the last step saved may not have arrived.
void Guide::onRecord() {
  shows_.clear();
  if (saved_ && g_roleData->player.guide_id != saved_) save(saved_);
}

// Boxes that are shown before the login register their buttons while no tables are open.
bool Guide::hasStep(int step) { return !g_SqlManager->isOpen() || stepRow(step); }

bool Guide::opensGame() { return g_config.SHOW_NEW_GUIDE && g_roleData->player.guide_id == 0 && stepRow(kFirstStep); }

void Guide::resume() {
  reset();
  if (!g_config.SHOW_NEW_GUIDE) return;
  main_ = Way{.first = kFirstStep, .kept = int(g_roleData->player.guide_id)};
  main_->due = takeUp(*main_);
  readLessons();
  clock_ = engine().scheduler().every(kLook, [this] { look(); });
  setNewFunGuideId(g_config.TEST_FUN_GUIDE_ID);
}

void Guide::check(int step) {
  if (!way() || shown_ || g_LayerManager->isWaiting()) return;
  advance(*way());
  Row due = stepRow(way()->due);
  // A screen that shows the next step's target has had the server's answer to this one, before the record tells it.
  if (step > 0 && due && !due.text("goal").empty() && due.integer("nextid") == step) pass(*way(), due);
  if (step > 0 && way()->due == step) playGuide(stepRow(step));
}

void Guide::start(int step) {
  if (!main_ || !stepRow(step)) return;
  clear();
  if (movie_) movie_->removeFromParent();
  isInLesson_ = !leadsTo(kFirstStep, step);
  if (isInLesson_) {
    std::erase_if(lessons_, [&](auto& lesson) { return lesson.first == step; });
    lessons_.push_front({.first = step, .due = step});
    keepLessons();
  } else {
    main_->due = step;
  }
  look();
}

bool Guide::isDue(int step) {
  if (!way()) return false;
  return step == way()->due || (leadsTo(step, way()->due) && std::ranges::count(ahead(*way()), step, idOf));
}

// --- lessons

void Guide::setNewFunGuideId(int step) {
  if (step <= 0 || std::ranges::count(lessons_, step, &Way::first)) return;
  lessons_.push_back({.first = step, .due = step});
  keepLessons();
  isNews_ = true;
}

void Guide::onStageWon(int stage) {
  Stage* won = g_levelManager->getLevelByID(stage);
  if (!main_ || !won || !won->chapter || won->chapter->type != LevelManager::Mode_Common) return;
  std::string here = "stage|" + toText(stage), chapter = "chapter|" + toText(won->chapter->idx);
  for (auto& [step, row] : steps())
    if (row.text("after") == here || row.text("after") == chapter) setNewFunGuideId(step);
}

// A new lesson takes the player to the city at once, others wait until he is there.
void Guide::checkNewFunGuide() {
  if (isInLesson_ || (main_->due && !isTooMuch(main_->due))) return;
  if (!std::exchange(isNews_, false) && !isCityOpen()) return;
  auto next = std::ranges::find_if(lessons_, [this](auto& lesson) {
    return lesson.due != lesson.first || isReached(stepRow(lesson.first).text("needs"));
  });
  if (next == lessons_.end()) return;
  std::rotate(lessons_.begin(), next, next + 1);
  isInLesson_ = true;
}

void Guide::endLesson() {
  if (!std::exchange(isInLesson_, false)) return;
  lessons_.pop_front();
  keepLessons();
}

static std::string lessonsKey() {
  return "lessons" + toText(g_roleData->player.id) + "_" + toText(g_roleData->player.district);
}

void Guide::keepLessons() const {
  std::string text;
  for (auto& lesson : lessons_)
    if (lesson.due) text += format("%s%d|%d", text.empty() ? "" : " ", lesson.first, lesson.due);
  engine().store().setString(lessonsKey(), text);
  engine().store().flush();
}

void Guide::readLessons() {
  for (auto& lesson : split(engine().store().getString(lessonsKey()), " ")) {
    Vec2 steps = pairOf(lesson);
    int first = int(steps.x), due = int(steps.y);
    if (stepRow(first)) lessons_.push_back({.first = first, .due = leadsTo(first, due) ? due : first});
  }
}

// --- the way

const std::map<int, Row>& Guide::steps() {
  if (steps_.empty())
    for (auto& row : g_dataManager->getWholeTable("new_player_guide_info")) steps_[idOf(row)] = row;
  return steps_;
}
Row Guide::stepRow(int step) {
  auto found = steps().find(step);
  return found == steps_.end() ? Row() : found->second;
}
Row Guide::behind(const Row& row) { return stepRow(int(row.integer("nextid"))); }

bool Guide::leadsTo(int from, int step) {
  Row row = stepRow(from);
  while (row && idOf(row) != step) row = behind(row);
  return bool(row);
}

// The first step when the way is taken up, as after a login.
int Guide::takeUp(const Way& way) {
  if (!way.kept) return way.first;
  Row row = stepRow(way.kept);
  if (int jump = int(row.integer("jump_id")); jump > 0) row = stepRow(jump);
  return int(row.integer("nextid"));
}

// The steps up to the next one that is kept, from wherever the way can be taken up.
std::vector<Row> Guide::ahead(const Way& way) {
  std::vector<Row> steps;
  auto follow = [&](Row row) {
    for (; row; row = behind(row)) {
      steps.push_back(row);
      if (row.integer("is_save") == 1) break;
    }
  };
  follow(behind(stepRow(way.kept)));
  follow(stepRow(takeUp(way)));
  return steps;
}

// A step with a goal is done when the player's record shows it, whatever became of the answer. One that the server
// keeps may also lie further on, since the way can be taken up behind it.
void Guide::advance(Way& way) {
  for (auto& row : ahead(way)) {
    bool comes = way.due == idOf(row) || (row.integer("is_save") == 1 && leadsTo(way.due, idOf(row)));
    if (const std::string& goal = row.text("goal"); comes && !goal.empty() && isReached(goal)) pass(way, row);
  }
}

void Guide::pass(Way& way, const Row& row) {
  way.due = int(row.integer("nextid"));
  shows_.clear();
  if (&way != &*main_) keepLessons();
  if (row.integer("is_save") != 1) return;
  way.kept = idOf(row);
  if (&way == &*main_ || !main_->due) save(way.kept);  // a lesson doesn't overwrite the player's own way
}

void Guide::save(int step) {
  saved_ = step;
  proto::GuideProgressReq request;
  request.set_guide_id(step);
  g_socketManager->sendMsg(request, {.noWait = true});
}

// --- what can be seen

void Guide::look() {
  if (!main_ || !(main_->due || !lessons_.empty())) return;  // over
  if (!isFree()) {
    quiet_ = gone_ = 0;
    return;
  }
  if (shown_) {
    Node* node = target(shown_);
    bool away = overlay_ && (!node || !node->isShown() || !overlay_->pointsAt(*node));  // or made anew
    gone_ = away ? gone_ + kLook : 0;
    if (gone_ >= kPatience) clear();
    return;
  }
  if (isInLesson_ && isTooMuch(way()->due)) endLesson();
  checkNewFunGuide();
  advance(*way());
  Row due = stepRow(way()->due);
  if (!due) return endLesson();
  if (canPlay(due)) {
    quiet_ = 0;
    return playGuide(due);
  }
  quiet_ += kLook;
  if (quiet_ < kPatience) return;
  quiet_ = 0;
  Row back = wayBack(*way());
  if (!back) return;
  if (isTooMuch(idOf(back))) {  // it leads nowhere
    shows_[idOf(due)] = kMostShows;
    return;
  }
  if (Node* wanted = target(idOf(back)); wanted && !inView(back)) {
    // The player may have folded the city's buttons away, or reads something that covers them.
    if (!wanted->isShown()) qx_eventManager->dispatchEvent(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, true);
    return;
  }
  playGuide(back);
  if (!shown_ && isInLesson_) ++shows_[idOf(due)];  // a lesson that can't be reached ends after some tries
}

// What leads to the step that is due: the last one before it in view; else one further on, or in the city the first
// one, where the way is taken up as after a login.
Row Guide::wayBack(const Way& way) {
  Row before, behind;
  for (auto& row : ahead(way)) {
    if (row.integer("play_type") != Target || row.integer("story") > 0 || !inView(row)) continue;
    if (leadsTo(idOf(row), way.due)) before = row;
    else if (!behind) behind = row;
  }
  return before ? before : behind ? behind : isCityOpen() ? stepRow(takeUp(way)) : Row();
}

// Fights have lessons of their own; what lies before the guide is read first.
bool Guide::isFree() const {
  // Rewards lie on the drag layer, and the guide points at them, too.
  return !g_gameManager->isBattleScene && !g_LayerManager->isCovered(g_LayerManager->dragLayer, overlay_.get());
}

static bool isOnScreen(Vec2 place) {
  return Rect{0, 0, g_gameManager->sceneWidth, g_gameManager->sceneHeight}.contains(place);
}

static bool canBeTapped(const Node* node, Vec2 offset) {
  auto* button = dynamic_cast<const Button*>(node);
  return node && node->isShown() && (!button || button->isEnabled()) &&
         isOnScreen(GuideOverlay::placeOf(*node, offset));
}

bool Guide::inView(const Row& row) const {
  Node* node = target(idOf(row));
  Vec2 offset = pairOf(row.text("hand_off_set"));
  if (!canBeTapped(node, offset)) return false;
  Node* touched = engine().touches().nodeAt(GuideOverlay::placeOf(*node, offset));
  return !touched || isWithin(touched, node) || isWithin(node, touched);
}

bool Guide::isTooMuch(int step) const {
  auto shows = shows_.find(step);
  return shows != shows_.end() && shows->second >= kMostShows;
}

bool Guide::canPlay(const Row& row) const {
  if (isTooMuch(idOf(row))) return false;
  int64_t type = row.integer("play_type");
  return type == Movie || type == Fight || row.integer("story") > 0 || (type == InTheCity && !isCityOpen()) ||
         inView(row);
}

// --- a step

void Guide::playGuide(const Row& row) {
  switch (row.integer("play_type")) {
    case Movie: return playStartMovie(row);
    case Fight:
      pass(*way(), row);
      clear();
      return playFight();
    case InTheCity:
      if (isCityOpen()) break;
      clear();
      shown_ = idOf(row);
      g_systemEventManager->closeAllUI();
      g_systemEventManager->openScene(SCENE_MAIN);
      travel_ = engine().scheduler().after(0.5f, [this] {
        shown_ = 0;
        look();  // the player may have opened something meanwhile
      });
      return;
  }
  if (row.integer("story") > 0) playStory(row);
  else pointAt(row);
}

void Guide::playStartMovie(const Row& row) {
  shown_ = idOf(row);
  auto movie = make<StartMoviePanel>([this, row] {
    if (isAt(idOf(row))) complete(row, false);
  });
  movie_ = movie.get();
  g_LayerManager->msgLayer->addChild(movie, nullptr, LayerDepth::Panel);
}

void Guide::playStory(const Row& row) {
  clear();
  shown_ = idOf(row);
  std::string name = "assets/story/Story_" + row.text("story") + ".json";
  std::vector<TalkRow> talks;
  try {
    auto story = nlohmann::json::parse(engine().files().read(name).value_or(""));
    for (auto& talk : story["talks"]) {
      talks.push_back({.url = talk.value("url", "not_known"),
                       .name = talk.value("name", ""),
                       .talk = talk.value("talk", ""),
                       .bg = talk.value("bg", 1),
                       .right = talk.value("side", 1) == 2,
                       .time = talk.value("time", 1.f),
                       .last = talk.value("last", 2.f)});
    }
  } catch (const std::exception& error) {
    logError("%s can't be read: %s", name.c_str(), error.what());
  }
  g_storyManager->show(std::move(talks), [this, row] {
    if (isAt(idOf(row))) complete(row, false);
  });
}

void Guide::pointAt(const Row& row) {
  Node* node = target(idOf(row));
  Vec2 offset = pairOf(row.text("hand_off_set"));
  Vec2 size = pairOf(row.text("size"));
  if (size.x <= 0 || size.y <= 0) return logError("step %s of the guide has no size", row.text("id").c_str());
  // A target that nobody can tap would lock the game, and so would one that leads nowhere.
  if (!canBeTapped(node, offset) || isTooMuch(idOf(row))) return;
  shown_ = idOf(row);
  ++shows_[shown_];
  if (!overlay_) {
    auto overlay = make<GuideOverlay>();
    g_LayerManager->msgLayer->addChild(overlay, nullptr);
    overlay_ = overlay;
    overlay->setVisible(OpenBox::count() == 0);
  }
  if (row.integer("face_id") != 0) {
    std::string place = row.text("prince_set"), face = row.text("face_img");
    Vec2 position = place.empty() || place == "0" ? Vec2{400, 300} : g_gameManager->screenCenter() + pairOf(place);
    overlay_->say({.talk = row.text("talk"),
                   .name = row.text("name"),
                   .face = face == "0" ? "" : face,
                   .position = position,
                   .mirrored = row.integer("isoverturn") != 0},
                  GuideOverlay::placeOf(*node, offset));
  } else {
    overlay_->hush();
  }
  constexpr float angles[] = {0, 180, 0, 270, 90};
  int64_t direction = row.integer("dir");
  overlay_->pointAt(node, offset, {size.x, size.y}, direction >= 1 && direction <= 4 ? angles[direction] : 0,
                    [this, row] { complete(row, true); });
}

// A tap that asks the server has only begun the step: the record will show whether it is done.
void Guide::complete(const Row& row, bool tapped) {
  if (Node* node = target(idOf(row)); tapped && (!node || !node->isShown())) return clear();  // it has just gone
  bool asks = !row.text("goal").empty(), ends = row.integer("is_over") == 1;
  bool ledBack = !way() || (way()->due != idOf(row) && leadsTo(idOf(row), way()->due));
  shown_ = 0;
  if (ledBack) {
    clear();
    tap(idOf(row));
    return check(way() ? way()->due : 0);
  }
  if (!asks) pass(*way(), row);
  if (asks || ends) clear();
  if (tapped || ends) tap(idOf(row));
  if (asks || ends) return;
  check(int(row.integer("nextid")));
  if (!shown_) clear();
}

void Guide::playFight() {
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::GUIDE;
  fight->levelEntry = 1000;
  fight->played = true;
  fight->run = FightData::Run::Unheard;
  int place = 0;
  for (int entry : {1991001, 1991002, 1991003, 1991005, 1991004})
    fight->attacker.push_back({.info = NpcHero{g_dataManager->getRow("npc_info", entry, "entry")}, .pos = ++place});
  fight->attacker.push_back(
      {.info = NpcAngel{g_dataManager->getRow("angel_info", 5000000, "entry")}, .pos = kAngelSlot});
  g_functionType->openFight(fight);
}

void Guide::reset() {
  clock_.cancel();
  main_.reset();
  isInLesson_ = isNews_ = false;
  lessons_.clear();
  shows_.clear();
  steps_.clear();
  saved_ = 0;
  if (movie_) movie_->removeFromParent();
  clear();
}

void Guide::clear() {
  travel_.cancel();
  shown_ = 0;
  if (overlay_) overlay_->leave();
  overlay_ = {};
}

}  // namespace zaro
