#version 460
// Half the size, from 13 looks: no flicker when small lights move. The first step keeps what is bright.
layout(constant_id = 0) const int first = 0;
layout(set = 0, binding = 0, std140) uniform Step {
    vec4 texel;      // of the source
    vec4 threshold;  // x: where glow starts, y: the width of its soft start
} step_;
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

vec3 look(float x, float y) { return texture(picture, in_uv + vec2(x, y) * step_.texel.xy).rgb; }

vec3 bright(vec3 c) {
    float l = max(c.r, max(c.g, c.b));
    float soft = clamp(l - step_.threshold.x + step_.threshold.y, 0, 2 * step_.threshold.y);
    soft = soft * soft / (4 * step_.threshold.y + 0.0001);
    return c * max(soft, l - step_.threshold.x) / max(l, 0.0001);
}

// A single very bright texel must not fill a block.
vec3 block(vec3 a, vec3 b, vec3 c, vec3 d, float weight) {
    vec3 mean = (a + b + c + d) * 0.25;
    return first != 0 ? mean * (weight / (1 + max(mean.r, max(mean.g, mean.b)) * 0.1)) : mean * weight;
}

void main() {
    vec3 a = look(-2, -2), b = look(0, -2), c = look(2, -2);
    vec3 d = look(-2, 0), e = look(0, 0), f = look(2, 0);
    vec3 g = look(-2, 2), h = look(0, 2), i = look(2, 2);
    vec3 j = look(-1, -1), k = look(1, -1), l = look(-1, 1), m = look(1, 1);
    vec3 sum = block(j, k, l, m, 0.5) + block(a, b, d, e, 0.125) + block(b, c, e, f, 0.125) +
               block(d, e, g, h, 0.125) + block(e, f, h, i, 0.125);
    pixel = vec4(first != 0 ? bright(sum) : sum, 1);
}
