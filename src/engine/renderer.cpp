/*
 * Gathers images, rectangles and meshes as vertices in view coordinates and sends them to GL in as
 * few calls as the batches allow. Between `begin` and `end` drawing only adds to `vertices_` and
 * `batches_`; `flush` uploads and draws them. Whatever changes GL state that gathered things
 * depend on, such as view, shader, scissor or stencil, has to flush first. Clips are cut by
 * arithmetic where the thing is upright and by the scissor otherwise, masks by the stencil.
 */
#include "engine/renderer.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <utility>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"

namespace zaro {
namespace {

// Keeps every vertex number within the 16 bits of an index; `image` and `mesh` flush before they
// would pass it.
constexpr size_t kMostVertices = 32768;
// Page 3 becomes 192, the last step that fits into a byte.
constexpr uint8_t kPageStep = 64;  // from one page to the next in Vertex::effect

// Colours are premultiplied: an alpha of 0 with colour in it adds light.
constexpr char kVertexSource[] = R"(
attribute vec2 a_position; attribute vec2 a_uv; attribute vec4 a_color; attribute vec4 a_effect;
uniform mat3 u_view;
#ifdef GL_FRAGMENT_PRECISION_HIGH
varying highp vec2 v_uv;
#else
varying mediump vec2 v_uv;
#endif
varying lowp vec4 v_color; varying lowp vec4 v_effect;
void main() {
  gl_Position = vec4((u_view * vec3(a_position, 1.0)).xy, 0.0, 1.0);
  v_uv = a_uv; v_effect = a_effect;
  v_color = vec4(a_color.rgb, 1.0 - a_effect.y) * a_color.a;
})";

// Nearly every pixel of a frame is drawn by these lines.
constexpr char kFragmentSource[] = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
varying highp vec2 v_uv;
#else
varying mediump vec2 v_uv;
#endif
varying lowp vec4 v_color;
uniform sampler2D u_texture;
void main() { gl_FragColor = texture2D(u_texture, v_uv) * v_color; })";

// The same for things from some pages in one call, or drawn without colour. Simple GPUs read all pages for each pixel.
constexpr char kMixedSource[] = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
varying highp vec2 v_uv;
#else
varying mediump vec2 v_uv;
#endif
varying lowp vec4 v_color; varying lowp vec4 v_effect;
SAMPLERS
lowp vec4 texel() { READ }
void main() {
  lowp vec4 c = texel() * v_color;
  gl_FragColor = vec4(mix(c.rgb, vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), v_effect.x), c.a);
})";

// Builds the mixed shader for a fixed number of pages by writing its samplers and a chain of
// comparisons into the source.
Ref<ShaderProgram> mixedProgram(int pages) {
  std::string samplers, read;
  for (int i = 0; i < pages; ++i) {
    std::string page = "u_page" + toText(i);
    samplers += "uniform sampler2D " + page + ";";
    // Compares halfway between two steps, so rounding in the shader can't pick the wrong page:
    // page 0 is taken below 32 / 255, page 1 below 96 / 255. The last page needs no test.
    if (i < pages - 1) read += "if (v_effect.z < " + toText((float(i) + 0.5f) * float(kPageStep) / 255) + ") ";
    read += "return texture2D(" + page + ", v_uv);";
  }
  auto program = make<ShaderProgram>("", replaceAll(replaceAll(kMixedSource, "SAMPLERS", samplers), "READ", read));
  // Sampler i reads texture unit i, where `flush` binds page i. The program keeps this, so once is
  // enough.
  for (int i = 0; i < pages; ++i) program->setUniform("u_page" + toText(i), std::span<const int>(&i, 1));
  return program;
}

// Used to paint masks. A discarded pixel leaves the stencil as it was; the colour written for the
// others doesn't matter, as `pushMask` turns colour off.
constexpr char kCutoutSource[] = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
varying highp vec2 v_uv;
#else
varying mediump vec2 v_uv;
#endif
varying lowp vec4 v_color; varying lowp vec4 v_effect;
uniform sampler2D u_texture;
uniform lowp float u_threshold;
void main() {
  if (texture2D(u_texture, v_uv).a * v_color.a <= u_threshold) discard;
  gl_FragColor = vec4(1.0);
})";

