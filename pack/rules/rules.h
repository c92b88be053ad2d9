// The rules that make long tables from the master list. Each fills the tables that it names.
#pragma once
#include "pack/table_rows.h"
#include "pack/world.h"

namespace zaro::pack {

void makeTables(const World& world, TableRows& tables);  // all of the following

void makeLevels(const World& world, TableRows& tables);  // xp_for_level, spell_level_up
void makeSpells(const World& world, TableRows& tables);  // spell_info, spell_initiative_effect, buff_info
void checkCalls(TableRows& tables);                      // throws when somebody who is called couldn't cast his skills
void makeHeroes(const World& world, TableRows& tables);  // hero_*, npc_info of heroes, their portraits
void makeAngels(const World& world, TableRows& tables);  // angel_info
void makeItems(const World& world, TableRows& tables);   // item_info, item_composite
void makeCampaign(const World& world, TableRows& tables);   // chapter_info, stage_info, monsters and their groups
void makeTrials(const World& world, TableRows& tables);     // stages, groups and prizes of all other fights
void makeArtifacts(const World& world, TableRows& tables);  // artifact_*
void makeRunes(const World& world, TableRows& tables);      // rune_*, hero_rune_info
void makeShops(const World& world, TableRows& tables);      // merchandise_info

// Ids that follow from the master list.
int64_t spellEntry(int64_t owner, int slot, int level = 1);
int64_t strikeEntry(const World& world, const Row& unit, int vocation);  // of a hero or monster
int64_t monsterSpell(const World& world, const Row& monster, int slot);  // 0: it has none
std::string monsterTurns(const World& world, const Row& monster);  // its skills one after the other; "": by rounds
int64_t monsterSkillIcon(const World& world, const Row& skill);    // of a row of monster_skills.csv
int equipmentEntry(int kind, int quality);
int patternEntry(int kind, int quality);  // of equipment that must be made
int artifactEntry(const Row& set, const Row& place);
int pieceEntry(const Row& set, const Row& place);  // of which an artifact is made

// Gives a monster a row in npc_info. Its attack alone may have a factor of its own. monsterAt makes it when first asked
// for and returns its entry.
void addMonster(const World& world, TableRows& tables, int64_t entry, const Row& monster, int level, double strength,
                double attack = 1);
int64_t monsterAt(const World& world, TableRows& tables, const std::string& monster, int level, double strength = 1,
                  double attack = 1);

}  // namespace zaro::pack
