#version 460
// Resolves the samples of a pixel. Bright samples count less: a plain mean would leave the edges of lamps jagged,
// since the screen can't show how much brighter than white they are.
layout(constant_id = 0) const int samples = 4;
layout(set = 0, binding = 4) uniform sampler2DMS picture;
layout(location = 0) in vec2 in_uv;
layout(location = 0) out vec4 pixel;

void main() {
    vec4 sum = vec4(0);
    float weights = 0;
    for (int i = 0; i < samples; ++i) {
        vec4 c = texelFetch(picture, ivec2(gl_FragCoord.xy), i);
        float weight = 1 / (1 + max(c.r, max(c.g, c.b)));
        sum += c * weight;
        weights += weight;
    }
    pixel = sum / weights;
}
