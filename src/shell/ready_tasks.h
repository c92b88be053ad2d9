// Finished tasks whose rewards wait: for those who send the player there.
#pragma once
#include "model/records.h"

namespace zaro {

enum class TaskTab { None, Daily, Achievements };  // as the task screen counts its tabs

TaskTab readyTaskTab();                               // where most of use is to be had: experience first
int readyTasksWithExperience();                       // so many
bool leadsToExperience(const ClientEvent& firstRow);  // whether such a one is there, or behind it in the same row

}  // namespace zaro
