#version 460
// A slanted line is drawn as steps. The length of a step, and where it continues at its ends, tell where the line ran,
// and so how much of each pixel lies on the other side of it.
//   red: what a pixel takes from the one above it, green: what that one takes from it; blue and alpha: the same to the left
layout(set = 0, binding = 4) uniform sampler2D edges;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

const int longest = 24;

bool edge(ivec2 place, int kind) { return texelFetch(edges, clamp(place, ivec2(0), textureSize(edges, 0) - 1), 0)[kind] > 0.5; }

// How far the line is from the step at one of its ends: half a pixel towards where the step continues.
float bend(ivec2 corner, ivec2 over, int crossing) {
    return 0.5 * (float(edge(corner - over, crossing)) - float(edge(corner, crossing)));
}

// `along` leads down the step, `over` to its other side; `kind` is its own channel, `crossing` that of the other edges.
vec2 shares(ivec2 at, ivec2 along, ivec2 over, int kind, int crossing) {
    int before = 0, after = 1;
    while (before < longest && !edge(at - along * before, crossing) && !edge(at - along * before - over, crossing) &&
           edge(at - along * (before + 1), kind))
        ++before;
    while (after < longest && !edge(at + along * after, crossing) && !edge(at + along * after - over, crossing) &&
           edge(at + along * after, kind))
        ++after;
    float first = bend(at - along * before, over, crossing), last = bend(at + along * after, over, crossing);
    // The line runs from each end to the middle of the step; between them and the step lie these areas of the pixel.
    float size = float(before + after), middle = size / 2;
    vec2 sides = vec2(before, before + 1), near = min(sides, middle), far = max(sides, middle);
    near -= near * near / size;
    far -= far * far / size;
    vec2 areas = vec2(first * (near.y - near.x), last * (far.x - far.y));
    return vec2(dot(max(-areas, 0), vec2(1)), dot(max(areas, 0), vec2(1)));
}

void main() {
    ivec2 at = ivec2(gl_FragCoord.xy);
    pixel = vec4(0);
    if (edge(at, 0)) pixel.xy = shares(at, ivec2(1, 0), ivec2(0, 1), 0, 1);
    if (edge(at, 1)) pixel.zw = shares(at, ivec2(0, 1), ivec2(1, 0), 1, 0);
}
