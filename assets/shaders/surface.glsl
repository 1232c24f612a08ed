// The fragment stage of the standard material. The game's own stages change the surface between `read_surface` and
// `lit`.
#include "view.glsl"

// Software cards run both sides of every branch, so what a material or a frame doesn't need is compiled out.
layout(constant_id = 1) const int pictures = 0;  // bits: base, emission, metallic-roughness, normal, occlusion
layout(constant_id = 2) const int alpha_mode = 0;  // opaque, mask, blend, add
layout(constant_id = 3) const int is_lit = 1;
layout(constant_id = 4) const int two_sided = 0;
layout(constant_id = 6) const int sun_cascades = 0;
layout(constant_id = 7) const int foggy = 0;
layout(constant_id = 8) const int mirrors_surroundings = 0;  // 2: as if the sky were dark, without sampling it
layout(constant_id = 10) const int shades_corners = 0;
layout(constant_id = 13) const int mirrors = 0;  // alpha becomes the share that the pixel mirrors
layout(constant_id = 9) const int spots = 0;  // 1: some lamps are spots, 2: some of them cast shadows
layout(constant_id = 15) const int joined_lamps = 0;  // into one light that is the same all over the thing
layout(constant_id = 17) const int even = 0;  // the vertex stage has worked out the colours
// Writes 1, whether it is lit, and a count of lamps instead of light: 1: all that are listed, 2: those that reach it.
layout(constant_id = 14) const int counts = 0;

layout(set = 1, binding = 11, std140) uniform Custom { vec4 custom[8]; };

layout(set = 1, binding = 12) uniform sampler2D base_picture;
layout(set = 1, binding = 13) uniform sampler2D emission_picture;
layout(set = 1, binding = 14) uniform sampler2D metallic_roughness_picture;
layout(set = 1, binding = 15) uniform sampler2D normal_picture;
layout(set = 1, binding = 16) uniform sampler2D occlusion_picture;
layout(set = 1, binding = 17) uniform sampler2D custom_picture;

layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in vec4 in_colour;
layout(location = 3) in vec4 in_uv;
layout(location = 4) in vec4 in_tangent;
layout(location = 5) in flat vec4 in_tint;  // of this thing alone
layout(location = 6) in flat vec4 in_row_x;
layout(location = 7) in flat vec4 in_row_y;
layout(location = 8) in flat vec4 in_row_z;
layout(location = 9) in flat float in_shadowed;
layout(location = 10) in flat vec4 in_lamps;      // the direction of the joined lamps; w: how broad their light is
layout(location = 11) in flat vec4 in_lamplight;  // w: the share of it that is ambient

layout(location = 0) out vec4 pixel;

const float pi = 3.14159265;

struct Surface {
    vec4 colour;
    vec3 emission;
    vec3 normal;
    float roughness, metallic, occlusion;
    vec3 reflectance;
};

// Interleaved gradient noise.
float noise(vec2 at) { return fract(52.9829189 * fract(dot(at, vec2(0.06711056, 0.00583715)))); }

vec2 picture_uv() {
    vec3 at = vec3(in_uv.xy, 1);
    return vec2(dot(material.uv_x.xyz, at), dot(material.uv_y.xyz, at));
}

// A stage that samples its pictures in its own way defines LOOKS_UP and this function.
vec4 look_up(sampler2D picture)
#ifdef LOOKS_UP
    ;
#else
{ return texture(picture, picture_uv()); }
#endif

vec3 surface_normal() {
    vec3 n = normalize(in_normal);
    if ((pictures & 8) != 0) {
        vec3 t = normalize(in_tangent.xyz - n * dot(n, in_tangent.xyz));
        vec3 bump = look_up(normal_picture).xyz * 2 - 1;
        n = normalize(t * bump.x + cross(n, t) * in_tangent.w * bump.y + n * bump.z);
    }
    return two_sided != 0 && !gl_FrontFacing ? -n : n;
}

