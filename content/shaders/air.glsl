// Air, haze and ozone over a round planet, as in AtmosphereMath.cs, and the layout of the tables that hold them. Lengths are kilometres.
#include "weather.glsl"

uniform vec4 _OrvelSkyParams;  // y: how hazy it is; z: brightness of the stars; w: of the milky way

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

// The sine of a direction's angle above the horizon, as a place in a table that has most of its rows near the horizon; and back.
float rowOfSine(float sine)
{
    return 0.5 + 0.5 * sign(sine) * sqrt(abs(sine));
}

float sineOfRow(float row)
{
    row = row * 2.0 - 1.0;
    return row * abs(row);
}

// In the tables of the sky: to the right the angle from the light along the horizon, upwards the height.
vec2 skyViewPlace(vec3 direction, vec3 light)
{
    float along = dot(direction.xz, light.xz) * inversesqrt(dot(direction.xz, direction.xz) * dot(light.xz, light.xz) + 1e-8);
    return vec2(acos(clamp(along, -1.0, 1.0)) / pi, rowOfSine(direction.y));
}
