// Pools of water and lava. The pattern lies on the room's own floor, so it rides along when the Cube turns, and it moves
// with the match's time, so that one moment always looks the same.
//   custom[0]  the floor's first axis in the thing's own frame; w: metres of the floor's side
//   custom[1]  its second axis; w: metres of one unit of the shore's picture
//   custom[2]  seconds, light of the room, metres taken off the shore's distance
//   custom[3]  xy: from the thing's origin to the room's, on the floor
// custom_picture holds the distance from the shore.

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

// Interpolated here, because software cards interpolate such a picture in coarse steps, which make the shore jagged.
float from_shore(vec2 at) {
    vec2 size = vec2(textureSize(custom_picture, 0)), p = at * size - 0.5, f = fract(p);
    vec4 near = textureGather(custom_picture, (floor(p) + 1) / size);
    return mix(mix(near.w, near.z, f.x), mix(near.x, near.y, f.x), f.y);
}

struct Floor {
    vec2 at;                // metres on the room's floor
    vec3 along_u, along_v;  // its axes in the world
    vec3 up;
    float metres;           // that one pixel covers
    float shore;            // metres inside the zone
    float time, light;
};

Floor read_floor() {
    // The thing is only rotated and moved, so the transpose of its rotation is the inverse.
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
    f.shore = from_shore(f.at / custom[0].w) * custom[1].w - custom[2].z;
    f.time = custom[2].x;
    f.light = custom[2].y;
    return f;
}

// The mesh reaches a little beyond the shore, and into corners; it is cut off there, so that the ground shows. The
// transition is `bank`.
void end_at_shore(inout Surface s, Floor f, vec3 bank, vec3 glow, float roughness) {
    if (f.shore < -f.metres) discard;
    float dry = 1 - smoothstep(-f.metres, f.metres, f.shore);
    s.colour.rgb = mix(s.colour.rgb, bank, dry);
    s.emission = mix(s.emission, glow, dry);
    s.roughness = mix(s.roughness, roughness, dry);
    s.reflectance = mix(s.reflectance, vec3(0.5), dry);
    s.normal = normalize(mix(s.normal, f.up, dry));
}
