// Pictures of all screens, so that one look shows what a change of common widgets did.
#include <algorithm>
#include <cstdio>
#include <set>

#include "programs/arguments.h"
#include "programs/local_game.h"
#include "programs/open_examples.h"
#include "programs/scratch_folder.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/mm_alert.h"

using namespace zaro;

namespace {

// Logs a player into a local game in a scratch folder and opens first the functions by their ids,
// then by name the screens that no function has led to. After each visit it closes what is open
// and goes back to the main scene, so that the next one starts from the same place. Pictures are
// taken only of what the words select, or of everything without words.
constexpr char kHelp[] = R"(show-screens [--player NAME] [--size WxH] [--now TIME] [WORD...]
Opens every screen whose name or function id holds a word and leaves their pictures in build/screens/.
)";
constexpr char kFolder[] = "build/screens/";

class Screens {
 public:
  Screens(LocalGame& game, std::vector<std::string> words) : game_(game), words_(std::move(words)) {}

  int showAll() {  // gives how many pictures it left
    if (isWanted(SCENE_MAIN)) shot(SCENE_MAIN);
    // Functions come first because their visits fill seen_, which spares the second loop the
    // screens already shown.
    for (int function : g_features->functions())
      visit(std::to_string(function), [=] { g_functionType->openUIByIdNotCheck(function); });
    for (auto& name : g_features->screenNames()) {
      if (seen_.contains(name)) continue;
      visit(name, [&] { g_systemEventManager->openUI(name, openExample(name)); });
    }
    return shots_;
  }

 private:
  bool isWanted(const std::string& name) const {
    return words_.empty() ||
           std::any_of(words_.begin(), words_.end(), [&](auto& word) { return name.find(word) != std::string::npos; });
  }
  void visit(std::string name, const std::function<void()>& open) {
    open();
    game_.driver->run(2);
    BaseUI* screen = g_RPGGame->popui() ? g_RPGGame->popui() : g_RPGGame->getFirstUI();
    // A function that is the first to show a screen gets both names: 101 opening RoleUI becomes
    // "101-RoleUI", and a later function opening it too keeps its bare number. Since the screen is
    // known only once it is open, unwanted ones are opened as well and the words are checked
    // afterwards.
    if (screen && seen_.insert(screen->modelName).second && name != screen->modelName) name += "-" + screen->modelName;
    if (isWanted(name)) shot(name);
    if (MMAlert* alert = MMAlert::current()) alert->clear();
    // The limit of 20 keeps a screen that won't close from holding up the run.
    for (int i = 0; i < 20 && (g_RPGGame->getFirstUI() || g_RPGGame->popui()); ++i) g_systemEventManager->closeUI();
    if (g_features->hasScene(SCENE_MAIN)) g_systemEventManager->openScene(SCENE_MAIN);
    game_.driver->run(1);
  }
  void shot(std::string name) {
    // A slash would make the picture's name point into another folder.
    std::replace(name.begin(), name.end(), '/', '.');
    std::string file = kFolder + name + ".png";
    // An empty answer means that the step succeeded; a failed picture is not counted.
    if (game_.driver->step("shot " + file).empty()) {
      std::puts(file.c_str());
      ++shots_;
    }
  }

  LocalGame& game_;
  std::vector<std::string> words_;
  std::set<std::string> seen_;
  int shots_ = 0;
};

}  // namespace

int main(int argc, char** argv) {
  std::string player = "max";
  EngineOptions options;
  options.sound = false;
  std::vector<std::string> words;
  // Nothing is advanced here: each round either takesCommon consumes an option or the argument is
  // taken as a word.
  for (Arguments arguments(argc, argv, kHelp); !arguments.isOver();)
    if (!takesCommon(arguments, player, options)) words.push_back(arguments.take());
  ScratchFolder home("screens");
  LocalGame game(home.path, options);
  if (!game.login(player)) return 1;
  game.driver->run(1);
  if (!Screens(game, words).showAll()) {
    std::fputs("nothing has such a name\n", stderr);
    return 1;
  }
}
