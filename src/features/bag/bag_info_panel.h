// Where an item comes from and what it is good for.
#pragma once
#include "model/records.h"

namespace zaro {

class Node;

void openItemInfo(const ClientStock& stock, Node& screen);

}  // namespace zaro
