#version 460
// Screen-space reflections: from each polished surface, a ray is traced through the picture's depth.
layout(set = 0, binding = 0, std140) uniform Mirrors {
    vec4 ray;    // from a pixel to its way from the eye, at one metre ahead: scale, offset
    vec4 reach;  // x: metres, y: metres of the near plane
} mirrors;
layout(set = 0, binding = 4) uniform sampler2D picture;  // alpha: the share that is mirrored
layout(set = 0, binding = 5) uniform sampler2D depth;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

vec3 place(ivec2 at) {
    float d = texelFetch(depth, clamp(at, ivec2(0), textureSize(depth, 0) - 1), 0).r;
    return vec3((vec2(at) + 0.5) * mirrors.ray.xy + mirrors.ray.zw, 1) * (mirrors.reach.y / max(d, 1e-7));
}

// Of the steps from and to the neighbours, the one that stays on the surface.
vec3 slope(vec3 a, vec3 here, vec3 b) { return abs(here.z - a.z) < abs(b.z - here.z) ? here - a : b - here; }

float noise(vec2 at) { return fract(52.9829189 * fract(dot(at, vec2(0.06711056, 0.00583715)))); }

void main() {
    ivec2 at = ivec2(gl_FragCoord.xy), size = textureSize(depth, 0);
    vec4 own = texelFetch(picture, at, 0);
    vec3 here = place(at);
    vec3 right = slope(place(at - ivec2(1, 0)), here, place(at + ivec2(1, 0)));
    vec3 down = slope(place(at - ivec2(0, 1)), here, place(at + ivec2(0, 1)));
    vec3 normal = normalize(cross(down, right));
    vec3 way = reflect(normalize(here), normal);
    vec3 start = here + normal * (0.002 * here.z);

    const int steps = 40;
    float first = noise(gl_FragCoord.xy), share = 0, before = 0;
    vec3 seen = vec3(0);
    for (int i = 0; i < steps && share == 0; ++i) {
        // Close by the steps are short.
        float along = (float(i) + first) / steps, far = mirrors.reach.x * along * along;
        vec3 p = start + way * far;
        vec2 to = (p.xy / p.z - mirrors.ray.zw) / mirrors.ray.xy;
        ivec2 there = ivec2(to);
        // Its own pixel is flat only on average, and would hide the ray's first steps.
        bool inside = p.z > mirrors.reach.y && distance(to, vec2(at) + 0.5) > 2 && all(greaterThanEqual(to, vec2(0))) && all(lessThan(there, size));
        float behind = p.z - place(there).z;
        // What is far in front of the ray is probably not thick enough to reach it.
        if (inside && behind > 0 && behind < (far - before) * 1.5 + 0.02 * p.z) {
            vec2 edge = min(to, vec2(size) - to) / (vec2(size) * 0.1);
            // The picture doesn't show the back sides that a ray towards the eye would hit.
            share = max(clamp(min(edge.x, edge.y), 0, 1) * (1 - along * along) * clamp(way.z * 4, 0, 1), 0.001);
            seen = texelFetch(picture, there, 0).rgb;
        }
        before = far;
    }
    bool sky = texelFetch(depth, at, 0).r == 0;
    pixel = vec4(mix(own.rgb, seen, sky ? 0 : own.a * share), 1);
}
