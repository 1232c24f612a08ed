const vec3 luma_weights = vec3(0.2126, 0.7152, 0.0722);

// Approximately the perceived brightness on the screen.
float seen(float luma) { return sqrt(luma / (1 + luma)); }
float seen(vec4 colour) { return seen(dot(colour.rgb, luma_weights)); }