Surface read_surface() {
    Surface s;
    s.colour = even != 0 ? in_colour : material.base_colour * in_colour;
    if ((pictures & 1) != 0) s.colour *= look_up(base_picture);
    if (alpha_mode == 1 && s.colour.a < material.emission.w) discard;
    if (alpha_mode < 2 && even == 0) s.colour.a = 1;
    s.emission = even != 0 ? vec3(0) : material.emission.rgb;
    if ((pictures & 2) != 0) s.emission *= look_up(emission_picture).rgb;
    s.roughness = material.look.x;
    s.metallic = material.look.y;
    if ((pictures & 4) != 0) {
        vec4 look = look_up(metallic_roughness_picture);
        s.roughness *= look.g;
        s.metallic *= look.b;
    }
    s.occlusion = (pictures & 16) != 0 ? look_up(occlusion_picture).r : 1;
    s.reflectance = vec3(material.look.z);
    s.normal = surface_normal();
    return s;
}

// The ambient light on a surface that faces along `n`, from its whole hemisphere.
vec3 ambient_towards(vec3 n) {
    vec3 light = view.ambient[0].rgb + view.ambient[1].rgb * n.y + view.ambient[2].rgb * n.z +
                 view.ambient[3].rgb * n.x + view.ambient[4].rgb * (n.x * n.y) + view.ambient[5].rgb * (n.y * n.z) +
                 view.ambient[6].rgb * (3 * n.z * n.z - 1) + view.ambient[7].rgb * (n.x * n.z) +
                 view.ambient[8].rgb * (n.x * n.x - n.y * n.y);
    return max(light, 0);
}

// The share of light that arrives at a place of the shadow map, with soft edges: a 3 x 3 tent filter from four samples.
float unshadowed(vec3 map) {
    vec2 base = floor(map.xy + 0.5);
    vec2 part = map.xy + 0.5 - base;
    vec2 w0 = 3 - 2 * part, w1 = 1 + 2 * part;
    vec2 p0 = (base - 1.5 + (2 - part) / w0) * view.shadow_map.zw, p1 = (base + 0.5 + part / w1) * view.shadow_map.zw;
    float sum = w0.x * w0.y * texture(shadow_map, vec3(p0, map.z));
    sum += w1.x * w0.y * texture(shadow_map, vec3(p1.x, p0.y, map.z));
    sum += w0.x * w1.y * texture(shadow_map, vec3(p0.x, p1.y, map.z));
    sum += w1.x * w1.y * texture(shadow_map, vec3(p1, map.z));
    return sum / 16;
}

float sunlit(vec3 position, vec3 normal, float metres) {
    Cascade c = view.cascades[0];
    // Cascades blend into each other by dithering, so that only one is sampled.
    float at = metres * (1 + 0.15 * noise(gl_FragCoord.xy));
    for (int i = 1; i < sun_cascades; ++i)
        if (at > view.cascades[i - 1].offset.w) c = view.cascades[i];
    vec3 p = position + normal * (c.scale.w * view.shadow_map.x);
    vec3 map = vec3(dot(view.sun_x.xyz, p), dot(view.sun_y.xyz, p), dot(view.sun_towards.xyz, p));
    float arriving = unshadowed(map * c.scale.xyz + c.offset.xyz);
    return at > view.cascades[max(sun_cascades - 1, 0)].offset.w ? 1 : arriving;
}

// `ahead`: the cosine of the angle between the spot's axis and the way to the place.
float spotlit(int spot, float ahead, vec3 position, vec3 normal) {
    float aside = clamp((view.shadow_map.y - ahead) * 20 + 1, 0, 1);
    vec4 map = view.spot_shadows[max(spot, 0)] * vec4(position + normal * 0.05, 1);
    return spot < 0 || aside == 1 ? 1 : max(unshadowed(map.xyz / map.w), aside);
}

// Half the sun's radius over its distance. A stage that must not mirror the sun as a disc defines a greater one.
#ifndef SUN_BREADTH
#define SUN_BREADTH 0.0025
#endif

struct Shading {
    vec3 normal, eye;
    vec3 diffuse, mirror;  // the share of light that is scattered, and mirrored head-on
    float flat_mirror;     // the share that is mirrored at the flattest angle
    float alpha, k;        // of the highlight's width
    float upright;         // how much the surface faces the eye; below 0 from behind
    float facing, grains;  // the same, kept above 0, and the masking term of its microfacets
};

