// Looks of one's own: shader programs and still pictures of nodes.
#pragma once
#include <initializer_list>
#include <string>

#include "engine/renderer.h"
#include "qx/mm_node.h"

namespace zaro {

// A shader program of two resources ("": the usual one), compiled once while anybody uses its name. Its values are set
// by their names:
//
//   MMShader glass("glass", "", "assets/shaders/glass.frag");
//   glass.setAttriF("u_strength", {0.5f});
//   sprite->setShader(glass.program());
class MMShader {
 public:
  MMShader(const std::string& name, const std::string& vertexFile, const std::string& fragmentFile);
  const Ref<ShaderProgram>& program() const { return program_; }
  void setAttriF(const std::string& value, std::initializer_list<float> numbers) { set<float>(value, numbers); }
  void setAttriI(const std::string& value, std::initializer_list<int> numbers) { set<int>(value, numbers); }

 private:
  template <class T>
  void set(const std::string& value, std::initializer_list<T> numbers) {
    program_->setUniform(value, std::span<const T>(numbers.begin(), numbers.size()));
  }
  Ref<ShaderProgram> program_;
};

// What another node looks like now, as a picture that stays. Make it between frames.
class DrawNode : public MMNode {
 public:
  void ctor(Node& target, Size size);
};

}  // namespace zaro
