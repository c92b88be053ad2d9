/*
 * Builds screens that offer a trial in up to four grades, and one that lays out the rewards of a
 * week. The two screens with grades differ only in what they prepare: a list of grades, each with
 * its own action, and a function that tells the tries. build() turns these into buttons through
 * addGrade(), and one shared line of tries decides at the tap whether a grade's action runs. The
 * week's screen stands apart and reads a single drop group for all seven days.
 */
#include "features/trials/trial_grades.h"

#include <algorithm>

#include "features/trials/gold_try.h"
#include "features/trials/hero_try.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/merchants.h"
#include "shell/open/level_open.h"
#include "shell/open/trial_open.h"
#include "shell/system_event_manager.h"
#include "widgets/drop.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

void TrialGradesUI::build(const OpenArgs& data, const std::string& title, const std::vector<Grade>& grades,
                          const TriesTexts& texts, std::function<Tries()> tries) {
  uiLayerBg = "cointrain_back";
  BaseUI::ctor(data, {.backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .resources = {false, false, false, true, false}});
  auto label = add_img(g_load_ui + "train_type_select_titleBg.png", "", width() / 2, height() - 118, this);
  label->addChild(createMMLabel(title, 30, {label->width() / 2, label->height() / 2}, {.color = C3_GOLD}));
  // The callback is left empty because no button here follows the tries; each asks tries_ when it
  // is tapped.
  tries_ = make<TriesLine>(texts, std::move(tries), std::function<void(bool)>(), WaitPlace::Before);
  tries_->setPosition(width() / 2, 60);
  addChild(tries_);
  // Four is the limit of the numerals in addGrade(). The row is centred: four grades stand at
  // -420, -140, 140 and 420 from the middle, three at -280, 0 and 280.
  for (size_t i = 0; i < grades.size() && i < 4; ++i)
    addGrade(grades[i], int(i) + 1, width() / 2 + 280 * (float(i) - float(grades.size() - 1) / 2));
  dispatchEvent(MYSTERY_IS_COME_EVENT);
}

// number runs from 1 to 4 and picks both picture and numeral. Whether the grade is open is settled
// once, by the player's level when the screen is built.
void TrialGradesUI::addGrade(const Grade& grade, int number, float x) {
  constexpr const char* numerals[] = {"I", "II", "III", "IV"};
  bool open = g_roleData->player.level >= grade.level;
  std::string from = toText(grade.level) + getTxt("c00093"), title = grade.title;
  // A grade without a title gets a numeral while it is open and its level while it is closed. One
  // with a title keeps it, and the level has to go on the plate below instead.
  if (title.empty()) title = open ? getTxt("c00094") + numerals[number - 1] : from;
  auto button = add_btn(g_load_ui + "cointrain_un" + toText(number) + ".png", "btn_grade_" + toText(number), x, 360,
                        this, title, 24);
  button->title().setPosition(button->width() / 2, 70);
  button->setEnabled(open);
  // The action is copied into the handler, because grade belongs to a list that is gone once the
  // screen is built.
  button->setOnClickHandlerWithSound([this, enter = grade.enter] {
    if (tries_->mayTry()) enter();
  });
  auto cost = add_img(g_load_ui + "cointrain_breadbk.png", "", x, 150, this);
  // Only a titled grade that is closed ends here, with the level in place of the cost. A closed
  // one without a title already has the level on its button, so its plate still shows the energy.
  if (!open && !grade.title.empty()) {
    cost->addChild(createMMLabel(from, 22, {cost->width() / 2, cost->height() / 2}));
    return;
  }
  add_img(g_load_ui + "cointrain_bread.png", "", 26, cost->height() / 2, cost.get());
  cost->addChild(createMMLabel(toText(grade.energy), 24, {cost->width() / 2 + 10, cost->height() / 2}));
}

void CoinTryUI::ctor(const OpenArgs& data) {
  constexpr size_t kShown = 4;
  std::vector<Grade> grades;
  // The chapter is found by its displayed name, the same text that serves as the title. Text and
  // table must therefore agree, or no stages are found.
  Row chapter = g_dataManager->getRow("chapter_info", getTxt("d00216"), "name");
  for (auto& stage : g_dataManager->getTableData("stage_info", chapter.text("entry"), "chapter")) {
    auto open = [entry = int(stage.integer("entry"))] {
      g_systemEventManager->openUI(UI_LEVEL_DES, LevelDesOpen{.dstLevel = entry, .desType = DesType::GOLD_TRY});
    };
    // The first four stages count, in the order of the table. The empty title makes addGrade()
    // choose between numeral and level.
    if (grades.size() < kShown) grades.push_back({stage.integer("unlock_level"), stage.integer("energy"), "", open});
  }
  build(data, getTxt("d00216"), grades, kGoldTriesTexts, goldTries);
}

