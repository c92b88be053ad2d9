// The configuration tables of the game. A table exists for the game exactly when its name stands here.
#pragma once

namespace zaro {

// A compile-time list of bare table names, with no code of its own. By the contract of
// SqlManager::openDB each name also stands for a file, so "mall" means mall.db in the chosen
// folder, and a name added here without its file makes opening fail. The names are kept in
// alphabetical order, with the underscore sorting before letters, so "check_award" comes before
// "checkin". The array takes its length from the list, so a new entry needs no count changed, but
// it does need its comma: two neighbouring literals without one would silently join into a single
// name that matches no table.
inline constexpr const char* kTableNames[] = {
    "angel_info", "angeltrials_buff_info", "angeltrials_level_info", "angeltrials_rank_award_info",
    "angeltrials_treasure_cost", "angeltrials_treasure_drop", "arena_daily_rank_prize_info", "artifact_info",
    "artifact_level_info", "artifact_set", "battlefield_grade_ability_info", "battlefield_grade_level_info",
    "battlefield_hp_energy_init_info", "battlefield_medal_prize_info", "battlefield_star_for_level_info",
    "boss_coming_info", "boss_coming_prize_info", "buff_info", "buy_gold_cost", "chapter_info", "check_award",
    "checkin", "drop_base", "drop_group", "event_info", "fight_effect_zoom", "functions", "gacha_day_soul",
    "gacha_info", "gacha_soul_drop", "gacha_week_soul", "gold_trails_exchange_info", "gold_trails_gold_limit",
    "gold_trails_prize_info", "gold_trails_recommend_info", "guild_active_reward_info", "guild_building_effect_info",
    "guild_building_info", "guild_level_info", "guild_picnic_info", "guild_technology_info", "guild_war_rank",
    "guildwar_buff_info", "guildwar_island_efficiency", "guildwar_island_efficiency_fix", "guildwar_island_info",
    "guildwar_island_room", "guildwar_random_event_info", "guildwar_random_event_npc", "guildwar_schedule",
    "head_half_relation", "hero_growth", "hero_info", "hero_quality", "hero_rune_info", "herotrials_grade_info",
    "herotrials_stage_info", "item_composite", "item_diamond_info", "item_info", "language", "level_drop_group",
    "mail_info", "mall", "mall_rate", "mercenarise_info", "merchandise_info", "new_player_guide_info",
    "nobility_level_info", "npc_group_info", "npc_info", "rune_info", "rune_level_up",
    "sparda_boss_coming_battle_prize_info", "sparda_boss_coming_info", "sparda_boss_coming_prize_info",
    "sparda_efficiency", "sparda_efficiency_fix", "sparda_island_info", "sparda_random_event_info", "sparda_rank",
    "sparda_schedule", "spell_info", "spell_initiative_effect", "spell_level_up", "spell_passive_effect",
    "stage_info", "stage_star_prize", "store_info", "toparena_rank_prize_info", "train_info", "train_level_xp",
    "train_quality", "variables", "vip_info", "xp_for_level",
};

}  // namespace zaro
