#version 460
#extension GL_GOOGLE_include_directive : require
// Water of the Lagoon and lava of the Forge. The pattern lives on the room's own floor, so it rides along when the Cube
// turns, and it moves with the match's time, so that one moment always looks the same.
//   custom[0]  the floor's first axis in the thing's own frame; w: metres of the floor's side
//   custom[1]  its second axis; w: metres of one unit of the shore's picture
//   custom[2]  seconds, light of the room, 0 for water and 1 for lava, metres taken off the shore's distance
//   custom[3]  xy: from the thing's origin to the room's, on the floor
// custom_picture holds the distance from the shore.
#include "surface.glsl"

uint mixed(uint x) {
    uint v = x * 747796405u + 2891336453u, w = ((v >> ((v >> 28) + 4u)) ^ v) * 277803737u;
    return (w >> 22) ^ w;
}
uint cell(vec2 at) {
    uvec2 i = uvec2(ivec2(at));
    return mixed((i.x * 0x8da6b343u) ^ (i.y * 0xd8163841u));
}
float corner(vec2 at) { return float(cell(at) >> 8) / 16777216; }

// Smooth noise: its value, then its slope.
vec3 waves_of_noise(vec2 p) {
    vec2 i = floor(p), f = p - i, s = f * f * (3 - 2 * f), ds = 6 * f * (1 - f);
    float a = corner(i), b = corner(i + vec2(1, 0)), c = corner(i + vec2(0, 1)), d = corner(i + vec2(1, 1));
    float k = a - b - c + d;
    return vec3(a + (b - a) * s.x + (c - a) * s.y + k * s.x * s.y, ds * (vec2(b - a, c - a) + k * s.yx));
}

vec2 wave(vec2 p, float time, vec2 towards, float span, float steepness, float phase, float metres) {
    float k = 2 * pi / span, speed = sqrt(9.81 * k) * 0.55;
    vec2 d = normalize(towards);
    return d * (steepness * cos(dot(d, p) * k - speed * time + phase) * smoothstep(2, 6, span / metres));
}

// How far the nearest of the drifting plates' middles is.
float plates(vec2 p, float time) {
    vec2 i = floor(p), f = p - i;
    float nearest = 8;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            vec2 at = vec2(x, y);
            uint h = cell(i + at);
            vec2 turn = vec2(h & 0xFFFFu, h >> 16) / 65536;
            nearest = min(nearest, distance(f, at + 0.5 + 0.32 * sin(0.09 * time + 2 * pi * turn)));
        }
    return nearest;
}

struct Floor {
    vec2 at;                // metres on the room's floor
    vec3 along_u, along_v;  // its axes in the world
    vec3 up;
    float metres;           // that one pixel covers
    float shore;            // metres inside the zone
    float time, light;
};

void become_water(inout Surface s, Floor f) {
    vec2 slope = wave(f.at, f.time, vec2(1, 0.3), 2.3, 0.030, 0, f.metres) +
                 wave(f.at, f.time, vec2(-0.4, 1), 1.4, 0.026, 1.7, f.metres) +
                 wave(f.at, f.time, vec2(0.8, -0.6), 0.9, 0.022, 4.1, f.metres) +
                 wave(f.at, f.time, vec2(-0.9, -0.2), 0.55, 0.018, 2.6, f.metres);
    slope += waves_of_noise(f.at * 1.7 + f.time * vec2(0.11, 0.05)).yz *
             (1.7 * 0.020 * smoothstep(1, 4, 0.6 / f.metres));
    slope += waves_of_noise(f.at * 4.3 - f.time * vec2(0.07, 0.13)).yz *
             (4.3 * 0.006 * smoothstep(1, 4, 0.23 / f.metres));
    slope *= smoothstep(0, 0.6, f.shore);
    vec3 rippled = normalize(f.up - slope.x * f.along_u - slope.y * f.along_v);

    float depth = smoothstep(0, 1.6, f.shore);
    float lace = waves_of_noise(f.at * 2.6 + f.time * vec2(0.05, -0.04)).x;
    float foam = 1 - smoothstep(0.03, 0.16, f.shore + (lace - 0.5) * 0.12);
    if (f.shore < 0.5) {
        float finer = waves_of_noise(f.at * 5.1 - f.time * vec2(0.03, 0.06)).x;
        foam = max(foam, 0.3 * smoothstep(0.68, 0.85, finer) * (1 - smoothstep(0.15, 0.5, f.shore)));
    }
    vec3 colour = mix(vec3(0.006, 0.055, 0.065), vec3(0.002, 0.018, 0.028), depth);
    s.colour = vec4(mix(colour, vec3(0.80, 0.86, 0.86), foam) * mix(0.25, 1, f.light), 1);
    s.metallic = 0;
    float far = 1 - smoothstep(2, 8, 0.9 / f.metres);
    s.roughness = mix(0.09 + 0.16 * far, 0.55, foam);
    s.normal = normalize(mix(rippled, f.up, foam));
    s.emission *= (mix(0.14, 0.045, depth) + 0.30 * foam) * f.light;
}

