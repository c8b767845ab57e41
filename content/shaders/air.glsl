// Atmosphere after Hillaire 2020, as in AtmosphereMath.cs: Rayleigh and Mie scattering and ozone around a round planet, and the
// layout of the lookup tables. Lengths are kilometres.
#include "weather.glsl"

uniform vec4 _OrvelSkyParams;  // y: haziness; z: brightness of the stars; w: of the milky way

const float pi = 3.14159265;

struct Medium
{
    vec3 air;
    float haze;
    vec3 extinction;
};

Medium mediumAt(float height)
{
    height = max(height, 0.0);
    vec3 air = vec3(0.005802, 0.013558, 0.0331) * exp(-height / 8.0);
    float haze = _OrvelSkyParams.y * exp(-height / 1.2), ozone = max(1.0 - abs(height - 25.0) / 15.0, 0.0);
    return Medium(air, haze * 0.003996, air + haze * 0.00444 + vec3(0.000325, 0.00094, 0.000043) * ozone);
}

// Converts the sine of an elevation to a row of a lookup table, from 0 to 1. Most rows are near the horizon.
float rowOfSine(float sine)
{
    return 0.5 + 0.5 * sign(sine) * sqrt(abs(sine));
}

float sineOfRow(float row)
{
    row = row * 2.0 - 1.0;
    return row * abs(row);
}

// Position in the sky-view tables. X is the angle from the light along the horizon, Y the elevation.
vec2 skyViewPlace(vec3 direction, vec3 light)
{
    float along = dot(direction.xz, light.xz) * inversesqrt(dot(direction.xz, direction.xz) * dot(light.xz, light.xz) + 1e-8);
    return vec2(acos(clamp(along, -1.0, 1.0)) / pi, rowOfSine(direction.y));
}
