#version 460
#extension GL_GOOGLE_include_directive : require
// The water of the Lagoon.
#include "surface.glsl"
#include "pool.glsl"

vec2 wave(vec2 p, float time, vec2 towards, float span, float steepness, float phase, float metres) {
    float k = 2 * pi / span, speed = sqrt(9.81 * k) * 0.55;
    vec2 d = normalize(towards);
    return d * (steepness * cos(dot(d, p) * k - speed * time + phase) * smoothstep(2, 6, span / metres));
}

// What the water mirrors where nothing else lights it: the sky, in its waves.
vec3 mirrored_sky(vec3 normal) {
    vec3 eye = normalize(view.eye.xyz - in_position), back = reflect(-eye, normal);
    float grazing = 1 - clamp(dot(normal, eye), 0, 1), grazing2 = grazing * grazing;
    vec3 sky = textureLod(surroundings, turned(view.sky_turn, back) * vec3(1, 1, -1), 1).rgb * view.reflected.rgb;
    return sky * (0.08 + 0.92 * grazing2 * grazing2 * grazing);
}

void become_water(inout Surface s, Floor f) {
    vec3 swell = waves_of_noise(f.at * 1.7 + f.time * vec2(0.11, 0.05));
    vec2 slope = swell.yz * (1.7 * 0.020 * smoothstep(1, 4, 0.6 / f.metres));
    if (is_lit != 0) {
        slope += wave(f.at, f.time, vec2(1, 0.3), 2.3, 0.030, 0, f.metres) +
                 wave(f.at, f.time, vec2(-0.4, 1), 1.4, 0.026, 1.7, f.metres) +
                 wave(f.at, f.time, vec2(0.8, -0.6), 0.9, 0.022, 4.1, f.metres) +
                 wave(f.at, f.time, vec2(-0.9, -0.2), 0.55, 0.018, 2.6, f.metres);
        slope += waves_of_noise(f.at * 4.3 - f.time * vec2(0.07, 0.13)).yz *
                 (4.3 * 0.006 * smoothstep(1, 4, 0.23 / f.metres));
    }
    slope *= smoothstep(0, 0.6, f.shore);
    vec3 rippled = normalize(f.up - slope.x * f.along_u - slope.y * f.along_v);

    float depth = smoothstep(0, 1.6, f.shore);
    float lace = waves_of_noise(f.at * 2.6 + f.time * vec2(0.05, -0.04)).x;
    float foam = 1 - smoothstep(0.03, 0.16, f.shore + (lace - 0.5) * 0.12);
    if (f.shore < 0.5) {
        float finer = waves_of_noise(f.at * 5.1 - f.time * vec2(0.03, 0.06)).x;
        foam = max(foam, 0.3 * smoothstep(0.68, 0.85, finer) * (1 - smoothstep(0.15, 0.5, f.shore)));
    }
    // Caustics: thin bright lines where waves focus the light.
    float width = 0.05 + 2 * f.metres, off = abs(swell.x + 0.5 * lace - 0.75);
    float gathered = (1 - smoothstep(0, width, off)) * (0.05 / width) * smoothstep(0.25, 0.7, lace);
    vec3 colour = mix(vec3(0.006, 0.075, 0.085), vec3(0.002, 0.030, 0.050), depth);
    float light = mix(0.25, 1, f.light);
    s.colour = vec4(mix(colour, vec3(0.80, 0.86, 0.86), foam) * light, 1);
    s.metallic = 0;
    float far = 1 - smoothstep(2, 8, 0.9 / f.metres);
    s.roughness = mix(0.09 + 0.16 * far, 0.55, foam);
    s.normal = normalize(mix(rippled, f.up, foam));
    // It glimmers by itself, most in the dark, or it would look like mud there.
    float own = mix(0.14, 0.045, depth) * mix(5, 1, light) + mix(1, 0.6, light) * gathered;
    s.emission *= (is_lit != 0 ? own : 2.3 * own) + 0.30 * foam;
    if (is_lit == 0) s.emission += mirrored_sky(s.normal) * (1 - foam) / max(in_tint.rgb, 0.05);
}

void main() {
    Surface s = read_surface();
    Floor f = read_floor();
    become_water(s, f);
    end_at_shore(s, f, vec3(0.18, 0.16, 0.10), vec3(0), 0.7);
    pixel = lit(s);
}
