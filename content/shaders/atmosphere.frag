// Draws what lies between the viewer and the finished scene: aerial perspective, clouds and light shafts.
#include "air.glsl"
#include "cloudcolor.glsl"
#include "scenedistance.glsl"

in vec2 uv;
uniform sampler2D _OrvelSkyViewLut, _OrvelSkyViewMoonLut, _OrvelVolumetrics, _OrvelCloudsDirect;
uniform vec4 _OrvelSkySun, _OrvelSkyMoon;
uniform float _OrvelVolumetricsReady, _OrvelCloudsDirectReady;
layout(location = 0) out vec4 outColor;

// In metres. The air in front of nearer surfaces has no visible colour.
const float clearDistance = 250.0;

// The air in front of a surface. Its hue comes from the lookup tables, its brightness from the horizon, into which the land must fade.
vec4 aerialPerspective(vec3 direction, float distance)
{
    vec3 level = normalize(vec3(direction.x, max(direction.y, 0.0) + 0.12, direction.z));
    vec3 air = textureLod(_OrvelSkyViewLut, skyViewPlace(level, _OrvelSkySun.xyz), 0.0).rgb
        + textureLod(_OrvelSkyViewMoonLut, skyViewPlace(level, _OrvelSkyMoon.xyz), 0.0).rgb + vec3(1e-5, 1.3e-5, 2e-5);
    vec3 horizon = weatherFogColor(direction);
    float share = 1.0 - exp(-(distance - clearDistance) * 0.00004 * _OrvelFogParams.z);
    float hue = (1.0 - overcast()) * (1.0 - share) * (1.0 - weatherFogShare(direction.y * distance, distance));
    return vec4(mix(horizon, air * brightness(horizon) / brightness(air), hue), 1.0) * share;
}

vec4 over(vec4 front, vec4 behind)
{
    return front + behind * (1.0 - front.a);
}

void main()
{
    vec3 direction = directionAt(uv);
    float distance = distanceAt(uv, direction);
    outColor = vec4(0.0);
    if (distance < skyDistance)
    {
        if (distance > clearDistance)
            outColor = aerialPerspective(direction, distance);

        float direct = _OrvelCloudMode.z * _OrvelCloudsDirectReady;
        if (_OrvelCloudMode.x > 0.0 && direct < 1.0 && _OrvelCloudCamera.x + _OrvelCloudCamera.y > 0.0)
            outColor = over(colorClouds(cachedClouds(direction), direction, distance * 0.001) * (1.0 - direct), outColor);
        if (direct > 0.0 && distance * 0.002 > deckBase() - _OrvelPlanet.w)
            outColor = over(colorClouds(textureLod(_OrvelCloudsDirect, uv, 0.0), direction, distance * 0.001) * direct, outColor);
    }

    // Alpha is the length of the ray along which the shafts were marched. A surface nearer than the end of that ray gets only a fraction of
    // the light.
    if (_OrvelVolumetricsReady > 0.0)
    {
        vec4 shafts = textureLod(_OrvelVolumetrics, uv, 0.0);
        outColor.rgb += shafts.rgb * min(1.0, distance / max(shafts.a, 1.0));
    }

    // Discard empty pixels: most are empty, and blending them would cost as much as blending others.
    if (outColor == vec4(0.0))
        discard;
}
