#include "engine/renderer.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <chrono>
#include <cstddef>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"

namespace zaro {
namespace {

constexpr size_t kMostVertices = 32768;
constexpr size_t kMostPages = 4;   // in one call; every device with OpenGL ES 2 can bind eight
constexpr uint8_t kPageStep = 32;  // from one page to the next in Vertex::effect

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
  v_uv = a_uv; v_color = a_color; v_effect = a_effect;
})";

// Colours are premultiplied: an alpha of 0 with colour in it adds light.
constexpr char kFragmentSource[] = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
varying highp vec2 v_uv;
#else
varying mediump vec2 v_uv;
#endif
varying lowp vec4 v_color; varying lowp vec4 v_effect;
uniform sampler2D u_texture;
void main() {
  lowp vec4 c = texture2D(u_texture, v_uv) * vec4(v_color.rgb * v_color.a, v_color.a);
  lowp float light = dot(c.rgb, vec3(0.299, 0.587, 0.114));
  c.rgb = mix(c.rgb, vec3(light), v_effect.x);
  gl_FragColor = vec4(c.rgb, c.a * (1.0 - v_effect.y));
})";

// The same from any of some pages, so that a screen's pictures and letters go in one call. Simple GPUs read them all
// for each pixel: hence no more than a batch needs.
std::string readPages(int from, int to) {
  if (to - from == 1) return "return texture2D(u_page" + std::to_string(from) + ", v_uv);";
  int middle = (from + to) / 2;
  std::string limit = std::to_string((float(middle) - 0.5f) * float(kPageStep) / 255);
  return "if (v_effect.z < " + limit + ") {" + readPages(from, middle) + "}" + readPages(middle, to);
}

std::string pagesSource(int pages) {
  std::string source = replaceAll(kFragmentSource, "texture2D(u_texture, v_uv)", "texel()"), samplers;
  for (int i = 0; i < pages; ++i) samplers += "uniform sampler2D u_page" + std::to_string(i) + ";";
  return replaceAll(source, "uniform sampler2D u_texture;",
                    samplers + "lowp vec4 texel() {" + readPages(0, pages) + "}");
}

Ref<ShaderProgram> makePagesProgram(int pages) {
  auto program = make<ShaderProgram>("", pagesSource(pages));
  for (int i = 0; i < pages; ++i) program->setUniform("u_page" + std::to_string(i), std::span<const int>(&i, 1));
  return program;
}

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

uint8_t byte(float part) { return uint8_t(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); }

