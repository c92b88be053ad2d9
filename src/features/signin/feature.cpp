#include "features/signin/seven_ui.h"
#include "features/signin/sign_ui.h"
#include "proto/signin.pb.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"

namespace zaro {

void registerSignin(FeatureRegistry& it) {
  it.screen<SignUI2>(UI_SIGN_2);
  it.screen<SevenUI>(UI_Seven);
  it.route<proto::SignInfoReq, proto::SignInfoRes>(FunctionType::SIGN_TYPE, UI_SIGN_2);
  it.route(FunctionType::SEVEN_LOGIN_TYPE, UI_Seven);
}

}  // namespace zaro
