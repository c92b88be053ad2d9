// The long-lived services of the client, by the names that every room uses. One owner in app/ makes and destroys them
// in their fixed order; tests make the ones they need with ServicesFixture (tests/support).
#pragma once

namespace zaro {

class SqlManager;
class DataManager;
class LanguageManager;
class ServerTimeManager;
class MediaPlayer;
class GameManager;

extern SqlManager* g_SqlManager;
extern DataManager* g_dataManager;
extern LanguageManager* g_lan;
extern ServerTimeManager* g_timeManager;
extern MediaPlayer* g_mediaManager;
extern GameManager* g_gameManager;

}  // namespace zaro
