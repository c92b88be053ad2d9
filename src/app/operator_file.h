// Texts that the operator lays on the patch server for the packages of one store: notices, lists, today's festival.
#pragma once
#include <functional>
#include <string>

#include "engine/node.h"

namespace zaro {

// "$" in the path stands for the operator's number, as in "notice/$.txt"; `usual` is taken by stores that know none.
// The text is "" when there is no such file. Nobody is told when the asker has gone meanwhile.
void readOperatorFile(const std::string& path, const std::string& usual, Node* asker,
                      std::function<void(const std::string& text)> done);

}  // namespace zaro