Rect cut(const Rect& a, const Rect& b) {
  float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
          std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

Rect boundsOf(std::span<const MeshPoint> points) {
  Vec2 low = points[0].position, high = low;
  for (auto& [p, pixel, alpha] : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace

void ShaderProgram::ctor(const std::string& vertexSource, const std::string& fragmentSource) {
  if (!engine().hasVideo()) return;
  unsigned vertex = compile(GL_VERTEX_SHADER, vertexSource.empty() ? kVertexSource : vertexSource);
  unsigned fragment = compile(GL_FRAGMENT_SHADER, fragmentSource.empty() ? kFragmentSource : fragmentSource);
  if (vertex && fragment) {
    program_ = glCreateProgram();
    glAttachShader(program_, vertex);
    glAttachShader(program_, fragment);
    const char* names[] = {"a_position", "a_uv", "a_color", "a_effect"};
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
  glDeleteShader(vertex);
  glDeleteShader(fragment);
}

ShaderProgram::~ShaderProgram() {
  if (program_ && Engine::exists()) glDeleteProgram(program_);
}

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
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &screen);
  for (int pages = 1; pages <= int(kMostPages); ++pages) byPages_.push_back(makePagesProgram(pages));
  plain_ = byPages_.back();
  cutout_ = make<ShaderProgram>("", kCutoutSource);
  glGenBuffers(1, &vertexBuffer_);
  glGenBuffers(1, &indexBuffer_);
  vertices_.reserve(kMostVertices);
  indices_.reserve(kMostVertices * 3 / 2);
}

Renderer::~Renderer() {
  glDeleteBuffers(1, &vertexBuffer_);
  glDeleteBuffers(1, &indexBuffer_);
}

void Renderer::begin(Size view, Rect viewport, unsigned framebuffer) {
  shader_ = plain_.get();
  pages_.clear();
  clips_.clear();
  masks_.clear();
  drawCalls_ = quads_ = 0;
  submit_ = 0;
  if (!white_) {
    std::vector<uint8_t> pixels(8 * 8 * 4, 255);
    white_ = std::make_shared<GlTexture>(8, 8, pixels.data());
    white_->white = {0.5f, 0.5f};
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer ? framebuffer : unsigned(screen));
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_STENCIL_TEST);
  glDisable(GL_DEPTH_TEST);
  glColorMask(1, 1, 1, 1);
  glClearColor(0, 0, 0, framebuffer ? 0 : 1);
  glClear(GL_COLOR_BUFFER_BIT);
  lookAt(view, viewport);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void Renderer::lookAt(Size view, Rect viewport) {
  flush();
  view_ = view;
  viewport_ = viewport;
  visible_ = {0, 0, view.width, view.height};
  glViewport(int(viewport.x), int(viewport.y), int(viewport.width), int(viewport.height));
}

void Renderer::end() {
  flush();
  glDisable(GL_SCISSOR_TEST);
  lastDrawCalls_ = drawCalls_;
  lastQuads_ = quads_;
  lastSubmit_ = submit_;
}

void Renderer::use(GlTexture* page, float share) {
  // What covers much of the screen goes with its own page only: each further one makes all pixels of a batch slower.
  // But a list isn't torn into many calls for that.
  constexpr float kMuch = 0.12f;
  constexpr int kFewCalls = 5;
  bool large = share > kMuch && drawCalls_ < kFewCalls, alone = large || holdsLarge_ || shader_ != plain_.get();
  auto known = std::find(pages_.begin(), pages_.end(), page);
  if (known == pages_.end() ? pages_.size() >= (alone ? 1 : pagesPerCall_) : large && pages_.size() > 1) {
    flush();
    known = pages_.end();
  }
  holdsLarge_ |= large;
  page_ = size_t(known - pages_.begin());
  if (known == pages_.end()) pages_.push_back(page);
}

// Plain colour comes from a white pixel of a page in use, so that it needs none of its own.
void Renderer::useWhite(float share) {
  auto page = std::find_if(pages_.begin(), pages_.end(), [](GlTexture* page) { return page->white.x >= 0; });
  use(page == pages_.end() ? white_.get() : *page, share);
}

float Renderer::shareOf(const Rect& area) const {
  Rect seen = cut(area, visible_);
  return seen.width * seen.height / (view_.width * view_.height);
}

uint16_t Renderer::room(size_t vertices) {
  if (vertices_.size() + vertices > kMostVertices) {
    GlTexture* page = pages_[page_];
    flush();
    use(page, 0);
  }
  size_t first = vertices_.size();
  vertices_.resize(first + vertices);
  return uint16_t(first);
}

void Renderer::image(const Texture& texture, const Rect& pixels, const Rect& target, const DrawState& state) {
  GlTexture* page = texture.page();
  if (state.alpha <= 0 || !page || !page->id) return;
  const Affine& m = state.world;
  Vec2 corners[] = {m.apply(Vec2{target.x, target.y}), m.apply(Vec2{target.x + target.width, target.y}),
                    m.apply(Vec2{target.x, target.y + target.height}),
                    m.apply(Vec2{target.x + target.width, target.y + target.height})};
  auto outside = [&](auto beyond) { return std::all_of(corners, corners + 4, beyond); };
  const Rect& v = visible_;
  if (outside([&](Vec2 p) { return p.x < v.x; }) || outside([&](Vec2 p) { return p.x > v.x + v.width; }) ||
      outside([&](Vec2 p) { return p.y < v.y; }) || outside([&](Vec2 p) { return p.y > v.y + v.height; }))
    return;
  use(page, shareOf(m.apply(target)));
  uint16_t first = room(4);
  Vertex* out = &vertices_[first];
  float perX = 1.f / page->width, perY = 1.f / page->height;
  Vec2 origin = texture.pageOrigin();
  float left = (origin.x + pixels.x) * perX, right = left + pixels.width * perX;
  float top = (origin.y + pixels.y) * perY, bottom = top + pixels.height * perY;
  Vertex vertex{0,
                0,
                0,
                0,
                {byte(state.red), byte(state.green), byte(state.blue), byte(state.alpha)},
                {uint8_t(state.grey ? 255 : 0), uint8_t(state.additive ? 255 : 0), uint8_t(page_ * kPageStep), 0}};
  for (int i = 0; i < 4; ++i) {
    vertex.x = corners[i].x;
    vertex.y = corners[i].y;
    vertex.u = i & 1 ? right : left;
    vertex.v = i & 2 ? top : bottom;
    out[i] = vertex;
  }
  for (int i : {0, 1, 2, 2, 1, 3}) indices_.push_back(uint16_t(first + i));
  ++quads_;
}

void Renderer::fill(const Rect& target, const DrawState& state) {
  MeshPoint points[] = {{{target.x, target.y}, {}},
                        {{target.x + target.width, target.y}, {}},
                        {{target.x, target.y + target.height}, {}},
                        {{target.x + target.width, target.y + target.height}, {}}};
  constexpr uint16_t triangles[] = {0, 1, 2, 2, 1, 3};
  mesh(nullptr, points, triangles, state);
}

void Renderer::mesh(const Texture* texture, std::span<const MeshPoint> points, std::span<const uint16_t> triangles,
                    const DrawState& state) {
  if (points.empty() || points.size() > kMostVertices || state.alpha <= 0) return;
  if (texture && (!texture->page() || !texture->page()->id)) return;
  float share = shareOf(state.world.apply(boundsOf(points)));
  texture ? use(texture->page(), share) : useWhite(share);
  uint16_t first = room(points.size());
  Vertex* out = &vertices_[first];
  const GlTexture& page = *pages_[page_];
  for (const MeshPoint& point : points) {
    Vec2 p = state.world.apply(point.position);
    Vec2 uv = page.white;
    if (texture) {
      Vec2 pixel = texture->pageOrigin() + point.pixel;
      uv = {pixel.x / float(page.width), pixel.y / float(page.height)};
    }
    *out++ = {p.x,
              p.y,
              uv.x,
              uv.y,
              {byte(state.red), byte(state.green), byte(state.blue), byte(state.alpha * point.alpha)},
              {uint8_t(state.grey ? 255 : 0), uint8_t(state.additive ? 255 : 0), uint8_t(page_ * kPageStep), 0}};
  }
  for (uint16_t i : triangles) indices_.push_back(uint16_t(first + i));
  ++quads_;
}

void Renderer::flush() {
  holdsLarge_ = false;
  if (indices_.empty()) return pages_.clear();
  auto start = std::chrono::steady_clock::now();
  float view[] = {2 / view_.width, 0, 0, 0, 2 / view_.height, 0, -1, -1, 1};
  const ShaderProgram* program = shader_ == plain_.get() ? byPages_[pages_.size() - 1].get() : shader_;
  glUseProgram(program->program_);
  glUniformMatrix3fv(program->view_, 1, 0, view);
  for (size_t i = pages_.size(); i-- > 0;) {  // ends with unit 0, which all other code uses
    glActiveTexture(GL_TEXTURE0 + unsigned(i));
    glBindTexture(GL_TEXTURE_2D, pages_[i]->id);
  }
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
  glBufferData(GL_ARRAY_BUFFER, long(vertices_.size() * sizeof(Vertex)), vertices_.data(), GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, long(indices_.size() * 2), indices_.data(), GL_STREAM_DRAW);
  auto attribute = [](unsigned at, int size, unsigned type, size_t offset) {
    glEnableVertexAttribArray(at);
    glVertexAttribPointer(at, size, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex), reinterpret_cast<void*>(offset));
  };
  attribute(0, 2, GL_FLOAT, offsetof(Vertex, x));
  attribute(1, 2, GL_FLOAT, offsetof(Vertex, u));
  attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
  attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, effect));
  glDrawElements(GL_TRIANGLES, int(indices_.size()), GL_UNSIGNED_SHORT, nullptr);
  ++drawCalls_;
  vertices_.clear();
  indices_.clear();
  pages_.clear();
  submit_ += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Renderer::setShader(ShaderProgram* program) {
  ShaderProgram* next = program && program->isGood() ? program : plain_.get();
  if (next == shader_) return;
  flush();
  shader_ = next;
}

