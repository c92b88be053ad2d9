/*
 * Turns a list of JSON commands into scripts that run side by side on the battle stage.
 * StoryScript picks the section for its wave and moment and builds one queue for each command it
 * knows: first a delay, then the deed. The deeds are methods of one StoryStage, found by the
 * command's type and shared by all queues, which remembers the figures made for the story and the
 * commands that brought fighters. PASS_STORY cuts everything short, brings in the fighters still
 * to come and puts everybody in place. Both ways end in complete(), which removes the story's own
 * figures.
 */
#include "battle/scene/story_script.h"

#include <nlohmann/json.hpp>
#include <optional>
#include <set>

#include "base/log.h"
#include "base/text.h"
#include "battle/scene/battle_scene.h"
#include "battle/view/effect_nodes.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "fights/story_guests.h"
#include "services/lists.h"
#include "services/media_player.h"
#include "shell/guide/story_manager.h"

namespace zaro {

namespace {

using Json = nlohmann::json;

constexpr int kNoPlace = 7;  // of those who only play in the story

// One command: its fields by name, whether they were written as numbers or as text.
class Command {
 public:
  explicit Command(Json json, size_t index = 0) : index(index), json_(std::move(json)) {}

  // creatNpc tells by this number whether the command has already been carried out. Lines of a
  // dialogue are wrapped in a Command too and leave it at 0.
  const size_t index;  // in its story

  const Json& json() const { return json_; }
  bool has(const char* field) const { return json_.contains(field); }
  std::string text(const char* field, const std::string& otherwise = "") const {
    return textOf(json_, field, otherwise);
  }
  float number(const char* field, float otherwise = 0) const {
    // Goes through text, so 250 and "250" in the file give the same number.
    return has(field) ? float(toNumber(text(field))) : otherwise;
  }
  int integer(const char* field, int otherwise = 0) const { return int(number(field, float(otherwise))); }
  const Json& list(const char* field) const {
    // Static because a reference is returned: a local array would be gone by the time the caller
    // reads it.
    static const Json none = Json::array();
    auto at = json_.find(field);
    return at != json_.end() && at->is_array() ? *at : none;
  }

  static std::string textOf(const Json& json, const char* field, const std::string& otherwise = "") {
    auto at = json.find(field);
    if (at == json.end()) return otherwise;
    // dump() would keep the quotation marks of a string, so strings are taken out with get and
    // only other values are dumped.
    return at->is_string() ? at->get<std::string>() : at->dump();
  }

 private:
  Json json_;
};

// Waits; a dialogue that the player hurries on brings everything after it forward.
class DelayScript : public BaseScript, public EventTarget {
 public:
  explicit DelayScript(float seconds) : left_(seconds) {}

 protected:
  void exe() override {
    // Without time to wait it completes at once and never listens for a jump.
    if (left_ <= 0) return complete();
    qx_eventManager->addEventListener(talk_jump, this, &DelayScript::onJump);
    wait();
  }

 private:
  void wait() {
    // Start of the present stretch of waiting. onJump measures from here, and each new wait() sets
    // it again, so that time already taken off isn't taken off twice.
    since_ = engine().clock().millis();
    timer_ = engine().scheduler().after(left_, [this] { end(); });
  }
  void onJump(const float& seconds) {
    // Takes off the time that has passed and the seconds skipped. With 5 left, 2 passed and a jump
    // of 1.5, a new wait of 1.5 begins.
    left_ -= float(engine().clock().millis() - since_) / 1000 + seconds;
    if (left_ > 0) wait();
    else end();
  }
  void end() {
    // A jump can end the wait before the timer fires. Timer and listener both go before
    // complete(), so that neither can end this delay a second time.
    timer_.cancel();
    releaseListeners();
    complete();
  }

  Timer timer_;
  float left_;
  int64_t since_ = 0;
};

// What the commands of one story do on the stage.
class StoryStage : public RefCounted {
 public:
  // The scene is held by reference and has to outlive the stage, which the queued calls keep alive
  // through their Ref.
  explicit StoryStage(BattleScene& scene) : scene_(scene) {}

