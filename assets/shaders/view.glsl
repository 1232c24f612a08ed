// The uniforms of all shaders that draw a camera's picture. Light is already exposed: 1 is white.
#extension GL_GOOGLE_include_directive : require

struct Cascade {
    vec4 scale;   // from the sun's axes to the shadow map: x, y, depth; w: metres of one texel
    vec4 offset;  // w: metres from the eye where the next cascade takes over
};

layout(set = 0, binding = 0, std140) uniform View {
    mat4 clip_from_world;
    vec4 eye;    // w: seconds
    vec4 lower_right;  // the direction to the lower right in the plane of the picture
    vec4 sun_towards;
    vec4 sun_light;  // w: how broad it is at least, see `reflected`
    vec4 sun_x, sun_y;      // the axes of its shadow map
    vec4 shadow_map;        // x: texels that a surface is moved along its normal; y: cosine where lamps cast no
                            // more shadows; zw: size of a texel
    Cascade cascades[4];
    vec4 ambient[9];        // second-order harmonics
    vec4 reflected;         // rgb: what the surroundings' picture is multiplied by, w: its mips
    vec4 sky_turn;          // from the world to the sky's picture, as a quaternion
    vec4 fog;               // rgb; w: density
    vec4 fog_start;         // x: metres; zw: size of a pixel of the picture
    vec4 lamp_tiles;        // xy: tiles in a pixel; zw: slice = log2(metres) * z + w
    ivec4 lamp_counts;      // tile columns, words of a mask, tiles of a slice, slices
    mat4 spot_shadows[8];   // from the world to texels of the shadow map
} view;

// Two packed vectors a lamp, because fetching them is the slowest part of lamps on software cards:
// position; 1 / range and radius as halves | red and green; blue and the number of the shadow; the spot's direction on an
// octahedron; the scale and offset of its cosine.
layout(set = 0, binding = 1, std140) uniform Lamps { uvec4 words[2048]; } lamps;
// One bit for each lamp, for every tile of the picture in every slice of depth.
layout(set = 0, binding = 2, std140) uniform LampMasks { uvec4 words[4096]; } lamp_masks;

layout(set = 1, binding = 10, std140) uniform Material {
    vec4 base_colour;
    vec4 emission;  // w: alpha cut-off
    vec4 look;      // roughness, metallic, reflectance
    vec4 uv_x, uv_y;
} material;

layout(set = 0, binding = 4) uniform sampler2DShadow shadow_map;
layout(set = 0, binding = 5) uniform samplerCube surroundings;
layout(set = 0, binding = 6) uniform sampler2D corners;  // red: ambient occlusion, green: contact shadows

vec3 turned(vec4 q, vec3 v) {
    vec3 t = 2 * cross(q.xyz, v);
    return v + q.w * t + cross(q.xyz, t);
}
