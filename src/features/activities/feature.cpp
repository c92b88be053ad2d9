#include "features/activities/wonderful_activity_ui.h"
#include "proto/activities.pb.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/screen_names.h"

namespace zaro {

void registerActivities(FeatureRegistry& it) {
  it.screen<WonderfulActivityUI2>(UI_WONDER_ACT);
  it.route<proto::ActivitiesReq, proto::ActivitiesRes>(FunctionType::WONDERFUL_ACTIVITY, UI_WONDER_ACT);
}

}  // namespace zaro