  using Play = void (StoryStage::*)(const Command&);
  static Play player(const std::string& type) {
    static const std::map<std::string, Play> players = {
        {"empty", &StoryStage::empty},
        {"showNpc", &StoryStage::showNpc},
        {"hideNpc", &StoryStage::hideNpc},
        {"defNpc", &StoryStage::defNpc},
        {"creatNpc", &StoryStage::creatNpc},
        {"deleteNpc", &StoryStage::deleteNpc},
        {"moveTo", &StoryStage::moveTo},
        {"faceside", &StoryStage::faceside},
        {"rotation", &StoryStage::rotation},
        {"action", &StoryStage::action},
        {"say", &StoryStage::say},
        {"addTalks", &StoryStage::addTalks},
        {"say3", &StoryStage::say3},
        {"camera", &StoryStage::camera},
        {"shake", &StoryStage::shake},
        {"effect", &StoryStage::effect},
        {"effect1", &StoryStage::effect},
        {"changeBGM", &StoryStage::changeBGM},
        {"playsound", &StoryStage::playsound},
        {"standBy", &StoryStage::standBy},
    };
    auto at = players.find(type);
    // Null for a type that isn't in the table. StoryScript::exe relies on it to skip such commands
    // and to handle say2 by itself.
    return at == players.end() ? nullptr : at->second;
  }

  std::vector<TalkRow> talksOf(const Command& command) const {
    std::vector<TalkRow> rows;
    for (auto& json : command.list("talks")) {
      Command line(json);
      TalkRow row{.talk = line.text("talk"), .last = line.number("last", 2)};
      if (line.has("time")) row.time = line.number("time");
      // The figure named by id supplies picture, name, background and side first; fields written
      // in the line replace them below. Without a figure the line's own fields and the defaults of
      // TalkRow are all there is.
      if (BattleRole* role = roleBy(line.text("id"))) {
        const BattleUnit& unit = *role->data();
        int kind = int(unit.getValue(UnitKey::roleType));
        row.url = toText(unit.getIntValue(UnitKey::head_icon_id));
        row.name = unit.name;
        row.bg = kind == ROLE_TYPE_ANGEL                               ? 3
                 : kind == ROLE_TYPE_HERO                              ? 2
                 : kind == ROLE_TYPE_MONSTOR || kind == ROLE_TYPE_BOSS ? 4
                                                                       : 1;
        row.right = unit.side() == SideDefender;
      }
      row.url = line.text("url", row.url);
      row.name = line.text("name", row.name);
      row.bg = line.integer("bg", row.bg);
      row.right = line.has("side") ? line.integer("side") == 2 : row.right;
      rows.push_back(std::move(row));
    }
    return rows;
  }

  void leave() {
    // The list is emptied before the figures are disposed of, so a second call finds nothing to
    // do. The references are weak because deleteNpc may have removed a figure earlier.
    for (auto& role : std::exchange(ownRoles_, {}))
      if (role) role->dispose();
  }

 private:
  void empty(const Command&) {}

  void showNpc(const Command& command) { fade(command, true); }
  void hideNpc(const Command& command) { fade(command, false); }
  void fade(const Command& command, bool show) {
    BattleRole* role = roleOf(command);
    if (!role) return;
    float seconds = command.number("fade");
    // A figure that fades out has to stay visible until the fade is over; the call at the end of
    // the sequence hides it.
    role->setVisible(show || seconds > 0);
    if (seconds > 0) {
      role->setOpacity(show ? 0.f : 255.f);
      auto end = act::call([role, show] {
        role->setVisible(show);
        // Full opacity comes back even after hiding. Otherwise a later showNpc without a fade
        // would show a figure that is still transparent.
        role->setOpacity(255);
      });
      role->runAction(act::sequence({act::fadeTo(seconds, show ? 255.f : 0.f), end}));
    }
    // A slot given by side and pos goes first, then x and y; a coordinate that is missing stays as
    // it is.
    role->setPosition(placeOf(command).value_or(pointOf(command, role->position())));
  }

