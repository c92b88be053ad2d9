// Points, sizes, rectangles, colours and 2D transforms. y grows upwards; angles are degrees, clockwise.
#pragma once
#include <cmath>
#include <cstdint>

namespace zaro {

struct Vec2 {
  float x = 0, y = 0;
  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(Vec2 a, float f) { return {a.x * f, a.y * f}; }
  friend bool operator==(Vec2, Vec2) = default;
  float length() const { return std::hypot(x, y); }
};

struct Size {
  float width = 0, height = 0;
  friend bool operator==(Size, Size) = default;
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  bool contains(Vec2 p) const { return p.x >= x && p.x <= x + width && p.y >= y && p.y <= y + height; }
  bool overlaps(const Rect& o) const {
    return x < o.x + o.width && o.x < x + width && y < o.y + o.height && o.y < y + height;
  }
  Vec2 center() const { return {x + width / 2, y + height / 2}; }
  friend bool operator==(const Rect&, const Rect&) = default;
};

struct Color {
  uint8_t r = 255, g = 255, b = 255;
  friend bool operator==(Color, Color) = default;
};

// x' = a x + c y + tx, y' = b x + d y + ty
struct Affine {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  Vec2 apply(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  Affine operator*(const Affine& in) const {  // first `in`, then this
    return {a * in.a + c * in.b, b * in.a + d * in.b,        a * in.c + c * in.d,
            b * in.c + d * in.d, a * in.tx + c * in.ty + tx, b * in.tx + d * in.ty + ty};
  }
  Affine inverse() const {
    float det = a * d - b * c;
    if (det == 0) return {0, 0, 0, 0, 0, 0};
    float f = 1 / det;
    return {d * f, -b * f, -c * f, a * f, (c * ty - d * tx) * f, (b * tx - a * ty) * f};
  }
  Rect apply(const Rect& r) const;  // the upright rectangle around the result
};

}  // namespace zaro
