#version 460
// Temporal anti-aliasing: blends this frame with those before it, each of which was shifted by part of a pixel.
layout(set = 0, binding = 0, std140) uniform Steady {
    mat4 before;  // from this camera's own axes to the last frame's clip space
    vec4 ray;     // xy: from clip space to the way from the eye; z: metres of the near plane, w: this frame's share
    vec4 aside;
} steady;
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(set = 0, binding = 5) uniform sampler2D depth;
layout(set = 0, binding = 6) uniform sampler2D so_far;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

// Bright texels count less, or the edge of a lamp would stay jagged.
vec4 dimmed(vec4 c) { return vec4(c.rgb / (1 + max(c.r, max(c.g, c.b))), c.a); }
vec4 bright(vec4 c) { return vec4(c.rgb / max(1 - max(c.r, max(c.g, c.b)), 0.0001), c.a); }

void main() {
    ivec2 at = ivec2(gl_FragCoord.xy), last = textureSize(picture, 0) - 1;
    vec4 now = dimmed(texelFetch(picture, at, 0)), low = now, high = now;
    float nearest = 0;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            ivec2 there = clamp(at + ivec2(x, y), ivec2(0), last);
            vec4 c = dimmed(texelFetch(picture, there, 0));
            low = min(low, c);
            high = max(high, c);
            nearest = max(nearest, texelFetch(depth, there, 0).r);  // an edge moves with what is in front
        }
    vec4 seen = vec4((in_uv * 2 - 1 - steady.aside.xy) * steady.ray.xy, -1, nearest / steady.ray.z);
    vec4 then = steady.before * seen;
    vec2 uv = then.xy / then.w * 0.5 + 0.5;
    bool known = then.w > 0 && uv == clamp(uv, 0, 1);
    // An old colour that is unlike all around this pixel belongs to something that has moved on.
    vec4 old = clamp(dimmed(texture(so_far, uv)), low, high);
    pixel = bright(mix(old, now, known ? steady.ray.w : 1));
}