// `breadth`: half the light's radius over its distance. A ball of light is mirrored as a ball.
// Software cards are slow at roots and divisions, so the half vector between light and eye is never normalized:
// `across` is the squared length of their sum.
vec3 reflected(Shading s, vec3 towards, vec3 light, float breadth) {
    float slope = dot(s.normal, towards), falling = clamp(slope, 0, 1);
    float across = max(2 + 2 * dot(towards, s.eye), 1e-4), along = max(slope + s.upright, 0);
    float wide = min(s.alpha + breadth, 1);
    float spread = along * along * (wide * wide - 1) + across;
    // The GGX distribution × the visibility of microfacets, × pi because `light` is what a white wall scatters.
    float narrow = s.alpha * across;
    float highlight = narrow * narrow / (4 * spread * spread * (falling * (1 - s.k) + s.k) * s.grains);
    float grazing = 1 - 0.5 * sqrt(across);
    float grazing2 = grazing * grazing;
    vec3 mirror = s.mirror + (s.flat_mirror - s.mirror) * (grazing2 * grazing2 * grazing);
    return (s.diffuse + mirror * highlight) * light * falling;
}

vec3 octahedral(uint packed) {
    vec2 p = unpackSnorm2x16(packed);
    vec3 n = vec3(p, 1 - abs(p.x) - abs(p.y));
    float under = max(-n.z, 0);
    n.xy -= sign(n.xy) * under;
    return normalize(n);
}

int lamps_counted = 0;

uint lamp_word(int i) { return lamp_masks.words[i >> 2][i & 3]; }

vec3 lamplight(Shading s, vec3 position, float metres) {
    vec3 sum = vec3(0);
    ivec2 tile = ivec2(gl_FragCoord.xy * view.lamp_tiles.xy);
    int slice = clamp(int(log2(metres) * view.lamp_tiles.z + view.lamp_tiles.w), 0, view.lamp_counts.w - 1);
    int mask = (slice * view.lamp_counts.z + tile.y * view.lamp_counts.x + tile.x) * view.lamp_counts.y;
    for (int i = 0; i < view.lamp_counts.y; ++i) {
        uint near = lamp_word(mask + i);
        while (near != 0) {
            int lamp = (i * 32 + findLSB(near)) * 2;
            near &= near - 1;
            if (counts == 1) ++lamps_counted;
            uvec4 place = lamps.words[lamp];
            vec2 range_radius = unpackHalf2x16(place.w);
            vec3 way = uintBitsToFloat(place.xyz) - position;
            float d2 = dot(way, way);
            float share = d2 * range_radius.x * range_radius.x;
            if (share >= 1 || dot(s.normal, way) <= 0) continue;
            float edge = clamp(1 - share * share, 0, 1);
            float strength = edge * edge / max(d2, range_radius.y * range_radius.y);
            float per_metre = inversesqrt(max(d2, 1e-8));
            vec3 towards = way * per_metre;
            vec2 blue_shadow = unpackHalf2x16(lamps.words[lamp + 1].y);
            float ahead = 1;
            if (spots != 0) {
                vec2 cone = unpackHalf2x16(lamps.words[lamp + 1].w);
                ahead = dot(octahedral(lamps.words[lamp + 1].z), towards);
                float inside = clamp(ahead * cone.x + cone.y, 0, 1);
                strength *= inside * inside;
            }
            if (strength == 0) continue;
            if (counts == 2) ++lamps_counted;
            if (spots > 1)
                strength *= max(spotlit(int(blue_shadow.y), ahead, position, s.normal), 1 - in_shadowed);
            sum += reflected(s, towards, vec3(unpackHalf2x16(lamps.words[lamp + 1].x), blue_shadow.x) * strength,
                             0.5 * range_radius.y * per_metre);
        }
    }
    return sum;
}

