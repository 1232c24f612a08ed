#version 460
#extension GL_GOOGLE_include_directive : require
// Figures stand out from whatever is behind them by a rim light, which gets stronger with distance.
// custom[0]: an additional rim light in this colour, narrower from near; black surfaces get none.
// custom[1]: up, and the height of the water's surface along it. Below that, little but water is visible.
// custom[2]: x: how hot the figure is, y: the height of the floor along custom[1]. The heat comes from below.
// custom[3]: the colour of the water, and how much of the figure it hides.
#include "surface.glsl"

void main() {
    Surface s = read_surface();
    vec3 to_eye = view.eye.xyz - in_position;
    float away2 = dot(to_eye, to_eye), per_metre = inversesqrt(away2), away = away2 * per_metre;
    float across = max(1 - abs(dot(s.normal, to_eye * per_metre)), 0);  // rounding may make it negative
    float far = clamp(away / 30, 0, 1);
    float wide = across * across * across, thin = wide * wide, rim = wide;

    // Without lamps, light comes from everywhere, and figures would look flat. So more of it comes from the upper left
    // of the picture, wherever the camera looks.
    float side = max(1 - 1.5 * dot(s.normal, view.lower_right.xyz), 0.2);
    s.occlusion *= side;
    rim *= 0.3 + 0.7 * side;
    s.emission += (s.colour.rgb + 0.03) * (mix(0.04, 0.16, far) + rim * mix(0.3, 0.9, far));
    s.emission += custom[0].rgb * (mix(thin, wide, far) * min(100 * s.colour.b, 1));

    // Not in a branch: software cards would recompile the shader whenever a figure moves.
    float height = dot(in_position, custom[1].xyz), hot = custom[2].x;
    float low = clamp(1 - (height - custom[2].y) / 1.8, 0, 1);
    s.colour.rgb *= 1 - 0.7 * hot * low;
    vec3 embers = mix(vec3(0.04, 0.002, 0), vec3(0.95, 0.2, 0.008), low * low);
    s.emission += hot * embers * (0.15 + 0.85 * (1 - across) * (1 - across));

    float under = smoothstep(0, 0.05, custom[1].w - height), foam = 4 * under * (1 - under);
    float hidden = custom[3].w * under;
    s.colour.rgb = mix(s.colour.rgb, custom[3].rgb, hidden) + 0.6 * foam;
    s.emission = mix(s.emission, 0.45 * custom[3].rgb, hidden);
    s.normal = normalize(mix(s.normal, custom[1].xyz, hidden));
    s.roughness = mix(s.roughness, 0.8, hidden);
    pixel = lit(s);
}
