// Geometry of the cloud deck. Lengths are kilometres; the Y of a position is its height above the curved sea.
#include "weather.glsl"

uniform vec4 _OrvelCloudWind;      // direction, distance that the clouds have drifted, turbulence
uniform vec4 _OrvelCloudMarch;     // steps, steps towards the light, strength of the jitter, greatest distance
uniform vec4 _OrvelCloudScud;      // how far scud hangs below the base, and how thick it is
uniform vec4 _OrvelCloudLightDir;  // direction towards the light; w: fraction of multiply scattered light

float deckBase()
{
    return _OrvelCloudLayer.x - _OrvelPlanet.x;
}

float deckThickness()
{
    return max(_OrvelCloudLayer.y - _OrvelCloudLayer.x, 0.01);
}

vec3 skyPlace(vec3 world)
{
    return vec3(world.x, world.y - _OrvelPlanet.z, world.z) * 0.001;
}

// The sea curves away beneath a straight ray. A parabola is exact enough, and needs no large numbers.
float bend(vec3 direction)
{
    return max(1.0 - direction.y * direction.y, 0.001) / (2.0 * max(_OrvelPlanet.x, 1.0));
}

vec3 alongRay(vec3 from, vec3 direction, float way)
{
    return from + direction * way + vec3(0.0, bend(direction) * way * way, 0.0);
}

// The two distances at which a ray crosses a height; between them the ray is lower. Both are 0 if it never crosses.
vec2 waysToHeight(float from, vec3 direction, float height)
{
    float a = bend(direction), b = direction.y, c = from - height, square = b * b - 4.0 * a * c;
    if (square <= 0.0)
        return vec2(0.0);

    float q = -0.5 * (b + (b < 0.0 ? -1.0 : 1.0) * sqrt(square));
    return vec2(min(q / a, c / q), max(q / a, c / q));
}

// The first part of a ray that is between two heights. Empty if the second value is not the larger.
vec2 spanBetween(float from, vec3 direction, float bottom, float top)
{
    vec2 belowTop = waysToHeight(from, direction, top), belowBottom = waysToHeight(from, direction, bottom);
    vec2 span = vec2(max(belowTop.x, 0.0), belowTop.y);
    if (from < bottom)
        span.x = belowBottom.y;
    else if (belowBottom.x > 0.0)
        span.y = belowBottom.x;
    return vec2(span.x, min(span.y, _OrvelCloudMarch.w));
}

// A light that has set still shines on clouds for a while, and never from below.
vec3 cloudLightDirection()
{
    return normalize(vec3(_OrvelCloudLightDir.x, max(abs(_OrvelCloudLightDir.y), 0.06), _OrvelCloudLightDir.z));
}
