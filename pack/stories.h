// Reads what people say in the game from a file written like a play; data/world/stories.txt tells how.
#pragma once
#include <map>
#include <string>

namespace zaro::pack {

struct World;

// The stories by their ids, each as the JSON that the game reads: {"talks": [...]} for the guide, or for battles lists
// of steps by "fight_<wave>_s", "fight_<wave>_e" and "fight_<wave>_e_lose". Throws with the line of what is wrong.
std::map<std::string, std::string> readStories(const std::string& file, const World& world);

}  // namespace zaro::pack
