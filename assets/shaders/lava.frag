#version 460
#extension GL_GOOGLE_include_directive : require
// The lava of the Forge.
#include "surface.glsl"
#include "pool.glsl"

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
    become_lava(s, read_floor());
    pixel = lit(s);
}
