#version 460
// The mean of four by four pixels, from four samples between them.
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

void main() {
    vec2 texel = 1 / vec2(textureSize(picture, 0));
    pixel = 0.25 * (texture(picture, in_uv + vec2(-0.5, -0.5) * texel) + texture(picture, in_uv + vec2(1.5, -0.5) * texel) +
                    texture(picture, in_uv + vec2(-0.5, 1.5) * texel) + texture(picture, in_uv + vec2(1.5, 1.5) * texel));
}
