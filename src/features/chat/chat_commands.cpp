/*
 * Runs developer commands typed as chat text. runChatCommand splits the text at spaces, looks the
 * first word up in a table and hands the whole list to the function found, so arguments start at
 * index 1. testFight, chatter and logFights do work of their own; the other commands flip global
 * switches or open a screen.
 */
#include "features/chat/chat_commands.h"

#include <map>

#include "base/text.h"
#include "battle/hud/battle_ui.h"
#include "battle/scene/developer_switches.h"
#include "battle/view/battle_role.h"
#include "engine/action.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "services/config.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "shell/base_ui.h"
#include "shell/function_type.h"
#include "shell/guide/story_manager.h"
#include "shell/open/battle_test_open.h"
#include "shell/open/trial_open.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"

namespace zaro {
namespace {

using Words = std::vector<std::string>;

// A fight that the server never hears of: stage, "hero,place;hero,place", angel.
void testFight(const Words& words) {
  // Missing words count as empty, so each argument may be left out.
  auto word = [&](size_t i) { return i < words.size() ? words[i] : std::string(); };
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::FIGHT_TYPE_TEST;
  fight->run = FightData::Run::Unheard;
  fight->levelEntry = int(toInt(word(1).empty() ? "22050" : word(1)));
  if (!g_dataManager->getRow("stage_info", fight->levelEntry, "entry"))  // no world has all stages
    fight->levelEntry = int(g_roleData->player.last_level);
  for (auto& entry : split(word(2), ";")) {
    auto parts = split(entry, ",");
    // Gives an entry without a comma an empty place instead of a read past the end.
    parts.resize(2);
    ClientHero* hero = g_roleData->getHeroByName(parts[0]);
    int place = int(std::lround(toNumber(parts[1])));
    // Unknown heroes and places outside 1 to 6 are left out silently: in "a,2;b,9" only a can
    // join.
    if (hero && place >= 1 && place <= 6) fight->attacker.push_back({.info = Ref<ClientHero>(hero), .pos = place});
  }
  if (ClientAngel* angel = g_roleData->getAngelByEntry(int(toInt(word(3)))))
    fight->attacker.push_back({.info = OwnAngel{angel->angel_entry}, .pos = kAngelSlot});
  g_functionType->openFight(fight);
}

// For ten seconds dialogues break each other off.
void chatter(const Words&) {
  auto talk = [] {
    std::vector<TalkRow> rows(size_t(randomBetween(1, 4)));
    std::string words;
    for (size_t i = 0; i < rows.size(); ++i) {
      // The text grows row by row and starts afresh at the middle: four rows hold 1, 1, 2 and 3
      // phrases.
      if (i == (rows.size() - 1) / 2) words.clear();
      words += getTxt("c00034");
      rows[i] = {.url = randomBetween(0, 1) ? "10014" : "10015",
                 .name = getTxt("c00035"),
                 .talk = words,
                 .bg = randomBetween(1, 4),
                 .right = randomBetween(0, 1) == 1,
                 .time = 1.f,
                 .last = 1};
    }
    g_storyManager->show(std::move(rows));
  };
  for (int second = 0; second < 10; ++second) {
    // Ten timers, at 0 to 9 seconds, each starting one to three dialogues at once; talk is copied,
    // since they fire after chatter has returned.
    g_systemEventManager->getFirstUI()->performWithDelay(
        [talk] {
          for (int count = randomBetween(1, 3); count > 0; --count) talk();
        },
        float(second));
  }
}

// "1" switches on, an empty word leaves it as it is, anything else (also none) switches off.
void logFights(const Words& words) {
  bool* switches[] = {&battleLogFile, &battleLogShow};
  for (size_t i = 0; i < 2; ++i) {
    // The first argument sets battleLogFile, the second battleLogShow; a lone 1 thus turns the
    // first on and the second off.
    std::string word = i + 1 < words.size() ? words[i + 1] : "0";
    if (!word.empty()) *switches[i] = std::lround(toNumber(word)) == 1;
  }
}

// Bars over all fighters, and taps on the battle's coin and box that make the own side strong.
void cheat(const Words&) { ENERGY_SHOW = HP_SHOW = BATTLE_CHEAT = !BATTLE_CHEAT; }

}  // namespace

// False means that nothing ran: either CONFIG_DEVELOP is off or the first word is no command.
bool runChatCommand(const std::string& words) {
  // The signs ^ and * belong to the words and must be typed; find compares whole words and knows
  // no patterns.
  static const std::map<std::string, void (*)(const Words&)> commands = {
      {"^mudbrawls*", testFight},
      {"^vinoPak*", [](const Words&) { g_systemEventManager->openUI(UI_HERO_TRAIN); }},
      {"^wompLurch*", [](const Words&) { g_systemEventManager->openUI(BATTLE_TEST_UI); }},
      {"^quibNaff*", [](const Words&) { g_systemEventManager->openScene(SCENE_TEST); }},
      {"^mossy_dews*", logFights},
      {"^lumaPorkish*", [](const Words&) { SIDE_REVERSE = !SIDE_REVERSE; }},
      {"^pinkgrumbleox*", cheat},
      {"^plumbo*", [](const Words&) { ENERGY_SHOW = !ENERGY_SHOW; }},
      {"^blimp*", chatter},
      {"^zq*", [](const Words&) { HP_SHOW = !HP_SHOW; }},
  };
  if (!g_config.CONFIG_DEVELOP) return false;
  Words list = split(words, " ");
  auto command = commands.find(list[0]);
  if (command == commands.end()) return false;
  command->second(list);
  return true;
}

}  // namespace zaro
