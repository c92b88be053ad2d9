// Writes down what sounds, as docs/playing-by-script.md tells.
#pragma once
#include <string>

#include "engine/engine.h"

namespace zaro {

// From now on; the file begins anew.
void logSounds(Engine& engine, const std::string& file);

}  // namespace zaro
