varying highp vec2 v_uv;
varying lowp vec4 v_color;
uniform sampler2D u_texture;
uniform lowp float u_strength;
void main() {
  lowp vec4 c = texture2D(u_texture, v_uv) * v_color;
  gl_FragColor = vec4(mix(c.rgb, vec3(c.a) - c.rgb, u_strength), c.a);
}