  // Somebody who plays in this story only.
  void defNpc(const Command& command) {
    FightGuest guest = guestOf(command.json());
    guest.side = command.integer("side") == 2 ? SideAttacker : SideDefender;
    Ref<BattleUnit> unit = scene_.fight().makeGuest(guest);
    if (!unit) return;
    // This place marks the figure as one without a slot, so standBy and pass don't send it to one.
    unit->setValue(UnitKey::place, kNoPlace);
    BattleRole& role = scene_.initUnit(*unit);
    role.storyId = command.text("id");
    role.setPosition(pointOf(command, {0, 0}));
    if (command.has("face")) role.faceAt(command.number("face"));
    // Remembered so that leave() can take the figure away when the story ends.
    ownRoles_.push_back(&role);
  }

 public:
  // Somebody who joins the fight.
  void creatNpc(const Command& command) {
    // Each command brings its fighter once. If command 3 was played before the story is passed,
    // bringAll_ calls it again and the insert fails. canJoin is asked first, so a refused command
    // isn't marked as done.
    if (!canJoin(command.json()) || !joined_.insert(command.index).second) return;
    BattleRole* role = scene_.addUnit(guestOf(command.json()));
    if (!role) return;
    role->storyId = command.text("id");
    // Without x and y the figure stays where addUnit put it; if just one is given, the other
    // counts as 0.
    if (command.has("x") || command.has("y")) role->setPosition(pointOf(command, {0, 0}));
    if (command.has("direction")) role->faceAt(command.number("direction"));
    // Stays hidden until a showNpc command, or until pass shows all roles.
    role->setVisible(false);
  }

 private:
  void deleteNpc(const Command& command) {
    if (BattleRole* role = roleOf(command)) role->dispose();
  }

  void moveTo(const Command& command) {
    BattleRole* role = roleOf(command);
    if (!role) return;
    Vec2 offset{command.number("offx"), command.number("offy")};
    std::function<void(int)> arrived;
    // The facing is read now and copied, because the command may be gone when the figure arrives.
    if (command.has("endFace")) arrived = [role, face = command.integer("endFace")](int) { role->faceTo(face); };
    // The offset counts only for a coordinate that isn't written. From (100, 50), x 300 and offy
    // 20 lead to (300, 70); a slot overrides both.
    role->moveTo(placeOf(command).value_or(pointOf(command, role->position() + offset)),
                 {.speed = command.number("speed", 250), .arrived = arrived});
  }

  void faceside(const Command& command) { face(command, command.integer("side") == 1); }
  void rotation(const Command& command) { face(command, command.integer("face") == 1); }
  void face(const Command& command, bool right) {
    if (BattleRole* role = roleOf(command)) role->faceTo(right ? RIGHT : LEFT);
  }

  void action(const Command& command) {
    BattleRole* role = roleOf(command);
    if (!role) return;
    bool loop = command.integer("loop") == 1;
    // A loop gets no callback and goes on; an action played once returns the figure to its default
    // action.
    role->playAction(
        command.text("actionName"), loop, loop ? std::function<void()>() : [role] { role->playDefaultAction(); });
  }

  void say(const Command& command) { say(roleOf(command), command.text("talk"), command); }
  void addTalks(const Command& command) {
    auto &ids = command.list("id"), &talks = command.list("talk");
    // Names and lines are paired by position and the surplus of the longer list is ignored. Both
    // lists have to hold strings, since get throws on a number.
    for (size_t i = 0; i < std::min(ids.size(), talks.size()); ++i)
      say(roleBy(ids[i].get<std::string>()), talks[i].get<std::string>(), command);
  }
  void say3(const Command& command) {
    auto living = scene_.getSideAliveRoleList(command.integer("side"));
    // An empty side has to be ruled out first, since the draw would otherwise run from 0 to -1.
    if (!living.empty())
      say(living[size_t(randomBetween(0, int(living.size()) - 1))].get(), command.text("talk"), command);
  }
  static void say(BattleRole* role, const std::string& text, const Command& command) {
    if (role) role->talk(text, command.number("yoff"), command.number("time", 1), command.integer("frame", 2));
  }

  void camera(const Command& command) {
    Vec2 offset{command.number("offx"), command.number("offy")};
    scene_.focusAt(pointOf(command, scene_.focus() + offset), {}, command.number("speed", 1000));
  }
  void shake(const Command& command) {
    ShakeStyle style;
    style.seconds = command.number("period", 1);
    style.frequency = command.number("frequency", style.frequency);
    style.range = command.number("range", style.range);
    scene_.shake(style);
  }

