layout(set = 0, binding = 0, std140) uniform Sky {
    vec4 ahead, right, down;  // in the axes of the sky's picture
    vec4 light;
} sky;
layout(set = 0, binding = 4) uniform samplerCube picture;