// Gives 0 when the source doesn't compile, and the caller then makes no program.
unsigned compile(unsigned kind, const std::string& source) {
  unsigned shader = glCreateShader(kind);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  int good = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  char why[512] = "";
  glGetShaderInfoLog(shader, sizeof why, nullptr, why);
  logError("shader doesn't compile: %s", why);
  glDeleteShader(shader);
  return 0;
}

// Rounds to the nearest step: 0.5 becomes 128.
uint8_t byte(float part) { return uint8_t(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); }

// Rectangles that don't meet give a width or height of 0, never a negative one.
Rect cut(const Rect& a, const Rect& b) {
  float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
          std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

// Needs at least one point; `mesh` turns away empty lists before it asks.
Rect boundsOf(std::span<const MeshPoint> points) {
  Vec2 low = points[0].position, high = low;
  for (auto& [p, pixel, alpha] : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace

// Without video, or when compiling or linking fails, `program_` stays 0. `setUniform` then does
// nothing and `setShader` falls back on the plain shader.
void ShaderProgram::ctor(const std::string& vertexSource, const std::string& fragmentSource) {
  if (!engine().hasVideo()) return;
  unsigned vertex = compile(GL_VERTEX_SHADER, vertexSource.empty() ? kVertexSource : vertexSource);
  unsigned fragment = compile(GL_FRAGMENT_SHADER, fragmentSource.empty() ? kFragmentSource : fragmentSource);
  if (vertex && fragment) {
    program_ = glCreateProgram();
    glAttachShader(program_, vertex);
    glAttachShader(program_, fragment);
    const char* names[] = {"a_position", "a_uv", "a_color", "a_effect"};
    // Locations take effect at linking, so they are bound before it. With the same four numbers in
    // each program `flush` can set up the attributes once for all its calls.
    for (unsigned i = 0; i < 4; ++i) glBindAttribLocation(program_, i, names[i]);
    glLinkProgram(program_);
    int good = 0;
    glGetProgramiv(program_, GL_LINK_STATUS, &good);
    if (!good) {
      logError("shader program doesn't link");
      glDeleteProgram(program_);
      program_ = 0;
    }
    view_ = program_ ? glGetUniformLocation(program_, "u_view") : -1;
  }
  // The program keeps its attached shaders alive as long as it needs them, and GL ignores a 0
  // here.
  glDeleteShader(vertex);
  glDeleteShader(fragment);
}

ShaderProgram::~ShaderProgram() {
  if (program_ && Engine::exists()) glDeleteProgram(program_);
}

// Setting a uniform needs the program in use, and it stays in use; `flush` chooses its own again
// for each call. GL ignores a name that the program doesn't have.
void ShaderProgram::setUniform(const std::string& name, std::span<const float> v) {
  if (!program_) return;
  glUseProgram(program_);
  int at = glGetUniformLocation(program_, name.c_str());
  if (v.size() == 1) glUniform1f(at, v[0]);
  if (v.size() == 2) glUniform2f(at, v[0], v[1]);
  if (v.size() == 3) glUniform3f(at, v[0], v[1], v[2]);
  if (v.size() == 4) glUniform4f(at, v[0], v[1], v[2], v[3]);
}

void ShaderProgram::setUniform(const std::string& name, std::span<const int> v) {
  if (!program_) return;
  glUseProgram(program_);
  int at = glGetUniformLocation(program_, name.c_str());
  if (v.size() == 1) glUniform1i(at, v[0]);
  if (v.size() == 2) glUniform2i(at, v[0], v[1]);
  if (v.size() == 3) glUniform3i(at, v[0], v[1], v[2]);
  if (v.size() == 4) glUniform4i(at, v[0], v[1], v[2], v[3]);
}

// The window's own frame buffer: on iOS it isn't 0.
static int screen = 0;

Renderer::Renderer() {
  // Has to be read before anything binds another frame buffer.
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &screen);
  plain_ = make<ShaderProgram>("", "");
  // The program for n pages lies at n - 1, where `flush` looks for it.
  for (int pages = 1; pages <= int(Batches::kMostPages); ++pages) mixed_.push_back(mixedProgram(pages));
  cutout_ = make<ShaderProgram>("", kCutoutSource);
  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  vertices_.reserve(kMostVertices);
}

Renderer::~Renderer() {
  glDeleteBuffers(1, &vertexBuffer_);
  glDeleteBuffers(1, &indexBuffer_);
}

// Starts a frame, either on the window, with framebuffer 0, or on a frame buffer of the caller's.
// Clips, masks, shader and counters of the frame before are forgotten.
void Renderer::begin(Size view, Rect viewport, unsigned framebuffer) {
  shader_ = plain_.get();
  clips_.clear();
  masks_.clear();
  drawCalls_ = quads_ = 0;
  submit_ = 0;
  if (!white_) {
    std::vector<uint8_t> pixels(8 * 8 * 4, 255);
    // A small white page for plain colour when no other page can lend a white pixel. Its middle is
    // read, away from the edges.
    white_ = std::make_shared<GlTexture>(8, 8, pixels.data());
    white_->white = {0.5f, 0.5f};
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer ? framebuffer : unsigned(screen));
  // Scissor and colour mask also limit glClear, so both are reset before it.
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_STENCIL_TEST);
  glDisable(GL_DEPTH_TEST);
  glColorMask(1, 1, 1, 1);
  // The window starts in opaque black, any other frame buffer transparent, so that it can be laid
  // over something.
  glClearColor(0, 0, 0, framebuffer ? 0 : 1);
  glClear(GL_COLOR_BUFFER_BIT);
  lookAt(view, viewport);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

// What has been gathered belongs to the old view, so it is drawn before the view changes.
void Renderer::lookAt(Size view, Rect viewport) {
  flush();
  view_ = view;
  viewport_ = viewport;
  visible_ = {0, 0, view.width, view.height};
  glViewport(int(viewport.x), int(viewport.y), int(viewport.width), int(viewport.height));
}

// The counts of the finished frame are copied, since `begin` sets the running ones back to 0.
void Renderer::end() {
  flush();
  lastDrawCalls_ = drawCalls_;
  lastQuads_ = quads_;
  lastSubmit_ = submit_;
}

// The visible part of an area as shares of the view, so 0 to 1. It has no width or height when
// nothing can be seen.
Rect Renderer::seenOf(const Rect& area) const {
  Rect seen = cut(area, visible_);
  return {seen.x / view_.width, seen.y / view_.height, seen.width / view_.width, seen.height / view_.height};
}

// Only colour and effects are filled in; the callers set position and texture coordinates for each
// corner. An additive state puts 255 into effect[1], which makes the vertex shader write an alpha
// of 0.
Renderer::Vertex Renderer::vertexOf(const DrawState& state) const {
  bool additive = state.additive && shader_ != cutout_.get();  // a mask cuts by the alpha that its picture has
  return {0,
          0,
          0,
          0,
          {byte(state.red), byte(state.green), byte(state.blue), byte(state.alpha)},
          {uint8_t(state.grey ? 255 : 0), uint8_t(additive ? 255 : 0), 0, 0}};
}

// Adds one picture as four vertices. `pixels` is the part of the texture, `whole` the rectangle in
// the node that it fills. What is invisible or has no page yet is left out.
void Renderer::image(const Texture& texture, const Rect& pixels, const Rect& whole, const DrawState& state) {
  GlTexture* page = texture.page();
  Rect seen = seenOf(state.world.apply(whole));
  if (state.alpha <= 0 || !page || !page->id || seen.width <= 0 || seen.height <= 0) return;
  Rect target = shownOf(whole, state.world);
  // An upright picture has just been cut by `shownOf` and passes. A turned one comes back here
  // through `cutByDriver`, which has emptied the clips, so it passes the second time.
  if (isCut(state.world.apply(target))) return cutByDriver([&] { image(texture, pixels, whole, state); });
  // Before the batch is fetched, because `flush` clears the batches and the reference would
  // dangle.
  if (vertices_.size() + 4 > kMostVertices) flush();
  Batches::Batch& batch = batches_.at(seen, state.grey, page);
  float perX = 1.f / page->width, perY = 1.f / page->height;
  Vec2 origin = texture.pageOrigin();
  // Rows of pixels run downwards, the node's upwards.
  auto column = [&](float x) { return (origin.x + pixels.x + (x - whole.x) / whole.width * pixels.width) * perX; };
  auto row = [&](float y) {
    return (origin.y + pixels.y + (whole.y + whole.height - y) / whole.height * pixels.height) * perY;
  };
  float left = column(target.x), right = column(target.x + target.width);
  float top = row(target.y + target.height), bottom = row(target.y);
  size_t first = vertices_.size();
  Vertex vertex = vertexOf(state);
  // Bit 0 of the number means right, bit 1 means top: 0 is bottom left, 3 is top right.
  for (int i = 0; i < 4; ++i) {
    Vec2 corner = state.world.apply(
        Vec2{i & 1 ? target.x + target.width : target.x, i & 2 ? target.y + target.height : target.y});
    vertex.x = corner.x;
    vertex.y = corner.y;
    vertex.u = i & 1 ? right : left;
    vertex.v = i & 2 ? top : bottom;
    vertices_.push_back(vertex);
  }
  for (size_t i : {0, 1, 2, 2, 1, 3}) batch.indices.push_back(uint16_t(first + i));
  ++quads_;
}

void Renderer::fill(const Rect& whole, const DrawState& state) {
  Rect target = shownOf(whole, state.world);
  // The same order of corners as in `image`, to suit the same six indices.
  MeshPoint points[] = {{{target.x, target.y}, {}},
                        {{target.x + target.width, target.y}, {}},
                        {{target.x, target.y + target.height}, {}},
                        {{target.x + target.width, target.y + target.height}, {}}};
  constexpr uint16_t triangles[] = {0, 1, 2, 2, 1, 3};
  mesh(nullptr, points, triangles, state);
}

void Renderer::mesh(const Texture* texture, std::span<const MeshPoint> points, std::span<const uint16_t> triangles,
                    const DrawState& state) {
  // A mesh that wouldn't fit into an empty buffer is not drawn at all, as it can't be split here.
  if (points.empty() || points.size() > kMostVertices || state.alpha <= 0) return;
  if (texture && (!texture->page() || !texture->page()->id)) return;
  Rect area = state.world.apply(boundsOf(points)), seen = seenOf(area);
  if (seen.width <= 0 || seen.height <= 0) return;
  if (isCut(area)) return cutByDriver([&] { mesh(texture, points, triangles, state); });
  if (vertices_.size() + points.size() > kMostVertices) flush();
  // Plain colour comes from a white pixel of a page in use, so that it needs none of its own.
  Batches::Batch& batch = batches_.at(seen, state.grey, texture ? texture->page() : nullptr, white_.get());
  // The batch chose the page. For plain colour it may be that of some other picture, so its own
  // white point is used.
  const GlTexture& page = *batch.page;
  size_t first = vertices_.size();
  Vertex vertex = vertexOf(state);
  for (const MeshPoint& point : points) {
    Vec2 p = state.world.apply(point.position);
    Vec2 uv = page.white;
    if (texture) {
      Vec2 pixel = texture->pageOrigin() + point.pixel;
      uv = {pixel.x / float(page.width), pixel.y / float(page.height)};
    }
    vertex.x = p.x;
    vertex.y = p.y;
    vertex.u = uv.x;
    vertex.v = uv.y;
    // Replaces the alpha from `vertexOf`, as each point may fade by itself; a streak's tail does.
    vertex.color[3] = byte(state.alpha * point.alpha);
    vertices_.push_back(vertex);
  }
  // The indices count from the mesh's first point and are moved to where its vertices lie in the
  // shared list.
  for (uint16_t i : triangles) batch.indices.push_back(uint16_t(first + i));
  ++quads_;
}

// Draws what has been gathered and empties the lists. It uses the current view and shader, so
// these may only change after it.
void Renderer::flush() {
  if (vertices_.empty()) return;
  auto start = std::chrono::steady_clock::now();
  // Only the plain shader has variants for several pages, hence the flag.
  const auto calls = batches_.calls(shader_ == plain_.get());
  indices_.clear();
  for (const Batches::Call& call : calls) {
    for (const Batches::Batch& batch : call.batches) {
      // Written only now, as the place of a page within its call isn't known until the batches are
      // put together. The third page of a call gives 128.
      for (uint16_t i : batch.indices) vertices_[i].effect[2] = uint8_t(call.pageOf(batch) * kPageStep);
      // Indices are laid out in the order of the calls, so each call draws one unbroken stretch.
      indices_.insert(indices_.end(), batch.indices.begin(), batch.indices.end());
    }
  }
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBufferData(GL_ARRAY_BUFFER, long(vertices_.size() * sizeof(Vertex)), vertices_.data(), GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, long(indices_.size() * 2), indices_.data(), GL_STREAM_DRAW);
  auto attribute = [](unsigned at, int size, unsigned type, size_t offset) {
    glEnableVertexAttribArray(at);
    // Bytes are normalised, so 255 arrives in the shader as 1; floats come as they are.
    glVertexAttribPointer(at, size, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex), reinterpret_cast<void*>(offset));
  };
  attribute(0, 2, GL_FLOAT, offsetof(Vertex, x));
  attribute(1, 2, GL_FLOAT, offsetof(Vertex, u));
  attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
  attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, effect));
  // Column by column, maps 0 to -1 and the full width or height to 1: in a view 960 wide, x 480
  // lands at 0.
  float view[] = {2 / view_.width, 0, 0, 0, 2 / view_.height, 0, -1, -1, 1};
  size_t from = 0;
  for (const Batches::Call& call : calls) {
    // Grey needs a mixed program even for one page, since the plain one has no code for it. A
    // shader set by `setShader` is used as it is.
    bool mixed = shader_ == plain_.get() && (call.pages.size() > 1 || call.grey);
    const ShaderProgram* program = mixed ? mixed_[call.pages.size() - 1].get() : shader_;
    glUseProgram(program->program_);
    glUniformMatrix3fv(program->view_, 1, 0, view);
    for (size_t i = call.pages.size(); i-- > 0;) {  // ends with unit 0, which all other code uses
      glActiveTexture(GL_TEXTURE0 + unsigned(i));
      glBindTexture(GL_TEXTURE_2D, call.pages[i]->id);
    }
    size_t count = 0;
    for (const Batches::Batch& batch : call.batches) count += batch.indices.size();
    // With an index buffer bound, the last argument is an offset in bytes, not an address.
    glDrawElements(GL_TRIANGLES, int(count), GL_UNSIGNED_SHORT, reinterpret_cast<void*>(from * sizeof(uint16_t)));
    from += count;
  }
  drawCalls_ += int(calls.size());
  vertices_.clear();
  batches_.clear();
  // A frame may flush many times, so the seconds are summed up until `end`.
  submit_ += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Null or a program that isn't good means the plain shader. Setting the one already in use costs
