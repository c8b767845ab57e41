// Layout of the cloud panorama, and its reprojection to another viewpoint.
#include "cloudlayer.glsl"

uniform vec4 _OrvelCloudPanoramaLayout;  // fraction of the panorama's rows below the horizon; 1 or -1 for the pole that the patch shows
uniform vec4 _OrvelCloudPanoramaParams;  // x: weight of the newer panorama; z: reach of the patch, as a sine; w: 1 with reprojection, 2 without
uniform sampler2D _OrvelCloudPanoramaA, _OrvelCloudPanoramaPatchA;
uniform vec4 _OrvelCloudPanoramaOriginA;  // position from which the panorama was rendered; w: drift of the clouds

const float halfTurn = 3.14159265;

// Exponent for the elevation of the rows. Below 1, rows crowd towards the horizon, where clouds are small.
const float rowPower = 0.7;
const float patchReach = 0.24;

// Fraction of rows below the horizon, for a panorama from this height. From inside the deck or above it, there are clouds below too.
float splitFor(float height)
{
    return skyPlace(vec3(height)).y > deckBase() ? max(_OrvelCloudPanoramaLayout.x, 0.4) : _OrvelCloudPanoramaLayout.x;
}

vec2 placeAround(vec3 direction, float split)
{
    float rise = pow(abs(asin(clamp(direction.y, -1.0, 1.0))) * 2.0 / halfTurn + 1e-6, rowPower);
    return vec2(atan(direction.x, direction.z + 1e-7) / (2.0 * halfTurn) + 0.5, direction.y < 0.0 ? split * (1.0 - rise) : mix(split, 1.0, rise));
}

vec3 directionAround(vec2 at, float split)
{
    float angle = (at.y < split ? -pow(1.0 - at.y / split, 1.0 / rowPower) : pow((at.y - split) / (1.0 - split), 1.0 / rowPower)) * halfTurn / 2.0;
    float turn = (at.x - 0.5) * 2.0 * halfTurn;
    return vec3(sin(turn) * cos(angle), sin(angle), cos(turn) * cos(angle));
}

vec3 directionInPatch(vec2 at)
{
    vec2 lean = (at * 2.0 - 1.0) * patchReach;
    return vec3(lean.x, _OrvelCloudPanoramaLayout.y * sqrt(1.0 - dot(lean, lean)), lean.y);
}

// Samples across the seam: left and right edge meet, though the texture does not wrap.
vec4 readAround(sampler2D picture, vec2 at)
{
    float beyond = abs(at.x - 0.5) * float(textureSize(picture, 0).x) - float(textureSize(picture, 0).x) * 0.5 + 0.5;
    vec4 value = textureLod(picture, at, 0.0);
    return beyond > 0.0 ? mix(value, textureLod(picture, vec2(1.0 - at.x, at.y), 0.0), beyond) : value;
}

// How far away the clouds in a direction probably are.
float likelyWay(vec3 from, vec3 direction)
{
    float height = deckBase() + deckThickness() * (_OrvelCloudPanoramaLayout.z > 0.0 ? 0.45 : 0.12);
    return min((abs(height - from.y) + 0.15) / (abs(direction.y) + 0.015), 60.0);
}

// The clouds in a direction as seen from "seer". "Seer" and "origin" are positions in the world, with the drift of the clouds as
// w.
vec4 readPanorama(sampler2D picture, sampler2D pole, vec4 origin, vec4 seer, vec3 direction)
{
    if (_OrvelCloudPanoramaParams.w < 1.5)
    {
        vec3 moved = (seer.xyz - origin.xyz) * 0.001 - vec3(_OrvelCloudWind.x, 0.0, _OrvelCloudWind.y) * (seer.w - origin.w);
        direction = normalize(direction * likelyWay(skyPlace(seer.xyz), direction) + moved);
    }

    vec4 clouds = readAround(picture, placeAround(direction, splitFor(origin.y)));
    float inPatch = smoothstep(1.0, 0.75, length(direction.xz) / max(_OrvelCloudPanoramaParams.z, 0.01));
    if (inPatch > 0.0 && direction.y * _OrvelCloudPanoramaLayout.y > 0.0)
        clouds = mix(clouds, textureLod(pole, direction.xz / patchReach * 0.5 + 0.5, 0.0), inPatch);
    return clouds;
}
