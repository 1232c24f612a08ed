#version 460
// Halves the size, with 13 samples so that small moving lights don't flicker. The first step keeps only what is bright.
layout(constant_id = 0) const int first = 0;  // 2: to less than half the size
layout(set = 0, binding = 0, std140) uniform Step {
    vec4 texel;      // of the source
    vec4 threshold;  // x: where glow starts, y: the width of its soft start, z: texels of the source for each texel
} step_;
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

vec3 look(float x, float y) { return texture(picture, in_uv + vec2(x, y) * step_.texel.xy).rgb; }

// A single very bright texel must not fill a block.
vec3 bright(vec3 c) {
    c /= 1 + max(c.r, max(c.g, c.b)) * 0.1;
    float l = max(c.r, max(c.g, c.b));
    float soft = clamp(l - step_.threshold.x + step_.threshold.y, 0, 2 * step_.threshold.y);
    soft = soft * soft / (4 * step_.threshold.y + 0.0001);
    return c * max(soft, l - step_.threshold.x) / max(l, 0.0001);
}

void main() {
    if (first != 0) {
        // Four samples suffice for the largest picture.
        vec3 glow = vec3(0);
        if (first == 1) {
            glow = bright((look(-1, -1) + look(1, -1) + look(-1, 1) + look(1, 1)) * 0.25);
        } else {
            // The glow of a slanted line must not be a staircase: samples reach halfway into the next texels, and each
            // counts by itself. No two share a row or a column, so thin lines don't fall between them.
            float apart = step_.threshold.z / 2;
            for (int i = 0; i < 16; ++i) {
                vec2 at = vec2(i & 3, i >> 2);
                at = (at + at.yx / 4 - 1.875) * apart;
                glow += bright(look(at.x, at.y)) / 16;
            }
        }
        pixel = vec4(glow, 1);
        if (any(isnan(pixel))) pixel = vec4(0);  // glow would spread it over half the picture
        return;
    }
    vec3 inner = look(-1, -1) + look(1, -1) + look(-1, 1) + look(1, 1);
    vec3 edges = look(0, -2) + look(-2, 0) + look(2, 0) + look(0, 2);
    vec3 outer = look(-2, -2) + look(2, -2) + look(-2, 2) + look(2, 2);
    pixel = vec4(inner * 0.125 + look(0, 0) * 0.125 + edges * 0.0625 + outer * 0.03125, 1);
}
