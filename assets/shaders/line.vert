#version 460
// A line as a strip of even width on the screen.
layout(set = 0, binding = 0, std140) uniform Lines {
    mat4 clip_from_world;
    vec4 pixels;  // of the picture; z: metres of the near plane
} lines;
layout(location = 0) in vec3 in_from;
layout(location = 1) in vec3 in_to;
layout(location = 2) in vec4 in_colour;
layout(location = 3) in vec4 in_width;
layout(location = 0) out vec4 out_colour;
layout(location = 1) out vec2 out_across;  // pixels from the middle, and where the edge is

void main() {
    vec4 a = lines.clip_from_world * vec4(in_from, 1), b = lines.clip_from_world * vec4(in_to, 1);
    // What lies behind the eye is clipped at the near plane.
    float near = lines.pixels.z;
    if (a.w < near && b.w > near) a = mix(a, b, (near - a.w) / (b.w - a.w));
    if (b.w < near && a.w > near) b = mix(b, a, (near - b.w) / (a.w - b.w));
    vec2 start = a.xy / a.w * lines.pixels.xy * 0.5, end = b.xy / b.w * lines.pixels.xy * 0.5;
    vec2 way = end - start;
    way = dot(way, way) > 0 ? normalize(way) : vec2(1, 0);
    // Two triangles of the four corners.
    int number = gl_VertexIndex < 3 ? gl_VertexIndex : 6 - gl_VertexIndex;
    float side = float(number & 1) * 2 - 1, half_width = in_width.x * 0.5 + 0.5;
    vec4 corner = number < 2 ? a : b;
    corner.xy += vec2(-way.y, way.x) * side * half_width * 2 / lines.pixels.xy * corner.w;
    gl_Position = min(a.w, b.w) < near * 0.999 ? vec4(0, 0, -1, 1) : vec4(corner.xy, 0, corner.w);
    out_colour = in_colour;
    out_across = vec2(side * half_width, in_width.x * 0.5);
}
