#version 460
#extension GL_GOOGLE_include_directive : require
// The lava of the Forge.
#include "surface.glsl"
#include "pool.glsl"

// How much nearer one of the drifting plates is than the next: 0 in the seam between two.
float from_seam(vec2 p, float time) {
    vec2 i = floor(p), f = p - i;
    float nearest = 8, next = 8;  // squared
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            vec2 at = vec2(x, y);
            uint h = cell(i + at);
            vec2 turn = vec2(h & 0xFFFFu, h >> 16) / 65536;
            vec2 way = at + 0.5 + 0.32 * sin(0.09 * time + 2 * pi * turn) - f;
            float far = dot(way, way);
            next = min(next, max(far, nearest));
            nearest = min(nearest, far);
        }
    return sqrt(next) - sqrt(nearest);
}

void become_lava(inout Surface s, Floor f) {
    const float size = 0.85;
    float seam = from_seam(f.at / size + f.time * vec2(0.010, 0.006), f.time);
    float core = smoothstep(0.1, 2, f.shore), blur = smoothstep(0.08, 0.35, f.metres / size);
    float tone = waves_of_noise(f.at * 3.1).x;

    // Plates of crust up to the seams, none in the hot band along the shore. Here a seam is wide and runs hot, there it
    // has nearly cooled.
    float life = waves_of_noise(f.at * 0.55 + vec2(11, 4) - f.time * vec2(0.03, 0.02)).x;
    float width = mix(0.2, 0.15, core) * (0.1 + 1.5 * life) + 1 - smoothstep(0, 0.34, f.shore);
    float r = width - seam - 0.16 * (tone - 0.5), edge = 1.5 * f.metres;  // how far inside the seam
    float crust = (1 - smoothstep(-edge, edge, r)) * (1 - blur), melt = 1 - crust;

    float channel = smoothstep(0, 0.22, r);
    float flow = waves_of_noise(f.at * 0.9 - f.time * vec2(0.18, 0.11)).x;
    float pulse = 1 + 0.16 * sin(1.6 * f.time + dot(f.at, vec2(0.31, 0.23))) +
                  0.08 * sin(3.7 * f.time + dot(f.at, vec2(-0.17, 0.41)));
    float rim = 1 - smoothstep(0, 0.3, f.shore);
    float near_heat = (0.22 + 0.16 * flow + 0.35 * channel) * (0.4 + 1.2 * life) * mix(0.95, 1.10, core);
    float far = smoothstep(0.012, 0.07, f.metres);
    float heat = (melt * mix(near_heat, 1, max(far, blur)) + 0.35 * rim) * pulse;

    vec3 rock = vec3(0.016, 0.012, 0.011) * (0.7 + 0.6 * tone);
    s.colour = vec4(mix(rock, vec3(0.15, 0.02, 0.002), melt), 1);
    s.metallic = 0;
    s.roughness = mix(0.82, 0.5, melt);
    s.reflectance = vec3(mix(0.25, 0.5, melt));
    vec2 bump = waves_of_noise(f.at * 2.2 + vec2(7, 3)).yz * (2.2 * 0.05 * crust * smoothstep(1, 4, 0.45 / f.metres));
    s.normal = normalize(f.up - bump.x * f.along_u - bump.y * f.along_v);

    vec3 tint = mix(vec3(1, 0.10, 0.006), vec3(1, 0.32, 0.03), max(max(channel * melt, 0.6 * rim), 0.7 * far));
    float warm = (0.02 + 0.10 * exp(14 * min(r, 0)) + 0.02 * tone) * crust * pulse;
    float peak = max(max(s.emission.r, s.emission.g), max(s.emission.b, 0.0001));
    s.emission = (tint * heat + vec3(1, 0.12, 0.015) * warm) * peak;
}

void main() {
    Surface s = read_surface();
    Floor f = read_floor();
    vec3 glow = s.emission.r * vec3(0.16, 0.02, 0.0025);  // of the scorched earth around it
    become_lava(s, f);
    end_at_shore(s, f, vec3(0.0137, 0.0060, 0.0049), glow, 0.9);
    pixel = lit(s);
}