void become_lava(inout Surface s, Floor f) {
    const float size = 0.85;
    float middle = plates(f.at / size + f.time * vec2(0.010, 0.006), f.time);
    float core = smoothstep(0.1, 2, f.shore), blur = smoothstep(0.08, 0.35, f.metres / size);

    // Islands of crust, none in the hot band along the shore.
    float ragged = waves_of_noise(f.at * 2.7 + vec2(3, 9)).x;
    float radius = mix(0.28, 0.34, core) * smoothstep(0.3, 0.7, f.shore);
    float r = middle + 0.07 * (ragged - 0.5), edge = max(fwidth(r), 0.0001);
    float crust = (1 - smoothstep(radius - edge, radius + edge, r)) * (1 - blur), melt = 1 - crust;

    float channel = smoothstep(0, 0.35, r - radius);
    float flow = waves_of_noise(f.at * 0.9 - f.time * vec2(0.18, 0.11)).x;
    float pulse = 1 + 0.16 * sin(1.6 * f.time + dot(f.at, vec2(0.31, 0.23))) +
                  0.08 * sin(3.7 * f.time + dot(f.at, vec2(-0.17, 0.41)));
    float rim = 1 - smoothstep(0, 0.3, f.shore);
    float near_heat = (0.26 + 0.12 * flow + 0.08 * channel) * mix(0.95, 1.10, core);
    float far = smoothstep(0.012, 0.07, f.metres);
    float heat = (melt * mix(near_heat, 1, max(far, blur)) + 0.35 * rim) * pulse;

    float tone = waves_of_noise(f.at * 3.1).x;
    vec3 rock = vec3(0.016, 0.012, 0.011) * (0.7 + 0.6 * tone);
    s.colour = vec4(mix(rock, vec3(0.45, 0.10, 0.01), melt), 1);
    s.metallic = 0;
    s.roughness = mix(0.82, 0.5, melt);
    s.reflectance = vec3(mix(0.25, 0.5, melt));
    vec2 bump = waves_of_noise(f.at * 2.2 + vec2(7, 3)).yz * (2.2 * 0.05 * crust * smoothstep(1, 4, 0.45 / f.metres));
    s.normal = normalize(f.up - bump.x * f.along_u - bump.y * f.along_v);

    vec3 tint = mix(vec3(1, 0.25, 0.016), vec3(1, 0.40, 0.04), max(max(channel * melt, rim), far));
    float warm = (0.02 + 0.10 * exp(-max(radius - r, 0) * 14) + 0.02 * tone) * crust * pulse;
    float peak = max(max(s.emission.r, s.emission.g), max(s.emission.b, 0.0001));
    s.emission = (tint * heat + vec3(1, 0.12, 0.015) * warm) * peak;
}

void main() {
    Surface s = read_surface();
    // The thing's place is a turn and a move: its rows undo themselves.
    vec3 x = vec3(in_row_x.x, in_row_y.x, in_row_z.x), y = vec3(in_row_x.y, in_row_y.y, in_row_z.y);
    vec3 z = vec3(in_row_x.z, in_row_y.z, in_row_z.z);
    vec3 from_origin = in_position - vec3(in_row_x.w, in_row_y.w, in_row_z.w);
    vec3 own = vec3(dot(x, from_origin), dot(y, from_origin), dot(z, from_origin));

    Floor f;
    f.at = vec2(dot(own, custom[0].xyz), dot(own, custom[1].xyz)) + custom[3].xy;
    f.along_u = normalize(x * custom[0].x + y * custom[0].y + z * custom[0].z);
    f.along_v = normalize(x * custom[1].x + y * custom[1].y + z * custom[1].z);
    f.up = normalize(in_normal);
    f.metres = max(max(length(dFdx(f.at)), length(dFdy(f.at))), 0.0001);
    f.shore = textureLod(custom_picture, f.at / custom[0].w, 0).r * custom[1].w - custom[2].w;
    f.time = custom[2].x;
    f.light = custom[2].y;
    if (custom[2].z < 0.5)
        become_water(s, f);
    else
        become_lava(s, f);
    pixel = lit(s);
}
