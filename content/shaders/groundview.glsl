// Constants and functions that the shaders of the ground share.
const float mottlingTile = 27.0;

// Ground is mostly seen at a flat angle, where mipmaps blur far too much. So shorten the longer derivative, which selects a finer level.
vec2 shortened(vec2 step, vec2 other)
{
    return step * clamp(length(other) / max(length(step), 1e-6), 0.4, 1.0);
}
