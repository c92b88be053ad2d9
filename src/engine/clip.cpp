/*
 * Limits drawing to a rectangle or a shape, and draws a node into a texture. Both clip nodes push
 * their limit to the renderer, draw their children through Node::visit() and take the limit off
 * again, so pushes and pops must pair up. RenderTexture::capture() renders through a temporary
 * frame buffer of its own.
 */
#include "engine/clip.h"

#include <GLES2/gl2.h>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/preparing.h"
#include "engine/renderer.h"

namespace zaro {

void ClipRect::ctor(const Rect& area) { area_ = area; }

void ClipRect::visit(Renderer& renderer, const DrawState& parent) {
  if (!isVisible()) return;
  DrawState own = stateIn(parent);
  if (inverted_) {
    // The node's own fading must not count in the mask, only the area.
    own.alpha = 1;
    renderer.pushMask([&] { renderer.fill(area_, own); }, 0, true);
  } else {
    renderer.pushClip(area_, own);
  }
  Node::visit(renderer, parent);
  // Reads inverted_ again to choose the matching pop, so it must not change while the children are
  // drawn.
  if (inverted_) renderer.popMask();
  else renderer.popClip();
}

void ClipMask::ctor(const Ref<Node>& shape, float threshold) {
  shape_ = shape;
  threshold_ = threshold;
}

void ClipMask::visit(Renderer& renderer, const DrawState& parent) {
  // Without a shape nothing is drawn, the children included.
  if (!isVisible() || !shape_) return;
  DrawState own = stateIn(parent);
  own.alpha = 1;
  renderer.pushMask([&] { shape_->visit(renderer, own); }, threshold_, inverted_);
  Node::visit(renderer, parent);
  renderer.popMask();
}

Ref<Texture> RenderTexture::capture(Node& node, Size size) {
  Image empty{int(size.width), int(size.height), {}};
  empty.pixels.resize(size_t(empty.width) * size_t(empty.height) * 4);
  Ref<Texture> texture = engine().textures().create(empty, true);
  // Without video the blank texture is the result, as it is when the frame buffer turns out
  // incomplete.
  if (!texture || !engine().hasVideo()) return texture;
  Preparing::get().finish();
  unsigned buffer = 0, stencil = 0;  // masks need the second
  int before = 0;
  // The frame buffer in use isn't number 0 on every platform, so it is asked for here and bound
  // again at the end.
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
  glGenFramebuffers(1, &buffer);
  glBindFramebuffer(GL_FRAMEBUFFER, buffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture->page()->id, 0);
  glGenRenderbuffers(1, &stencil);
  glBindRenderbuffer(GL_RENDERBUFFER, stencil);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, empty.width, empty.height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) {
    Renderer& renderer = engine().renderer();
    renderer.begin(size, {0, 0, size.width, size.height}, buffer);
    DrawState state;
    // The inverse cancels the node's own place, scale and turn. The flip then maps y to height -
    // y: in a picture 100 high, 0 becomes 100 and 100 becomes 0.
    state.world = node.localTransform().inverse();  // at its own origin, whatever its place
    // Pictures have their first row on top, frame buffers at the bottom.
    state.world = Affine{1, 0, 0, -1, 0, size.height} * state.world;
    node.visit(renderer, state);
    renderer.end();
  } else {
    logError("no picture of a node: the frame buffer isn't complete");
  }
  glBindFramebuffer(GL_FRAMEBUFFER, unsigned(before));
  // The texture outlives the frame buffer it was attached to.
  glDeleteFramebuffers(1, &buffer);
  glDeleteRenderbuffers(1, &stencil);
  return texture;
}

}  // namespace zaro