// no flush.
void Renderer::setShader(ShaderProgram* program) {
  ShaderProgram* next = program && program->isGood() ? program : plain_.get();
  if (next == shader_) return;
  flush();
  shader_ = next;
}

// --- clips and masks

Rect Renderer::screenRect(const Rect& world) const {
  // Rounds outwards to whole pixels, so nothing at the rim is lost: 10.4 to 20.2 becomes 10 with a
  // width of 11.
  float sx = viewport_.width / view_.width, sy = viewport_.height / view_.height;
  float x = std::floor(viewport_.x + world.x * sx), y = std::floor(viewport_.y + world.y * sy);
  return {x, y, std::ceil(viewport_.x + (world.x + world.width) * sx) - x,
          std::ceil(viewport_.y + (world.y + world.height) * sy) - y};
}

// Cut with the clip around it, so an inner clip can only make the visible area smaller. Each entry
// is complete by itself, and `popClip` only has to look at the one below.
void Renderer::pushClip(const Rect& area, const DrawState& state) {
  visible_ = cut(state.world.apply(area), visible_);
  clips_.push_back(visible_);
}

void Renderer::popClip() {
  clips_.pop_back();
  visible_ = clips_.empty() ? Rect{0, 0, view_.width, view_.height} : clips_.back();
}

