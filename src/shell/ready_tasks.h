// Finished tasks whose rewards wait: for those who send the player there.
#pragma once
#include "model/records.h"

namespace zaro {

enum class TaskTab { None, Daily, Achievements };  // as the task screen counts its tabs

TaskTab readyTaskTab();                               // where most of use is to be had: experience first
int readyTasksWithExperience();                       // how many tasks bring experience
bool leadsToExperience(const ClientEvent& firstRow);  // whether a ready task in the same row brings some

}  // namespace zaro