  void effect(const Command& command) {
    auto effect = make<BattleResEffect2>();
    effect->show(scene_.effectContainer(), "assets/" + command.text("url"), {.loop = command.integer("loop") == 1});
    Vec2 offset{command.number("offx"), command.number("offy")};
    // Here the offset is added in any case, also to a slot or to a written x and y, unlike in
    // moveTo.
    effect->setPosition(placeOf(command).value_or(pointOf(command, {0, 0})) + offset);
    effect->setScale(command.number("scaleX", 1), command.number("scaleY", 1));
    effect->setRotation(command.number("rotation"));
    std::optional<Vec2> to = placeOf(command, "destSide", "destPos");
    if (to) to = *to + Vec2{command.number("destOffx"), command.number("destOffy")};
    // A written destx or desty replaces the slot and its offset; the coordinate that is missing
    // keeps the effect's present value.
    if (command.has("destx") || command.has("desty"))
      to = Vec2{command.number("destx", effect->x()), command.number("desty", effect->y())};
    // Time is distance over speed: 500 at the usual 1000 takes half a second. The lower bound of 1
    // keeps a speed of 0 from dividing by zero.
    if (to) effect->moveTo(0, *to, (*to - effect->position()).length() / std::max(1.f, command.number("speed", 1000)));
  }

  void changeBGM(const Command& command) { g_mediaManager->playBgMusic(command.text("BGMId")); }
  void playsound(const Command& command) { g_mediaManager->playEffect(command.text("url")); }

  // A whole side takes its places.
  void standBy(const Command& command) {
    int side = command.integer("side");
    for (auto& role : scene_.rolesOf(side)) {
      // Figures that only play in the story have no slot to go to.
      if (role->data()->place() == kNoPlace) continue;
      role->moveTo(scene_.placeOf(side, role->data()->place()),
                   {.speed = command.number("speed", 250),
                    .arrived = [role = role.get(), side](int) { role->faceTo(towardsEnemy(side)); }});
    }
  }

  BattleRole* roleBy(const std::string& id) const { return id.empty() ? nullptr : scene_.getRoleByStoryId(id); }
  BattleRole* roleOf(const Command& command) const { return roleBy(command.text("id")); }
  // A slot on the part of the stage that the camera shows.
  std::optional<Vec2> placeOf(const Command& command, const char* side = "side", const char* pos = "pos") const {
    // Both fields are needed for a slot. Callers fall back on coordinates when nothing comes back.
    if (!command.has(side) || !command.has(pos)) return {};
    return scene_.getStartPosition(command.integer(side), command.integer(pos));
  }
  static Vec2 pointOf(const Command& command, Vec2 otherwise) {
    return {command.number("x", otherwise.x), command.number("y", otherwise.y)};
  }

  BattleScene& scene_;
  std::vector<Weak<BattleRole>> ownRoles_;
  std::set<size_t> joined_;  // the commands that brought somebody
};

// A dialogue. What follows doesn't wait for ever for the player.
class CopyRoleAloneTalkScript : public BaseScript {
 public:
  CopyRoleAloneTalkScript(Ref<StoryStage> stage, Command command)
      : stage_(std::move(stage)), command_(std::move(command)) {}

 protected:
  void exe() override {
    std::vector<TalkRow> talks = stage_->talksOf(command_);
    float seconds = 3;
    // Three seconds to spare on top of the lines: one with time 1 and last 2 and one with last 2
    // alone make 3 + 3 + 2 = 8.
    for (auto& talk : talks) seconds += talk.time.value_or(0) + talk.last;
    timer_ = engine().scheduler().after(seconds, [this] { complete(); });
    // The dialogue may still be open when this script is gone, so its callback holds a weak
    // reference and then does nothing.
    g_storyManager->show(std::move(talks), [self = Weak<CopyRoleAloneTalkScript>(this)] {
      if (self) self->complete();
    });
  }