bool Renderer::isCut(const Rect& area) const {
  // Some slack for rounding, else a picture that `shownOf` has just cut could still count as cut
  // and cost two flushes.
  constexpr float kNothing = 0.01f;
  const Rect& v = visible_;
  return !clips_.empty() && (area.x < v.x - kNothing || area.x + area.width > v.x + v.width + kNothing ||
                             area.y < v.y - kNothing || area.y + area.height > v.y + v.height + kNothing);
}

// Gives the part of a rectangle that the clip leaves, in the node's own coordinates. A turned one
// is returned whole, because its visible part may not be a rectangle there.
Rect Renderer::shownOf(const Rect& target, const Affine& world) const {
  Rect area = world.apply(target);
  bool upright = std::abs(world.b) + std::abs(world.c) < 1e-5f;
  return upright && isCut(area) ? world.inverse().apply(cut(area, visible_)) : target;
}

// The first flush keeps earlier things out of the scissor, the second draws the new ones while it
// is on. Without clips `isCut` says no, which ends the recursion from `image` and `mesh`.
void Renderer::cutByDriver(const std::function<void()>& draw) {
  flush();
  Rect r = screenRect(visible_);
  glEnable(GL_SCISSOR_TEST);
  glScissor(int(r.x), int(r.y), int(r.width), int(r.height));
  auto clips = std::exchange(clips_, {});
  draw();
  flush();
  clips_ = std::move(clips);
  glDisable(GL_SCISSOR_TEST);
}

