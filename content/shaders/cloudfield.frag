// Maps of the cloud deck from above: its shape, its shadow, and the optical depth towards the light.
#include "cloudshape.glsl"

in vec2 uv;
uniform sampler2D _OrvelVarCoverage;
uniform vec4 _OrvelCloudFieldGen;       // coverage, cloud type, variation of the type, seed
uniform vec4 _OrvelCloudFieldGen2;      // amount of precipitation
uniform vec4 _OrvelCloudShadowGen;      // centre and size of the map in metres, steps
uniform vec4 _OrvelCloudLightCacheGen;  // centre and size of the light cache
layout(location = 0) out vec4 outColor;

#ifdef PASS_FIELD
layout(location = 1) out vec4 outAux;

// Coverage from 0 to 1, with about equally frequent values. Repeats with the period of the cloud field.
float coverageAt(vec2 at, float level)
{
    if (hasLook())
        return textureLod(_OrvelVarCoverage, at + _OrvelVarWarp.zw, level).r;

    float coarse = textureLod(_OrvelCloudBaseNoise, vec3(at * 2.0, _OrvelCloudFieldGen.w), level * 0.5).r;
    return smoothstep(0.2, 0.8, coarse * 0.7 + 0.3 * textureLod(_OrvelCloudBaseNoise, vec3(at.yx * 5.0, 0.8), level * 0.5).r);
}
#endif

void main()
{
#if defined(PASS_FIELD)
    float cover = _OrvelCloudFieldGen.x, here = coverageAt(uv, 0.0), around = coverageAt(uv.yx + _OrvelCloudFieldGen.w, 3.0);
    float excess = here - 1.0 + cover * 1.05 + 0.45 * smoothstep(0.7, 1.0, cover) - 0.3 * smoothstep(0.08, 0.0, cover);
    float height = mix(0.45, 1.0, clamp(_OrvelCloudFieldGen.y + (around - 0.5) * _OrvelCloudFieldGen.z, 0.0, 1.0));
    outColor = vec4(excess * 0.5 + 0.5, height, _OrvelCloudFieldGen2.x * (0.3 + 0.7 * around), 1.0);
    outAux = vec4(coverageAt(uv, 4.0), coverageAt(uv * 8.0, 2.0), 0.0, 1.0);
#elif defined(PASS_SHADOW)
    vec2 onBase = (_OrvelCloudShadowGen.xy + (uv - 0.5) * _OrvelCloudShadowGen.z) * 0.001;
    vec3 light = cloudLightDirection();
    float way = min(deckThickness() * 0.8 / light.y, 4.0);
    outColor = vec4(exp(-depthToLight(vec3(onBase.x, deckBase(), onBase.y), _OrvelCloudWind.z, 0.05, way, int(_OrvelCloudShadowGen.w)) * 0.6));
#else
    // The tiles are horizontal slices of the deck, from the base to the top.
    float across = uv.x * _OrvelCloudLightCacheGrid.x;
    vec2 place = _OrvelCloudLightCacheGen.xy + (vec2(fract(across), uv.y) - 0.5) * _OrvelCloudLightCacheGen.z;
    float height = deckBase() + deckThickness() * floor(across) / (_OrvelCloudLightCacheGrid.x - 1.0);
    outColor = vec4(depthToLight(vec3(place.x, height, place.y), _OrvelCloudWind.z, nearLightWay, lightWay, 6));
#endif
}