 private:
  Ref<StoryStage> stage_;
  Command command_;
  Timer timer_;
};

Json readSection(int story, const std::string& section) {
  std::string name = "assets/story/Story_" + toText(story) + ".json";
  // The last argument turns exceptions off: text that isn't JSON comes back as discarded, is
  // logged and counts as a story without commands. So does a section that doesn't exist, but
  // without a log entry.
  Json json = Json::parse(engine().files().read(name).value_or(""), nullptr, false);
  if (json.is_discarded()) logError("%s can't be read", name.c_str());
  return json.is_object() && json.contains(section) ? json[section] : Json::array();
}

}  // namespace

StoryScript::StoryScript(BattleScene& scene, int wave, Moment moment) : scene_(scene) {
  int story = int(scene.typeFactory().stageInfo.integer("story_id"));
  const char* ending = moment == BeforeWave ? "_s" : moment == AfterWin ? "_e" : "_e_lose";
  // Wave 2 reads fight_2_s before the wave, fight_2_e after a victory and fight_2_e_lose after a
  // defeat. A stage with story 0 opens no file.
  commands_ = std::make_shared<Json>(story ? readSection(story, "fight_" + toText(wave) + ending) : Json::array());
}

bool StoryScript::isEmpty() const { return commands_->empty(); }

void StoryScript::exe() {
  // Leaves before the battle display is touched, so a stage without a story shows no flicker.
  if (isEmpty()) return complete();
  if (scene_.battleUI()) scene_.battleUI()->showInScene(false, BattleHud::kSlideTime);

  Ref<StoryStage> stage = new StoryStage(scene_);
  float offset = 0;  // of all that follows
  for (size_t i = 0; i < commands_->size(); ++i) {
    Command command((*commands_)[i], i);
    std::string type = command.text("type");
    // Delays count from the start of the story, not from the command before. After an allDelay of
    // 2, a command with delay 0.5 is due at 2.5 seconds and one with delay 1 at 3.
    if (type == "allDelay") offset += command.number("delay");
    auto play = StoryStage::player(type);
    // say2 goes on without a method because it takes time: its script lasts until the dialogue
    // ends, while the others are plain calls.
    if (!play && type != "say2") continue;
    Ref<BaseQueueScript> queue = new BaseQueueScript();
    queue->addList(new DelayScript(command.number("delay") + offset));
    // Stage and command are captured by value, since the call happens long after this loop has
    // ended.
    if (play) queue->addCall([stage, play, command] { (stage.get()->*play)(command); });
    else queue->addList(new CopyRoleAloneTalkScript(stage, command));
    addList(queue);
  }
  clear_ = [stage] { stage->leave(); };
  // Shares the command list and the stage, so it can go through all creatNpc commands later; the
  // stage itself skips those already carried out.
  bringAll_ = [stage, commands = commands_] {
    for (size_t i = 0; i < commands->size(); ++i)
      if (Command command((*commands)[i], i); command.text("type") == "creatNpc") stage->creatNpc(command);
  };
  // Listener, clear_ and bringAll_ are set before the queues start, so they are there whenever
  // pass() or complete() runs.
  qx_eventManager->addEventListener(PASS_STORY, this, &StoryScript::pass);
  BaseParallelScript::exe();
}

void StoryScript::pass() {
  // The queues go first, so that no waiting command moves a figure after it has been put in place.
  // The missing fighters come next, because the steps below have to show and place them too.
  disposeAll();
  bringAll_();
  g_storyManager->storyPlayerOver();
  scene_.showAllRoles(true);
  for (auto& role : scene_.roleList()) {
    int side = role->data()->side();
    role->stopTalk();
    role->stopMove();
    // The story's own figures have no slot and stay where they are until complete() removes them.
    if (role->data()->place() != kNoPlace) role->setPosition(scene_.placeOf(side, role->data()->place()));
    role->faceTo(towardsEnemy(side));
  }
  complete();
}

void StoryScript::complete() {
  releaseListeners();
  // Taking clear_ out makes a second call harmless, and an empty story never sets it. The figures
  // leave before the base class reports the end, so what follows finds the stage without them.
  if (auto clear = std::exchange(clear_, nullptr)) clear();
  BaseParallelScript::complete();
}

}  // namespace zaro