void Renderer::applyStencil() {
  // Each open mask owns one bit of the stencil: set where its shape was painted.
  unsigned care = 0, want = 0;
  for (size_t i = 0; i < masks_.size(); ++i) {
    care |= 1u << i;
    if (!masks_[i]) want |= 1u << i;
  }
  // No writing from here on, so that ordinary drawing leaves the masks as they are.
  glStencilMask(0);
  glStencilFunc(GL_EQUAL, int(want), care);
  glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
  if (masks_.empty()) glDisable(GL_STENCIL_TEST);
}

// Paints the shape that `draw` draws into a stencil bit of its own; what follows up to `popMask`
// shows only inside it, or only outside when inverted.
void Renderer::pushMask(const std::function<void()>& draw, float threshold, bool inverted) {
  flush();
  unsigned bit = 1u << masks_.size();
  if (bit > 128) logError("more than 8 masks inside each other");
  glEnable(GL_STENCIL_TEST);
  glStencilMask(bit);
  glClearStencil(0);
  // Clears just this mask's bit, since glStencilMask also limits glClear; the masks around it
  // stay.
  glClear(GL_STENCIL_BUFFER_BIT);
  // The shape is painted whole, whatever the outer masks say; `applyStencil` tests all of them
  // together afterwards.
  glStencilFunc(GL_ALWAYS, int(bit), bit);
  glStencilOp(GL_REPLACE, GL_REPLACE, GL_REPLACE);
  glColorMask(0, 0, 0, 0);
  ShaderProgram* before = shader_;
  shader_ = cutout_.get();
  cutout_->setUniform("u_threshold", std::span<const float>(&threshold, 1));
  draw();
  // Has to come before colour and shader are set back, else the shape itself would appear on the
  // screen.
  flush();
  shader_ = before;
  glColorMask(1, 1, 1, 1);
  masks_.push_back(inverted);
  applyStencil();
}

// What was drawn under the mask must go out first. The bit keeps its content until the next mask
// at this depth clears it.
void Renderer::popMask() {
  flush();
  masks_.pop_back();
  applyStencil();
}

// Waits until GL has carried out what it was given; things still gathered here aren't part of
// that.
void Renderer::finish() { glFinish(); }

}  // namespace zaro
