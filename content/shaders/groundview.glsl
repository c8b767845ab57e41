// What the shaders of the ground have in common.
const float mottlingTile = 27.0;

// Ground is mostly seen at a flat angle, where mipmaps blur far more than they must. Its grain can stand a finer one.
vec2 shortened(vec2 step, vec2 other)
{
    return step * clamp(length(other) / max(length(step), 1e-6), 0.4, 1.0);
}
