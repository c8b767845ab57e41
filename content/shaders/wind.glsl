// Sway of plants in the wind.
uniform vec4 _Wind;  // metres per second, along X and Z

// A tree bends like a rod: its foot stands still, its top moves most.
vec3 swaying(vec3 foot, float above, float height)
{
    vec2 wind = vec2(0.6, 0.35) + _Wind.xz * 0.2;
    float share = above / max(height, 0.01);
    float phase = clock.x * (1.1 + 1.5 / height) + dot(foot.xz, vec2(0.13, 0.09));
    float gust = 0.6 + 0.4 * sin(phase) + 0.25 * sin(phase * 2.7 + foot.x);
    return vec3(wind.x, 0.0, wind.y) * gust * share * share * 0.02 * height;
}
