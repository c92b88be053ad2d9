// What the display needs is made ready by other threads: they decode pictures and draw letters while the game goes on,
// and a frame waits a moment for them before it is drawn.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace zaro {

class Texture;
struct Image;

class Preparing {
 public:
  Preparing();
  ~Preparing();
  static Preparing& get();  // lives as long as the engine

  // Runs `work` on another thread, then `done` on the game thread, where it may use GL. Frames wait for what is wanted
  // soon; the rest is worked on when nothing of that is left.
  void add(std::function<void()> work, std::function<void()> done, bool soon = true);
  // Takes in what is ready, and waits for all that is wanted soon, but not longer than this.
  void finish(double seconds = 10);
  // Called first by `finish`, for whoever collects small orders into larger ones.
  std::function<void()> collect;
  std::function<void()> removeLetters;  // those that no label holds
  // The driver has forgotten all textures: they are filled anew, and whoever shows them needn't know.
  std::function<void()> restorePictures, restoreLetters;
  std::function<void(Texture& texture, const Image& image)> refill;

 private:
  void run();

  std::mutex mutex_;
  std::condition_variable wake_, ready_;
  std::deque<std::function<void()>> soon_, later_;
  std::vector<std::function<void()>> done_;
  int open_ = 0;  // of those that are wanted soon
  bool ending_ = false;
  std::vector<std::thread> threads_;
};

// Lets go what nothing shows any more: figures, letters, pictures and sounds. Not while a scene is being taken down.
void removeUnused();
size_t textureBytes();  // of all textures that the driver holds

}  // namespace zaro
