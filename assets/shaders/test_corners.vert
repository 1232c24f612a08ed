#version 460
layout(set = 0, binding = 0) uniform View { mat4 clip; vec4 light; } view;
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 colour;
layout(location = 0) out vec4 shade;
layout(constant_id = 0) const int dim = 0;
void main() {
    gl_Position = view.clip * vec4(position, 1);
    shade = vec4(colour.rgb * (dim != 0 ? 0.5 : 1.0), 1) * view.light;
}
