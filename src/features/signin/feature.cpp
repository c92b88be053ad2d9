/*
 * Registers what the sign-in feature owns: the month's record for the session, two screens and two
 * routes. The sign-in route asks for the month first and opens its screen from the callback.
 */
#include "features/signin/seven_ui.h"
#include "features/signin/sign_ui.h"
#include "proto/signin.pb.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/signin_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

SignMonth* g_signMonth = nullptr;

void registerSignin(FeatureRegistry& it) {
  it.session(g_signMonth);
  it.screen<SignUI2>(UI_SIGN_2);
  it.screen<SevenUI>(UI_Seven);
  it.route(FunctionType::SIGN_TYPE,
           [](const OpenArgs&) { g_signMonth->ask([] { g_systemEventManager->openUI(UI_SIGN_2); }); });
  it.route(FunctionType::SEVEN_LOGIN_TYPE, UI_Seven);
}

}  // namespace zaro
