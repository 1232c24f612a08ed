#version 460
// Software cards run all sides of a branch, so each kind has a pipeline of its own.
layout(constant_id = 0) const int kind = 0;
const int box = 0, letter = 1;  // else a picture
layout(set = 1, binding = 12) uniform sampler2D letters;
layout(set = 1, binding = 13) uniform sampler2D picture;
layout(location = 0) in vec2 in_at;
layout(location = 1) in vec2 in_uv;
layout(location = 2) in flat vec3 in_size;
layout(location = 3) in flat vec4 in_border;
layout(location = 4) in flat vec4 in_cut;
layout(location = 5) in flat vec4 in_fill;
layout(location = 6) in flat vec4 in_edge;
layout(location = 0) out vec4 pixel;  // already encoded for the screen, with premultiplied alpha

// How much of a pixel a rounded rectangle covers.
float cover(vec2 at, vec2 half_size, float corner) {
    vec2 beyond = abs(at) - half_size + corner;
    return clamp(0.5 + corner - length(max(beyond, 0)) - min(max(beyond.x, beyond.y), 0), 0, 1);
}

vec4 mixed_in(vec4 colour) { return vec4(colour.rgb * colour.a, colour.a); }

void main() {
    // No discard: next to discarded pixels, a picture could be sampled at any of its mip levels.
    vec2 at = gl_FragCoord.xy;
    float shown = any(lessThan(at, in_cut.xy)) || any(greaterThan(at, in_cut.zw)) ? 0 : 1;
    if (kind == letter) {
        pixel = mixed_in(in_fill) * texture(letters, in_uv).r * shown;
        return;
    }
    vec4 colour = mixed_in(in_fill);
    float corner = min(in_size.z, min(in_size.x, in_size.y));
    if (kind == box) {
        vec2 inner = in_size.xy - (in_border.xy + in_border.zw) * 0.5;
        float inside = cover(in_at - (in_border.xy - in_border.zw) * 0.5, inner,
                             max(corner - max(in_border.x, in_border.y), 0));
        vec4 edge = mixed_in(in_edge);
        colour = mix(edge + colour * (1 - edge.a), colour, inside);
    } else {
        vec4 seen = texture(picture, in_uv);
        seen.rgb = mix(seen.rgb * 12.92, 1.055 * pow(max(seen.rgb, 0), vec3(1 / 2.4)) - 0.055,
                       greaterThan(seen.rgb, vec3(0.0031308)));
        colour = mixed_in(seen * in_fill);
    }
    pixel = colour * cover(in_at, in_size.xy, corner) * shown;
}
