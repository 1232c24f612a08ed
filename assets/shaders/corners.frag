#version 460
// How much of its surroundings each place sees: corners and the ground under things see less. Reads the depth of half
// as many pixels a side.
layout(set = 0, binding = 0, std140) uniform Corners {
    vec4 ray;    // from a pixel to its way from the eye, at one metre ahead: scale, offset
    vec4 reach;  // x: metres, y: the same in pixels at one metre, z: strength, w: metres of the near plane
} corners;
layout(set = 0, binding = 4) uniform sampler2D depth;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

vec3 place(ivec2 at) {
    ivec2 last = textureSize(depth, 0) - 1;
    float d = texelFetch(depth, clamp(at, ivec2(0), last), 0).r;
    return vec3((vec2(at) + 0.5) * corners.ray.xy + corners.ray.zw, 1) * (corners.reach.w / max(d, 1e-7));
}

// Of two steps to either side, the one that stays on the surface.
vec3 slope(vec3 a, vec3 here, vec3 b) { return abs(here.z - a.z) < abs(b.z - here.z) ? here - a : b - here; }

void main() {
    ivec2 at = ivec2(gl_FragCoord.xy);
    vec3 here = place(at);
    vec3 right = slope(place(at - ivec2(1, 0)), here, place(at + ivec2(1, 0)));
    vec3 down = slope(place(at - ivec2(0, 1)), here, place(at + ivec2(0, 1)));
    vec3 normal = normalize(cross(down, right));

    // Four by four pixels look in sixteen directions; the next pass takes their mean.
    float turn = float((at.x & 3) * 4 + (at.y & 3)) * (6.2831853 / 16);
    float pixels = clamp(corners.reach.y / here.z, 2, 60);
    float hidden = 0;
    for (int i = 0; i < 8; ++i) {
        float angle = turn + float(i) * 2.3999632, far = (float(i) + 0.5) / 8;
        vec3 way = place(at + ivec2(vec2(cos(angle), sin(angle)) * (far * pixels))) - here;
        float d2 = dot(way, way);
        float rise = dot(way, normal) * inversesqrt(max(d2, 1e-8));
        hidden += max(rise - 0.12, 0) * clamp(1 - d2 / (corners.reach.x * corners.reach.x), 0, 1);
    }
    pixel = vec4(clamp(1 - hidden * corners.reach.z * 0.6, 0, 1));
}
