/*
 * Defines the shared service pointers, which stay null until they are assigned.
 */
#include "services/services.h"

namespace zaro {

SqlManager* g_SqlManager = nullptr;
DataManager* g_dataManager = nullptr;
LanguageManager* g_lan = nullptr;
ServerTimeManager* g_timeManager = nullptr;
MediaPlayer* g_mediaManager = nullptr;
GameManager* g_gameManager = nullptr;

}  // namespace zaro
