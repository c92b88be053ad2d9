// Draws quads and meshes, in few calls (engine/batches.h) between two changes of shader or clip.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/batches.h"
#include "engine/geometry.h"
#include "engine/node.h"
#include "engine/texture.h"

namespace zaro {

// A program of its own for special looks. Sources are GLSL ES 1.00 with the names of the built-in program:
// attributes a_position, a_uv, a_color, a_effect; uniform sampler2D u_texture and mat3 u_view.
class ShaderProgram : public RefCounted {
 public:
  // An empty source stands for the built-in one.
  void ctor(const std::string& vertexSource, const std::string& fragmentSource);
  bool isGood() const { return program_ != 0; }
  // Takes 1 to 4 numbers.
  void setUniform(const std::string& name, std::span<const float> values);
  void setUniform(const std::string& name, std::span<const int> values);

 private:
  friend class Renderer;
  ~ShaderProgram() override;
  unsigned program_ = 0;
  int view_ = -1;
};

struct MeshPoint {
  Vec2 position;  // in the node's coordinates
  Vec2 pixel;     // in the picture, from its top left
  float alpha = 1;
};

class Renderer {
 public:
  Renderer();
  ~Renderer();

  // A frame, in design units, on a part of the window (pixels from the lower left).
  void begin(Size view, Rect viewport, unsigned framebuffer = 0);
  // The rest of the frame, on another part of the window.
  void lookAt(Size view, Rect viewport);
  void end();

  // Draws a part of a picture into a rectangle of the node's coordinates.
  void image(const Texture& texture, const Rect& pixels, const Rect& target, const DrawState& state);
  void fill(const Rect& target, const DrawState& state);
  void mesh(const Texture* texture, std::span<const MeshPoint> points, std::span<const uint16_t> triangles,
            const DrawState& state);

  // Everything until pop is cut off outside. Clips nest.
  void pushClip(const Rect& area, const DrawState& state);
  void popClip();
  // The same by a drawn shape: only where `draw` paints more alpha than the threshold (or, inverted, where not).
  void pushMask(const std::function<void()>& draw, float threshold, bool inverted);
  void popMask();

  void setShader(ShaderProgram* program);  // null: the built-in one

  // Figures of the last whole frame.
  int drawCalls() const { return lastDrawCalls_; }
  int quads() const { return lastQuads_; }
  void finish();                                        // waits until all is drawn
  double submitSeconds() const { return lastSubmit_; }  // spent in the GL driver

 private:
  struct Vertex {
    float x, y, u, v;
    uint8_t color[4];
    uint8_t effect[4];  // grey, additive, which of the batch's pages
  };
  Vertex vertexOf(const DrawState& state) const;
  Rect seenOf(const Rect& area) const;  // what isn't cut off, in shares of the screen
  void flush();
  bool isCut(const Rect& area) const;                           // by a clip
  Rect shownOf(const Rect& target, const Affine& world) const;  // what a clip leaves of it, unless it stands askew
  void cutByDriver(const std::function<void()>& draw);          // what can't be cut at its corners, in calls of its own
  void applyStencil();
  Rect screenRect(const Rect& world) const;

  std::vector<Vertex> vertices_;
  std::vector<uint16_t> indices_;  // of one call after another
  Batches batches_;
  std::vector<Rect> clips_;  // world, already cut with the one below
  std::vector<bool> masks_;  // inverted?
  std::shared_ptr<GlTexture> white_;
  Ref<ShaderProgram> plain_, cutout_;
  std::vector<Ref<ShaderProgram>> mixed_;  // for calls of 1, 2, ... pages
  ShaderProgram* shader_ = nullptr;
  Size view_;
  Rect viewport_;
  Rect visible_;
  unsigned vertexBuffer_ = 0, indexBuffer_ = 0;
  int drawCalls_ = 0, lastDrawCalls_ = 0, quads_ = 0, lastQuads_ = 0;
  double submit_ = 0, lastSubmit_ = 0;
};

}  // namespace zaro