void HeroTryUI::ctor(const OpenArgs& data) {
  std::vector<Grade> grades;
  for (auto& grade : g_dataManager->getWholeTable("herotrials_grade_info")) {
    // The hardest of today's stages that the grade allows.
    int trial = 0;
    // With stages of levels 20, 30 and 40, a grade of level 35 takes the one of 30. The comparison
    // is strict, so the first of equals stays, whatever its vocation; if none fits, trial remains
    // 0.
    int64_t hardest = 0;
    for (auto& stage : g_dataManager->getTableData("herotrials_stage_info", trialDay(), "weekday")) {
      if (int64_t level = stage.integer("level"); level <= grade.integer("level") && level > hardest) {
        hardest = level;
        trial = int(stage.integer("entry"));
      }
    }
    // The size before the push gives the number, so titles count from 1. The trial is fixed here,
    // when the screen is built; the detail window compares the day again for itself.
    grades.push_back({grade.integer("level"), grade.integer("energy"), getTxt("c00094") + toText(grades.size() + 1),
                      [trial] { g_systemEventManager->openUI(UI_HERO_TRAIN_DETAIL, HeroTryOpen{.trial = trial}); }});
  }
  // This trial shares the gold trial's tries, and waits for whichever vocation fought last.
  auto tries = [] {
    Tries shared = goldTries();
    // If the three vocations are ready at 100, 250 and 0, the line waits until 250. The other
    // values stay those of the gold trial.
    shared.readyAt = std::max({heroTries(1).readyAt, heroTries(2).readyAt, heroTries(3).readyAt});
    return shared;
  };
  build(data, getTxt("x03001"), grades, {"d00103", "x03002", "c00226", "x03002", "x03003"}, tries);
}

// --- what the days of the week bring

void HeroTryAwardUI::ctor(const OpenArgs& data) {
  constexpr Size card{190, 300};
  constexpr int drops = 1000;  // their drop group
  uiLayerBg = "arena_mainBigBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true, .alwaysOpen = true});
  showMask(true);
  auto title = add_img(g_load_ui + "train_type_select_titleBg.png", "", width() / 2, height() - 118, this);
  title->addChild(createMMLabel(getTxt("x03020"), 30, {title->width() / 2, title->height() / 2}));
  auto rewards = g_dataManager->getTableData("drop_base", drops, "drop_group_id");
  // Day 3 stands in the middle, days 0 and 6 are 498 to either side.
  for (int day = 0; day < 7; ++day) {
    bool today = day == trialDay();
    auto place = make<Node>();
    place->setPosition(width() / 2 + 166 * (float(day) - 3), height() / 2 - 30);
    place->setScale(today ? 1 : 0.86f);
    if (!today) place->setColor({128, 128, 128});
    // today serves as the drawing order, 1 against 0. At full size the card of 190 is wider than
    // the step of 166 and would otherwise be partly covered by the next day; the others fit at
    // 0.86, about 163.
    addChild(place, today);
    add_img(g_load_ui + "hero_try_award_bg.png", "", 0, 0, place.get());
    // The names of the days are the keys x03010 to x03016.
    place->addChild(createMMLabel(getTxt("x0301" + toText(day)), 26, {0, card.height / 2 - 30}));
    if (today) place->addChild(createMMLabel(getTxt("x03009"), 24, {0, card.height / 2 + 18}, {.color = C3_RED}));
    for (int stars = 3; stars >= 1; --stars) {
      // The rows for three, two and one star lie at 50, -30 and -110.
      float y = -110 + 80 * float(stars - 1);
      if (today) {
        add_img(g_load_ui + "hero_try_award_star_" + toText(stars) + ".png", "", 0, y + 40, place.get())
            ->setScale(0.4f);
      }
      // A row shows as many of the group's first drops as it has stars, or fewer if the group is
      // shorter. Three icons start at -84 and go on in steps of 56; a single one sits at -28.
      for (int i = 0; i < stars && size_t(i) < rewards.size(); ++i) {
        const Row& drop = rewards[size_t(i)];
        auto icon = make<MMDropItem>(
            DropRecord{int(drop.integer("drop_type")), int(drop.integer("item_id")), drop.integer("amount")});
        icon->setScale(0.5f);
        icon->setPosition(56 * (float(i) - float(stars) / 2), y - 27);
        place->addChild(icon);
      }
    }
  }
}

}  // namespace zaro
