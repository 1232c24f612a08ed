#version 460
layout(constant_id = 4) const int encodes = 1;
layout(location = 0) in vec4 in_colour;
layout(location = 1) in vec2 in_across;
layout(location = 0) out vec4 pixel;

void main() {
    vec3 c = clamp(in_colour.rgb, 0, 1);
    if (encodes != 0) c = mix(c * 12.92, 1.055 * pow(c, vec3(1 / 2.4)) - 0.055, greaterThan(c, vec3(0.0031308)));
    pixel = vec4(c, in_colour.a * clamp(in_across.y + 0.5 - abs(in_across.x), 0, 1));
}
