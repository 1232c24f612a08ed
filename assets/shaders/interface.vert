#version 460
// Boxes, letters and pictures of the interface, one instance each; pixels count from the top left.
layout(location = 0) in vec4 in_place;    // middle, half size
layout(location = 1) in vec3 in_form;     // cosine and sine of its turn, corner
layout(location = 2) in vec4 in_border;   // of a box: left, top, right, bottom; else the part of the picture
layout(location = 3) in vec4 in_cut;      // nothing shows outside
layout(location = 4) in uvec4 in_colours;  // fill, edge: a byte each for red, green, blue and alpha
layout(location = 5) in vec2 in_screen;   // its size
layout(location = 0) out vec2 out_at;     // from the middle
layout(location = 1) out vec2 out_uv;
layout(location = 2) out flat vec3 out_size;  // half size, corner
layout(location = 3) out flat vec4 out_border;
layout(location = 4) out flat vec4 out_cut;
layout(location = 5) out flat vec4 out_fill;
layout(location = 6) out flat vec4 out_edge;

void main() {
    // Two triangles of the four corners.
    int number = gl_VertexIndex < 3 ? gl_VertexIndex : 6 - gl_VertexIndex;
    vec2 corner = vec2(number & 1, number >> 1) * 2 - 1;
    // A slanted edge needs another pixel to fade out.
    vec2 at = corner * (in_place.zw + (in_form.y != 0 ? 1 : 0));
    out_at = at;
    out_uv = mix(in_border.xy, in_border.zw, at / max(in_place.zw, vec2(0.01)) * 0.5 + 0.5);
    out_size = vec3(in_place.zw, in_form.z);
    out_border = in_border;
    out_cut = in_cut;
    out_fill = unpackUnorm4x8(in_colours.x);
    out_edge = unpackUnorm4x8(in_colours.y);
    vec2 pixel = in_place.xy + vec2(at.x * in_form.x - at.y * in_form.y, at.x * in_form.y + at.y * in_form.x);
    gl_Position = vec4(pixel / in_screen * 2 - 1, 0, 1);
}
