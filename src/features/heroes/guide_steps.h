// Steps of the guide (data/tables/new_player_guide_info.csv) that point at something on the heroes' screens.
#pragma once

namespace zaro {

namespace HeroStep {
// A weapon is put on: whose, on which place, by which button, and back to the city.
inline constexpr int WeaponHero = 10190, WeaponPlace = 10200, PutOn = 10210, LeaveHero = 10220, LeaveList = 10230;
// All pieces at once.
inline constexpr int DressHero = 10311, DressAll = 10312;
// A hero is summoned.
inline constexpr int Summon = 10440, LeaveSummoned = 10450;
// A skill rises.
inline constexpr int SkillHero = 11400, SkillTab = 11410, SkillUp = 11411;
}  // namespace HeroStep

}  // namespace zaro
