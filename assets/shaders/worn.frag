#version 460
#extension GL_GOOGLE_include_directive : require
// Weathered things: stains, vertical grain and a rough skin. The pattern is in the thing's own metres, so that it turns
// with the thing and never stretches.
//   custom[0]  x: how much of it there is, y: how rough the skin is
#include "surface.glsl"
#include "clouds.glsl"

void main() {
    Surface s = read_surface();
    vec3 x = vec3(in_row_x.x, in_row_y.x, in_row_z.x), y = vec3(in_row_x.y, in_row_y.y, in_row_z.y),
         z = vec3(in_row_x.z, in_row_y.z, in_row_z.z);
    vec3 size = vec3(length(x), length(y), length(z));
    vec3 from = in_position - vec3(in_row_x.w, in_row_y.w, in_row_z.w);
    vec3 at = vec3(dot(from, x), dot(from, y), dot(from, z)) / size + size.xzx * 17;  // foot and post alike

    // What is finer than a pixel is faded out.
    float pixel_size = length(fwidth(at));
    vec2 seen = clamp(1.6 - vec2(11.2, 41.6) * pixel_size, 0, 1);
    // The skin's noise is skewed, or its cells would show in grazing light.
    float stains = cloud(at * 0.9), skin = cloud(at * 24 + at.yzx * 13);
    // Horizontal surfaces have their grain along one side; there is none where they turn upwards.
    float flat_ = smoothstep(0.7, 0.97, dot(s.normal, y) / size.y);
    float grained = abs(2 * flat_ - 1);
    float grain = (cloud(at * (flat_ > 0.5 ? vec3(0.8, 7, 9) : vec3(7, 0.8, 7))) - 0.5) * grained;
    float worn = (stains - 0.5) * 0.5 + grain * 0.42 * seen.x + (skin - 0.5) * 0.1 * seen.y;
    s.colour.rgb *= 1 + custom[0].x * worn;
    // Growth on stones ends in a ragged edge: interpolated between corners alone, it would fade like a cloud.
    const vec3 green = vec3(0.66, 0.74, 0.32);
    float grown = 1 - in_colour.a, fine = (skin - 0.5) * seen.y;
    float here = clamp(6 * (grown + 0.8 * grain * seen.x + 0.7 * fine) - 2.5, 0, min(8 * grown, 1));
    s.colour.rgb *= mix(vec3(1), green * (1 + 0.6 * fine), here) / mix(vec3(1), green, grown);
    // Dust and steps wear horizontal surfaces, which would be overexposed below lamps if they were clean. Thin lines
    // keep them sharp from close by.
    float crack = abs(stains - 0.5) / (0.004 + 0.6 * pixel_size);
    float vein = abs(grain) / (0.02 + 5 * pixel_size) + 2 * (1 - grained);
    float trodden = 0.31 + 0.3 * stains - (0.16 * clamp(1.5 - vein, 0, 1) + 0.14 * clamp(1.5 - crack, 0, 1)) * seen.x +
                    0.08 * mix(0.5, skin, seen.y);
    s.colour.rgb *= mix(1, trodden, flat_ * custom[0].x);
    s.roughness = clamp(s.roughness + 0.25 * custom[0].x * (stains - 0.5), 0.1, 1);

    float height = custom[0].y * (grain * 0.02 * seen.x + skin * 0.0025 * seen.y);
    vec3 right = dFdx(in_position), down = dFdy(in_position);
    vec3 a = cross(down, s.normal), b = cross(s.normal, right);
    float area = dot(right, a);
    vec3 rough = abs(area) * s.normal - sign(area) * (dFdx(height) * a + dFdy(height) * b);
    // Skipped where the normal would turn away from the eye, and where the thing is no larger than a pixel.
    float upright = dot(rough, normalize(view.eye.xyz - in_position)), size2 = dot(rough, rough);
    if (upright > 0 && size2 > 1e-20) s.normal = rough * inversesqrt(size2);
    pixel = lit(s);
}
