#version 460
#extension GL_GOOGLE_include_directive : require
// The last pass of a picture: anti-aliasing, bloom, grading, tone mapping, encoding.
#include "brightness.glsl"
layout(constant_id = 0) const int curve = 3;  // none, reinhard, aces, agx, filmic
layout(constant_id = 1) const int smooth_edges = 0;  // 1: as `smoothed`, 2: as `rebuilt`, 3: edges are only found
layout(constant_id = 2) const int blooms = 0;
layout(constant_id = 3) const int graded = 0;  // 2: with a gamma of its own
layout(constant_id = 4) const int encodes = 1;  // the target does not do it by itself
layout(constant_id = 5) const int dithers = 1;
layout(constant_id = 6) const int has_holes = 0;  // what the camera left open keeps its old colour

layout(set = 0, binding = 0, std140) uniform Finish {
    vec4 texel;    // size of the picture's texel, and of what is drawn in texels
    vec4 bloom;    // x: share, y: 1 adds, 0 mixes
    vec4 balance;  // exposure and white balance
    vec4 grade;    // saturation, contrast, gamma, gain
    vec4 lift;
} finish;
layout(set = 0, binding = 4) uniform sampler2D picture;
layout(set = 0, binding = 5) uniform sampler2D glow;
layout(set = 0, binding = 6) uniform sampler2D shares;
layout(set = 0, binding = 7) uniform sampler2D depth;

layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

// The share of a pixel that lies beyond an edge is taken from the pixel there. Bright texels count less, or the edge of
// a lamp would stay jagged.
vec4 rebuilt(ivec2 at) {
    ivec2 last = ivec2(finish.texel.zw) - 1;
    vec4 own = texelFetch(shares, at, 0);
    vec2 above_below = vec2(own.r, texelFetch(shares, min(at + ivec2(0, 1), last), 0).g);
    vec2 left_right = vec2(own.b, texelFetch(shares, min(at + ivec2(1, 0), last), 0).a);
    bool sideways = max(left_right.x, left_right.y) > max(above_below.x, above_below.y);
    vec2 share = sideways ? left_right : above_below;
    ivec2 way = sideways ? ivec2(1, 0) : ivec2(0, 1);
    vec4 m = texelFetch(picture, at, 0);
    if (share.x + share.y == 0) return m;
    vec4 before = texelFetch(picture, max(at - way, ivec2(0)), 0), after = texelFetch(picture, min(at + way, last), 0);
    vec3 weights = vec3(share, 1 - share.x - share.y) /
                   (1 + vec3(dot(before.rgb, luma_weights), dot(after.rgb, luma_weights), dot(m.rgb, luma_weights)));
    return (before * weights.x + after * weights.y + m * weights.z) / (weights.x + weights.y + weights.z);
}

// Blends along the direction of an edge, as FXAA does. Most pixels are at no edge and are done early.
vec4 smoothed(ivec2 at, vec2 uv) {
    vec4 m = texelFetch(picture, at, 0);
    ivec2 last = ivec2(finish.texel.zw) - 1, low_at = max(at - 1, ivec2(0)), high_at = min(at + 1, last);
    float nw = dot(texelFetch(picture, low_at, 0).rgb, luma_weights);
    float ne = dot(texelFetch(picture, ivec2(high_at.x, low_at.y), 0).rgb, luma_weights);
    float sw = dot(texelFetch(picture, ivec2(low_at.x, high_at.y), 0).rgb, luma_weights);
    float se = dot(texelFetch(picture, high_at, 0).rgb, luma_weights);
    float here = dot(m.rgb, luma_weights);
    float low = seen(min(here, min(min(nw, ne), min(sw, se)))), high = seen(max(here, max(max(nw, ne), max(sw, se))));
    bool even = high - low < max(0.0312, high * 0.063);
    if (smooth_edges == 3 && even) discard;
    if (smooth_edges == 3 || even) return m;
    // Smoothing would turn a star into a cross. Nothing else is as deep.
    float deep = texelFetch(depth, at, 0).r;
    if (deep > 0 && deep < 1e-8) return m;

    nw = seen(nw), ne = seen(ne), sw = seen(sw), se = seen(se);
    // With the corners alone, the end of each step would pass for a slope, and a dot would stand out there.
    float n = seen(texelFetch(picture, ivec2(at.x, low_at.y), 0)), s = seen(texelFetch(picture, ivec2(at.x, high_at.y), 0));
    float w = seen(texelFetch(picture, ivec2(low_at.x, at.y), 0)), e = seen(texelFetch(picture, ivec2(high_at.x, at.y), 0));
    vec2 along = vec2(sw + 2 * s + se - nw - 2 * n - ne, nw + 2 * w + sw - ne - 2 * e - se);
    float least = min(abs(along.x), abs(along.y)) + max((nw + ne + sw + se) * 0.0625, 0.015625);
    along = clamp(along / least, -8, 8) * finish.texel.xy;
    vec4 near = 0.5 * (textureLod(picture, uv - along / 6, 0) + textureLod(picture, uv + along / 6, 0));
    vec4 far = 0.5 * near + 0.25 * (textureLod(picture, uv - along * 0.5, 0) + textureLod(picture, uv + along * 0.5, 0));
    float reached = seen(far);
    return reached < low || reached > high ? near : far;
}

