/*
 * Registers RuneUI as the screen UI_Rune and routes the RUNE function to it.
 */
#include "features/runes/rune_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/runes_open.h"

namespace zaro {

void registerRunes(FeatureRegistry& it) {
  it.screen<RuneUI>(UI_Rune);
  it.route(FunctionType::RUNE, UI_Rune);
}

}  // namespace zaro
