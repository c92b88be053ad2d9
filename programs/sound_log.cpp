/*
 * Hangs a callback on the engine's audio that writes a line with the time of day for each sound.
 */
#include "programs/sound_log.h"

#include <cmath>
#include <fstream>
#include <memory>
#include <stdexcept>

#include "base/text.h"
#include "engine/audio.h"
#include "engine/clock.h"
#include "server/game_server.h"

namespace zaro {

void logSounds(Engine& engine, const std::string& file) {
  // Shared, because the callback outlives this function and keeps the file open.
  auto log = std::make_shared<std::ofstream>(file);
  if (!*log) throw std::runtime_error("can't write " + file);
  engine.audio().onSound = [&engine, log](const std::string& what) {
    int64_t millis = std::llround((engine.clock().now() + server::kTimeZone) * 1000);
    // 3723004 milliseconds give 1, 2, 3 and 4, so 01:02:03.004.
    auto part = [&](int64_t unit, int64_t count) { return int(millis / unit % count); };
    *log << format("%02d:%02d:%02d.%03d ", part(3600'000, 24), part(60'000, 60), part(1000, 60), part(1, 1000)) << what
         << std::endl;
  };
}

}  // namespace zaro
