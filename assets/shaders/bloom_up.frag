#version 460
// Scales a small picture up to the next larger one, which it is added to.
layout(set = 0, binding = 0, std140) uniform Step {
    vec4 texel;  // of the source; z: its share
} step_;
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

vec3 look(float x, float y) { return texture(picture, in_uv + vec2(x, y) * step_.texel.xy).rgb; }

void main() {
    // Each sample is already the mean of four texels.
    vec3 sum = look(-0.75, -0.75) + look(0.75, -0.75) + look(-0.75, 0.75) + look(0.75, 0.75);
    pixel = vec4(sum * 0.25, step_.texel.z);
}
