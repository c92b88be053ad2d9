// Puts a frame's triangles into few draw calls. What is drawn later joins an earlier batch of its page unless something
// between them lies under it: so pictures and letters that take turns make two batches. Neighbours that cover little
// then share a call.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/geometry.h"

namespace zaro {

class GlTexture;

class Batches {
 public:
  static constexpr size_t kMostPages = 4;  // in one call; every device with OpenGL ES 2 can bind eight

  struct Batch {
    GlTexture* page = nullptr;
    bool grey = false;              // drawn without colour
    float share = 0;                // of the screen; what lies upon itself counts twice
    std::vector<uint16_t> indices;  // three for each triangle
    std::vector<Rect> areas;        // where something lies
    std::array<uint64_t, 36> grid;  // the same, roughly
  };
  struct Call {
    std::vector<GlTexture*> pages;
    std::span<const Batch> batches;
    float share = 0;
    bool grey = false;
    size_t pageOf(const Batch& batch) const;
    float reads() const;  // of pictures, in whole screens
  };

  // The batch for something in this area, given in shares of the screen. Without a page: of any that has white in it,
  // or else of `white`.
  Batch& at(const Rect& area, bool grey, GlTexture* page, GlTexture* white = nullptr);
  std::vector<Call> calls(bool sharing) const;
  void clear() { used_ = 0; }

 private:
  std::vector<Batch> batches_;  // kept from frame to frame, with their memory
  size_t used_ = 0;
};

}  // namespace zaro
