#version 460
// Ambient occlusion (red): how much of its surroundings each place sees. And contact shadows (green): whether something
// close by hides the sun. Reads the depth at half the resolution.
layout(constant_id = 0) const int looks = 0;  // samples around each place; 0: no ambient occlusion
layout(constant_id = 1) const int seeks_sun = 0;

layout(set = 0, binding = 0, std140) uniform Corners {
    vec4 ray;    // from a pixel to its way from the eye, at one metre ahead: scale, offset
    vec4 reach;  // x: metres, y: the same in pixels at one metre, z: strength, w: metres of the near plane
    vec4 sun;    // the direction to it; w: metres that are searched that way
} corners;
layout(set = 0, binding = 4) uniform sampler2D depth;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

// What the player holds in first person is drawn small and close to the camera, so it must not shade anything.
const float in_hand = 0.4;  // metres

vec3 place(ivec2 at) {
    ivec2 last = textureSize(depth, 0) - 1;
    float d = texelFetch(depth, clamp(at, ivec2(0), last), 0).r;
    return vec3((vec2(at) + 0.5) * corners.ray.xy + corners.ray.zw, 1) * (corners.reach.w / max(d, 1e-7));
}

// Of the steps from and to the neighbours, the one that stays on the surface.
vec3 slope(vec3 a, vec3 here, vec3 b) { return abs(here.z - a.z) < abs(b.z - here.z) ? here - a : b - here; }

// The share of sunlight that gets past what stands within reach.
float sunlight(vec3 here, vec3 normal, ivec2 at) {
    const int steps = 12;
    if (dot(normal, corners.sun.xyz) <= 0) return 1;
    // Neighbouring pixels search at different distances; the next pass takes their mean.
    float first = float((at.x & 3) * 4 + (at.y & 3)) / 16, hidden = 0;
    vec3 start = here + normal * (0.004 * here.z);
    for (int i = 0; i < steps; ++i) {
        float share = (float(i) + first) / steps;
        vec3 way = start + corners.sun.xyz * (share * corners.sun.w);
        float there = place(ivec2((way.xy / way.z - corners.ray.zw) / corners.ray.xy)).z, behind = way.z - there;
        if (there < in_hand) continue;
        // What is far in front of the ray is probably not thick enough to reach it.
        if (behind > 0.003 * here.z && behind < corners.sun.w) hidden = max(hidden, 1 - share * share);
    }
    return 1 - hidden;
}

void main() {
    ivec2 at = ivec2(gl_FragCoord.xy);
    vec3 here = place(at);
    vec3 right = slope(place(at - ivec2(1, 0)), here, place(at + ivec2(1, 0)));
    vec3 down = slope(place(at - ivec2(0, 1)), here, place(at + ivec2(0, 1)));
    vec3 normal = normalize(cross(down, right));

    // Four by four pixels search in sixteen directions; the next pass takes their mean. Each searches both ways: where
    // the slope is misjudged, as on the thin edge of a post, the errors of both sides cancel out.
    float turn = float((at.x & 3) * 4 + (at.y & 3)) * (3.14159265 / 16);
    float pixels = clamp(corners.reach.y / here.z, 2, 60);
    float hidden = 0;
    for (int i = 0; i < looks / 2; ++i) {
        float angle = turn + float(i) * 2.3999632, far = (float(i) + 0.5) / 4;
        ivec2 aside = ivec2(round(vec2(cos(angle), sin(angle)) * (far * pixels)));
        float rises = -0.12;
        for (int side = -1; side <= 1; side += 2) {
            vec3 there = place(at + side * aside), way = there - here;
            if (there.z < in_hand) continue;
            float d2 = dot(way, way);
            float rise = dot(way, normal) * inversesqrt(max(d2, 1e-8));
            rises += rise * clamp(1 - d2 / (corners.reach.x * corners.reach.x), 0, 1);
        }
        hidden += max(rises, 0);
    }
    float sun = seeks_sun != 0 ? sunlight(here, normal, at) : 1;
    pixel = vec4(clamp(1 - hidden * corners.reach.z * 0.6, 0.3, 1), sun, 0, 1);
}