// --- clips and masks

Rect Renderer::screenRect(const Rect& world) const {
  float sx = viewport_.width / view_.width, sy = viewport_.height / view_.height;
  float x = std::floor(viewport_.x + world.x * sx), y = std::floor(viewport_.y + world.y * sy);
  return {x, y, std::ceil(viewport_.x + (world.x + world.width) * sx) - x,
          std::ceil(viewport_.y + (world.y + world.height) * sy) - y};
}

void Renderer::applyClip() {
  visible_ = clips_.empty() ? Rect{0, 0, view_.width, view_.height} : clips_.back();
  if (clips_.empty()) return glDisable(GL_SCISSOR_TEST);
  Rect r = screenRect(visible_);
  glEnable(GL_SCISSOR_TEST);
  glScissor(int(r.x), int(r.y), int(r.width), int(r.height));
}

void Renderer::pushClip(const Rect& area, const DrawState& state) {
  flush();
  clips_.push_back(cut(state.world.apply(area), visible_));
  applyClip();
}

void Renderer::popClip() {
  flush();
  clips_.pop_back();
  applyClip();
}

void Renderer::applyStencil() {
  // Each open mask owns one bit of the stencil: set where its shape was painted.
  unsigned care = 0, want = 0;
  for (size_t i = 0; i < masks_.size(); ++i) {
    care |= 1u << i;
    if (!masks_[i]) want |= 1u << i;
  }
  glStencilMask(0);
  glStencilFunc(GL_EQUAL, int(want), care);
  glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
  if (masks_.empty()) glDisable(GL_STENCIL_TEST);
}

void Renderer::pushMask(const std::function<void()>& draw, float threshold, bool inverted) {
  flush();
  unsigned bit = 1u << masks_.size();
  if (bit > 128) logError("more than 8 masks inside each other");
  glEnable(GL_STENCIL_TEST);
  glStencilMask(bit);
  glClearStencil(0);
  glClear(GL_STENCIL_BUFFER_BIT);
  glStencilFunc(GL_ALWAYS, int(bit), bit);
  glStencilOp(GL_REPLACE, GL_REPLACE, GL_REPLACE);
  glColorMask(0, 0, 0, 0);
  ShaderProgram* before = shader_;
  shader_ = cutout_.get();
  cutout_->setUniform("u_threshold", std::span<const float>(&threshold, 1));
  draw();
  flush();
  shader_ = before;
  glColorMask(1, 1, 1, 1);
  masks_.push_back(inverted);
  applyStencil();
}

void Renderer::popMask() {
  flush();
  masks_.pop_back();
  applyStencil();
}

void Renderer::finish() { glFinish(); }

}  // namespace zaro
