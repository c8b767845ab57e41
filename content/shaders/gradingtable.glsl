// Lookup table of 32 x 32 x 32 colours as a strip of 32 squares: red to the right, green upwards, blue from square to square.
// Light has no upper limit, so the table is logarithmic.
const float tableSize = 32.0;
const float leastStep = -9.0;
const float steps = 15.0;

vec3 tablePlace(vec3 light)
{
    return clamp(log2(max(light, 0.0) + exp2(leastStep)) / steps - leastStep / steps, 0.0, 1.0);
}

vec3 lightAt(vec3 place)
{
    return exp2(place * steps + leastStep) - exp2(leastStep);
}

vec3 readStrip(sampler2D strip, vec3 place)
{
    float slice = place.b * (tableSize - 1.0), lower = floor(slice);
    vec2 at = (place.rg * (tableSize - 1.0) + 0.5) / vec2(tableSize * tableSize, tableSize) + vec2(lower / tableSize, 0.0);

    // Beyond the last square the second sample has no weight.
    return mix(textureLod(strip, at, 0.0).rgb, textureLod(strip, at + vec2(1.0 / tableSize, 0.0), 0.0).rgb, slice - lower);
}