vec4 lit(Surface surface) {
    if (even == 0) {
        surface.colour *= in_tint;
        surface.emission *= in_tint.rgb;
    }
    // At an edge, some samples lie outside the triangle, where colours may become negative.
    vec3 colour = max(surface.colour.rgb, 0);
    float metres = 1 / gl_FragCoord.w;
    if (is_lit != 0) {
        Shading s;
        s.normal = surface.normal;
        s.eye = normalize(view.eye.xyz - in_position);
        s.upright = dot(s.normal, s.eye);
        s.facing = clamp(s.upright, 0.0001, 1);
        float rough = clamp(surface.roughness, 0.045, 1);
        float alpha = rough * rough;
        s.alpha = alpha;
        s.k = alpha * 0.5;
        s.grains = s.facing * (1 - s.k) + s.k;
        s.diffuse = colour * (1 - surface.metallic);
        s.mirror = mix(0.16 * surface.reflectance * surface.reflectance, colour, surface.metallic);
        s.flat_mirror = any(greaterThan(s.mirror, vec3(0))) ? 1 : 0;

        float arriving = 1;
        if (sun_cascades != 0)
            arriving = max(sunlit(in_position, s.normal, metres), 1 - in_shadowed);
        vec2 open_share = vec2(1);
        if (shades_corners != 0) open_share = texture(corners, gl_FragCoord.xy * view.fog_start.zw).rg;
        // Corners reflect light in their own colour.
        vec3 open = vec3(1);
        if (shades_corners != 0) open = open_share.r / (1 - min(colour, 0.9) * (1 - open_share.r));
        arriving *= max(open_share.g, 1 - in_shadowed);
        vec3 light = reflected(s, view.sun_towards.xyz, view.sun_light.rgb * arriving,
                               max(SUN_BREADTH, view.sun_light.w));
        // Lamps cast few shadows, so corners and the ground under things are shaded from them as well.
        if (joined_lamps != 0)
            light += (reflected(s, in_lamps.xyz, in_lamplight.rgb, in_lamps.w) +
                      s.diffuse * in_lamplight.rgb * in_lamplight.w) * open;
        else
            light += lamplight(s, in_position, metres) * open;

        vec3 back = reflect(-s.eye, s.normal);
        // Without the second-order terms: a reflection of the whole sky has no edges.
        vec3 around = max(view.ambient[0].rgb + view.ambient[1].rgb * back.y + view.ambient[2].rgb * back.z +
                              view.ambient[3].rgb * back.x, 0);
        // Things around it are mirrored, too, so a dark sky doesn't make metal black.
        if (mirrors_surroundings == 2) around *= 0.4;
        if (mirrors_surroundings == 1)
            around = max(around * 0.4, textureLod(surroundings, turned(view.sky_turn, back) * vec3(1, 1, -1),
                                            sqrt(rough) * view.reflected.w).rgb * view.reflected.rgb);
        // A fitted approximation of the environment BRDF: the mirrored share over all directions.
        vec4 r = rough * vec4(-1, -0.0275, -0.572, 0.022) + vec4(1, 0.0425, 1.04, -0.04);
        float a = min(r.x * r.x, exp2(-9.28 * s.facing)) * r.x + r.y;
        vec2 share = vec2(-1.04, 1.04) * a + r.zw;
        light += (s.diffuse * ambient_towards(s.normal) + (s.mirror * share.x + share.y) * around) * (surface.occlusion * open);
        colour = light;
        if (mirrors != 0) {
            float grazing = 1 - s.facing, grazing2 = grazing * grazing;
            vec3 mirror = s.mirror + (1 - s.mirror) * (grazing2 * grazing2 * grazing);
            surface.colour.a = max(mirror.r, max(mirror.g, mirror.b)) * (1 - smoothstep(0.1, 0.5, rough));
        }
    }
    if (counts != 0) return vec4(1, is_lit, lamps_counted, 1);
    if (mirrors != 0 && is_lit == 0) surface.colour.a = 0;
    colour += surface.emission;
    if (foggy != 0) {
        float clear = exp2(-view.fog.w * max(metres - view.fog_start.x, 0));
        colour = alpha_mode == 3 ? colour * clear : mix(view.fog.rgb, colour, clear);
    }
    return vec4(colour, surface.colour.a);
}