vec3 aces(vec3 c) {
    c = mat3(0.59719, 0.07600, 0.02840, 0.35458, 0.90834, 0.13383, 0.04823, 0.01566, 0.83777) * c;
    c = (c * (c + 0.0245786) - 0.000090537) / (c * (0.983729 * c + 0.4329510) + 0.238081);
    return mat3(1.60475, -0.10208, -0.00327, -0.53108, 1.10813, -0.07276, -0.07367, -0.00605, 1.07602) * c;
}

// With deeper shadows and more saturated colours than the plain curve.
vec3 agx(vec3 c) {
    c = mat3(0.842479062, 0.0423282422, 0.0423756950, 0.0784335999, 0.878468636, 0.0784336, 0.0792237451, 0.0791661275,
             0.879142975) * c;
    // log2(c) / 16.5 to within a thousandth, from the bits of the floats, because an exact one is slow on software
    // cards. The bits grow linearly from each power of two to the next; a parabola corrects that.
    vec3 rough = vec3(floatBitsToInt(max(c, 0))) / 8388608, part = fract(rough);
    vec3 x = clamp((rough + part * (1 - part) * (0.422 - 0.157 * part)) / 16.5 - 6.940974, 0, 1);
    x = ((((((24.84669 * x - 66.98496) * x + 61.08462) * x - 23.54113) * x + 6.38852) * x - 0.91181) * x + 0.11721) * x -
        0.00144;
    return max(mat3(1.5413894, -0.1458241, -0.1459261, -0.3826052, 1.3047379, -0.3826933, -0.1589558, -0.1588687,
                    1.528678) * x, 0);
}

vec3 filmic(vec3 c) {
    vec3 x = max(c * 0.8 - 0.004, 0);
    return (x * (6.2 * x + 0.5)) / (x * (6.2 * x + 1.7) + 0.06);
}

vec3 encoded(vec3 c) {
    c = clamp(c, 0, 1);
    return mix(c * 12.92, 1.055 * pow(c, vec3(1 / 2.4)) - 0.055, greaterThan(c, vec3(0.0031308)));
}

// Some curves include the screen's encoding already.
vec3 shown(vec3 c) {
    if (curve == 1) c /= 1 + dot(c, luma_weights);
    if (curve == 2) c = aces(c);
    if (curve < 3) return encodes != 0 ? encoded(c) : clamp(c, 0, 1);
    c = curve == 3 ? agx(c) : filmic(c);
    return encodes != 0 ? c : pow(c, vec3(2.2));
}

vec3 grade(vec3 c) {
    c = mix(vec3(dot(c, luma_weights)), c, finish.grade.x);
    c = max((c - 0.18) * finish.grade.y + 0.18, 0);
    if (graded > 1) c = pow(c, vec3(finish.grade.z));
    return max(c * finish.grade.w + finish.lift.x, 0);
}

float noise(vec2 at) { return fract(52.9829189 * fract(dot(at, vec2(0.06711056, 0.00583715)))); }

void main() {
    ivec2 at = ivec2(in_uv * finish.texel.zw);
    vec4 c = smooth_edges == 2   ? rebuilt(at)
             : smooth_edges != 0 ? smoothed(at, in_uv)
                                 : texelFetch(picture, at, 0);
    if (smooth_edges == 3) return;
    if (has_holes != 0) c.rgb /= max(c.a, 0.0001);
    if (blooms != 0) {
        vec3 g = texture(glow, in_uv).rgb;
        c.rgb = c.rgb * (1 - finish.bloom.x * (1 - finish.bloom.y)) + g * finish.bloom.x;
    }
    c.rgb *= finish.balance.rgb;
    if (graded != 0) c.rgb = grade(c.rgb);
    c.rgb = shown(c.rgb);
    if (encodes != 0 && dithers != 0) c.rgb += (noise(gl_FragCoord.xy) - 0.5) / 255;
    pixel = has_holes != 0 ? vec4(c.rgb * c.a, c.a) : vec4(c.rgb, 1);
}
