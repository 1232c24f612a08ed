#version 460
#extension GL_GOOGLE_include_directive : require
// Amber crystals: every facet has a shade of its own, and the edges between facets catch the light. The mesh says how
// far three edges around a place are (colour.rgb), how sharp each is (colour.a, uv.zw), how high on the crystal the
// place lies (uv.x) and the facet's number (uv.y).
#include "surface.glsl"

// The edges are bevelled: there the surface leans towards the next facet, as far as `line` says.
vec3 leaning(vec3 normal, out float line) {
    vec3 x = dFdx(in_colour.rgb), y = dFdy(in_colour.rgb), wide = max(abs(x) + abs(y), 1e-6);
    vec3 sharpness = vec3(in_colour.a, in_uv.zw);
    vec3 lines = sharpness * (1 - smoothstep(0.2, 1.4, in_colour.rgb / wide));
    line = max(lines.r, max(lines.g, lines.b));
    vec3 right = dFdx(in_position), down = dFdy(in_position);
    vec3 inwards = cross(down, normal) * dot(lines, x / wide) + cross(normal, right) * dot(lines, y / wide);
    inwards *= line * sign(dot(cross(right, down), normal)) * inversesqrt(max(dot(inwards, inwards), 1e-12));
    return normalize(normal - 0.8 * inwards);
}

// Planes inside the crystal that divide it into lighter and darker pieces; `at` in metres.
float pieces(vec3 at) {
    vec3 p = vec3(dot(at, vec3(1.5, 0.5, 0.3)), dot(at, vec3(-0.7, 0.6, 1.2)), dot(at, vec3(-0.5, 0.9, -1.1)));
    vec3 i = floor(p), soft = clamp(fwidth(p) * 1.5, 0.001, 1);
    vec3 next = smoothstep(1 - soft, vec3(1), p - i);
    vec3 tones = mix(fract(i * 0.618), fract((i + 1) * 0.618), next);
    return dot(tones, vec3(1.0 / 3));
}

void main() {
    Surface s = read_surface();
    float line;
    vec3 leaning_normal = leaning(s.normal, line);
    float height = clamp(in_uv.x, 0, 1), shade = in_uv.y;

    // The far sides, refracted by the near ones, become lighter or darker as the viewer walks around the crystal.
    vec3 eye = normalize(view.eye.xyz - in_position), way = refract(-eye, s.normal, 0.62);
    vec3 x = vec3(in_row_x.x, in_row_y.x, in_row_z.x), y = vec3(in_row_x.y, in_row_y.y, in_row_z.y);
    vec3 z = vec3(in_row_x.z, in_row_y.z, in_row_z.z);
    vec3 own = vec3(dot(x, way), dot(y, way), dot(z, way));
    vec3 sides = fract(normalize(own) * vec3(1.9, 1.3, 2.1) + shade * vec3(3.1, 1.7, 2.3) + height * 0.35);
    vec3 far = smoothstep(0.46, 0.52, sides) * (1.1 - sides);
    float inner = 0.2 + 1.0 * far.x + 0.7 * far.y + 0.6 * far.z;

    // Close by, a single face may fill the picture: what lies at two depths behind it shifts as the viewer moves.
    vec3 from_origin = in_position - vec3(in_row_x.w, in_row_y.w, in_row_z.w);
    mat3 turned = transpose(mat3(normalize(x), normalize(y), normalize(z)));
    vec3 at = turned * from_origin + 5 * shade, deeper = turned * way;
    float clear = 4 * pieces(2 * (at + 0.3 * deeper)) * pieces(0.8 * (at + 1.2 * deeper));
    clear = mix(clear, 1, 0.55 + 0.3 * smoothstep(2, 9, distance(view.eye.xyz, in_position)));
    inner *= clear * clear;

    // Deep honey on the lower half, clear gold at the tip; brightest where the eye looks through most of it.
    vec3 amber = mix(vec3(0.36, 0.06, 0.004), vec3(1.0, 0.52, 0.09), smoothstep(0.45, 1, height));
    float across = 1 - abs(dot(s.normal, eye));
    amber *= (0.6 + 0.6 * shade) * (0.4 + 0.6 * clear);
    s.colour = vec4(amber * (0.1 + 0.4 * inner), 1);
    vec3 glow = material.emission.rgb;
    s.emission = glow * amber * (inner * (0.16 + 0.34 * height) + 0.45 * across * across * across);
    s.normal = leaning_normal;
    s.roughness = mix(0.05 + 0.11 * shade, 0.35, line);
    pixel = lit(s);
}
