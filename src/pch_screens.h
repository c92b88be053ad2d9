// Precompiled for the rooms above widgets: pch_messages.h and the headers that nearly every screen includes, which
// takes a third or more off the time of each file. A change to one of them compiles all these rooms again: what is
// changed often doesn't belong here.
#pragma once
#include "model/role_data.h"
#include "net/net_manager.h"
#include "pch_messages.h"
#include "shell/base_ui.h"
#include "widgets/gui_creator.h"
