#include "shell/guide/guide.h"

#include <nlohmann/json.hpp>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/shell.pb.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "shell/function_type.h"
#include "shell/guide/guide_overlay.h"
#include "shell/guide/start_movie.h"
#include "shell/guide/story_manager.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"

namespace zaro {

Guide* g_guide = nullptr;

constexpr int kFirstStep = 10010, kMostWaits = 10;
enum PlayType { Movie = 1, Fight = 2, InTheCity = 100 };

static Row stepRow(int step) { return step > 0 ? g_dataManager->getRow("new_player_guide_info", step) : Row(); }

static Vec2 pairOf(const std::string& text) {
  auto parts = split(text, "|");
  return {float(toNumber(parts[0])), parts.size() > 1 ? float(toNumber(parts[1])) : 0};
}

Guide::Guide() {
  qx_eventManager->addEventListener<NoData>(Alert_Box_Show, this, [this](const NoData&) { onBox(1); });
  qx_eventManager->addEventListener<NoData>(Alert_Box_Close, this, [this](const NoData&) { onBox(-1); });
}

void Guide::onBox(int more) {
  boxes_ = std::max(0, boxes_ + more);
  if (overlay_) overlay_->setVisible(boxes_ == 0);
}

bool Guide::opensGame() const {
  return g_config.SHOW_NEW_GUIDE && g_roleData->player.guide_id == 0 && stepRow(kFirstStep);
}

void Guide::check(int step, int next, bool save) {
  if (!g_config.SHOW_NEW_GUIDE) return;
  if (step == 0) {
    int saved = int(g_roleData->player.guide_id);
    Row row = stepRow(saved);
    if (row && row.integer("jump_id") > 0) saved = int(row.integer("jump_id"));
    done_ = saved;
  } else if (!newFunGuides_.empty() && newFunGuides_.front() == step) {
    newFunGuides_.pop_front();
    current_ = Step{0, step};
  }
  if (next) current_ = Step{0, next};
  if (!done_ || (current_ && current_->id == step && step != 0)) return;
  int wanted = kFirstStep;
  if (current_) {
    if (current_->next != step) return;  // another way than the player is on
    wanted = step;
  } else if (*done_) {
    Row row = stepRow(*done_);
    if (!row) return clear();
    wanted = int(row.integer("nextid"));
  }
  Row row = stepRow(wanted);
  if (!row) return clear();
  if (save) this->save(step);
  if (row.integer("play_type") != InTheCity) return playGuide(row);
  g_systemEventManager->closeAllUI();
  g_systemEventManager->openScene(SCENE_MAIN);
  engine().scheduler().later(0.5f, [row] {
    if (g_guide) g_guide->playGuide(row);
  });
}

void Guide::playGuide(const Row& row) {
  Step step{int(row.integer("id")), int(row.integer("nextid"))};
  switch (row.integer("play_type")) {
    case Movie: current_ = step; return playStartMovie(row);
    case Fight:
      current_ = step;
      clear();
      return playFight();
  }
  if (row.integer("story") > 0) {
    current_ = step;
    return playStory(row);
  }
  Node* target = this->target(step.id);
  if (!target) {  // goes on as soon as a screen has registered it
    current_.reset();
    return clear();
  }
  if (!target->parent()) return;
  current_ = step;
  pointAt(row);
}

void Guide::playStartMovie(const Row& row) {
  auto movie = make<StartMoviePanel>([this, row] { complete(row, false); });
  movie_ = movie.get();
  g_LayerManager->msgLayer->addChild(movie, 100);
}

void Guide::playStory(const Row& row) {
  clear();
  std::string name = "assets/story/Story_" + row.text("story") + ".json";
  std::vector<TalkRow> talks;
  try {
    auto story = nlohmann::json::parse(engine().files().read(name).value_or(""));
    for (auto& talk : story["talks"])
      talks.push_back({.url = talk.value("url", "not_known"),
                       .name = talk.value("name", ""),
                       .talk = talk.value("talk", ""),
                       .bg = talk.value("bg", 1),
                       .right = talk.value("side", 1) == 2,
                       .time = talk.value("time", 1.f),
                       .last = talk.value("last", 2.f)});
  } catch (const std::exception& error) {
    logError("%s can't be read: %s", name.c_str(), error.what());
  }
  g_storyManager->show(std::move(talks), [this, row] {
    if (current_) complete(row, false);
  });
}

void Guide::pointAt(const Row& row) {
  Node* node = target(current_->id);
  Vec2 offset = pairOf(row.text("hand_off_set"));
  Vec2 size = pairOf(row.text("size"));
  if (size.x <= 0 || size.y <= 0) {
    logError("step %s of the guide has no size", row.text("id").c_str());
    return clear();
  }
  // A target that nobody can tap would lock the game. It may be sliding in just now.
  if (!Rect{0, 0, g_gameManager->sceneWidth, g_gameManager->sceneHeight}.contains(
          GuideOverlay::placeOf(*node, offset))) {
    clear();
    if (waits_++ < kMostWaits)
      again_ = engine().scheduler().after(0.2f, [this, row] {
        if (isAt(int(row.integer("id")))) playGuide(row);
      });
    else waits_ = 0;
    return;
  }
  waits_ = 0;
  if (!overlay_) {
    auto overlay = make<GuideOverlay>();
    g_LayerManager->msgLayer->addChild(overlay);
    overlay_ = overlay;
    onBox(0);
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

void Guide::complete(const Row& row, bool tapped) {
  int step = int(row.integer("id"));
  done_ = step;
  if (row.integer("is_save") == 1) save(step);
  if (row.integer("is_over") == 1) {
    clear();
    return tell(step);
  }
  if (tapped) tell(step);
  if (current_ && current_->id == step) check(int(row.integer("nextid")));
}

void Guide::playFight() {
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::GUIDE;
  fight->levelEntry = 1000;
  fight->played = fight->test = true;
  int place = 0;
  for (int entry : {1991001, 1991002, 1991003, 1991005, 1991004})
    fight->attacker.push_back({.info = NpcHero{g_dataManager->getRow("npc_info", entry, "entry")}, .pos = ++place});
  fight->attacker.push_back(
      {.info = NpcAngel{g_dataManager->getRow("angel_info", 5000000, "entry")}, .pos = kAngelSlot});
  g_functionType->openFight(fight);
}

void Guide::save(int step) const {
  proto::GuideProgressReq request;
  request.set_guide_id(step);
  g_socketManager->sendMsg(request, {.noWait = true});
}

void Guide::setNewFunGuideId(int step) {
  if (step <= 0) return;
  newFunGuides_.push_back(step);
  save(step);
}

void Guide::checkNewFunGuide() {
  if (!newFunGuides_.empty()) check(newFunGuides_.front());
}

void Guide::reset() {
  current_.reset();
  done_.reset();
  newFunGuides_.clear();
  boxes_ = 0;
  if (movie_) movie_->removeFromParent();
  clear();
}

void Guide::clear() {
  if (overlay_) overlay_->leave();
  overlay_ = {};
}

}  // namespace zaro
