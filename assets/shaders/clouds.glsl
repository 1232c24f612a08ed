// Smooth three-dimensional noise, from 0 to 1.
float chance(vec3 cell) {
    cell = fract(cell * 0.1031);
    cell += dot(cell, cell.zyx + 31.32);
    return fract((cell.x + cell.y) * cell.z);
}

float cloud(vec3 at) {
    vec3 cell = floor(at), t = smoothstep(0, 1, at - cell);
    const vec2 e = vec2(0, 1);
    vec4 low = vec4(chance(cell), chance(cell + e.yxx), chance(cell + e.xyx), chance(cell + e.yyx));
    vec4 high = vec4(chance(cell + e.xxy), chance(cell + e.yxy), chance(cell + e.xyy), chance(cell + e.yyy));
    vec4 v = mix(low, high, t.z);
    return mix(mix(v.x, v.y, t.x), mix(v.z, v.w, t.x), t.y);
}
