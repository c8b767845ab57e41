// Shape of the clouds, and the ray march through them. Each position has an excess: above 0 there is cloud, and the further below
// 0, the further away the next cloud is. A march returns four values without any colour, so that a panorama stays valid while the
// light changes: sunlight, skylight and distance (each multiplied by the opacity), and the transmittance.
#include "cloudlayer.glsl"

uniform sampler2D _OrvelCloudField;     // R: excess on the base; G: height of the clouds there; B: darkness by rain
uniform sampler2D _OrvelCloudFieldAux;  // R: large-scale coverage; G: scud
uniform vec4 _OrvelCloudFieldParams;    // 1 / period of the field, the period, variation, a seed
uniform vec4 _OrvelCloudShape;          // y: how frayed the edges are; w: minimum light

// The variant of the deck, see CloudVariant.cs.
uniform vec4 _OrvelVarParams;     // 1 if there is a variant; influence of the field on the excess; extinction, divided by 48
uniform vec4 _OrvelVarFeature;    // repeats per km of coverage, base, structure, detail
uniform vec4 _OrvelVarFeature2;   // repeats per km of the two warps; how far tops lean
uniform vec4 _OrvelVarIntensity;  // xy: strength of the structure on shape and density; zw: strength of the detail on both
uniform vec4 _OrvelVarWarp;       // strength of the two warps; offset of the coverage
uniform vec4 _OrvelVarLight;      // skylight at the lower and at the upper height; the two heights
uniform vec4 _OrvelVarTexel;      // size of a texel of coverage, base, structure, detail
uniform sampler3D _OrvelVarBase, _OrvelVarStructure, _OrvelVarDetail, _OrvelVarBaseWarp, _OrvelVarDetailWarp;
uniform sampler2D _OrvelVarGradients;

// Noise for a deck without a variant.
uniform sampler3D _OrvelCloudBaseNoise, _OrvelCloudDetailNoise;
uniform sampler2D _OrvelCloudCurl;

#ifdef USES_LIGHT_CACHE
uniform sampler2D _OrvelCloudLightCache;
uniform vec4 _OrvelCloudLightCacheParams;  // 1 if there is a light cache; its centre; 1 / its size
#endif
uniform vec4 _OrvelCloudLightCacheGrid;    // slices, texels along a side, and their reciprocals

// Excess over which a cloud goes from nothing to its full density.
const float edgeSoftness = 0.05;

struct Puff
{
    vec3 place;    // relative to the drifting clouds
    float height;  // 0 on the base, 1 at the top of this cloud
    float excess;
    float density;
    float rain;
};

bool hasLook()
{
    return _OrvelVarParams.x > 0.0;
}

float extinction()
{
    return 48.0 * _OrvelCloudLayer.w * (hasLook() ? _OrvelVarParams.z : 0.7);
}

// How closed the deck is: 0 for single clouds, 1 for a deck without gaps.
float closed()
{
    return smoothstep(0.65, 0.95, _OrvelCloudLayer.z);
}

// The coarse shape, which is enough for shadows.
Puff roughPuff(vec3 place, float drift)
{
    float share = (place.y - deckBase()) / deckThickness();
    place.xz -= _OrvelCloudWind.xy * drift + _OrvelVarFeature2.zw * share * _OrvelVarParams.x;
    vec3 field = textureLod(_OrvelCloudField, place.xz * _OrvelCloudFieldParams.x, 0.0).rgb;

    // A second sample, turned and far larger, hides that the field repeats.
    vec2 wide = textureLod(_OrvelCloudFieldAux, mat2(0.31, 0.17, -0.17, 0.31) * place.xz * _OrvelCloudFieldParams.x, 0.0).rg;
    Puff puff = Puff(place, share / field.g, field.r * 2.0 - 1.0 + (wide.r - 0.5) * 0.3 * _OrvelCloudFieldParams.z, 1.0, field.b);
    vec2 curves = hasLook()
        ? textureLod(_OrvelVarGradients, vec2(puff.height, 0.5), 0.0).rg
        : vec2(0.5 + 0.5 * min(puff.height * 4.0, 1.0), min(0.55 + puff.height * 7.0, 1.0) - 0.6 * puff.height * puff.height);

    // Even a closed deck must keep some relief at its base and top.
    puff.excess = min(puff.excess, 0.28 + 0.14 * puff.excess) - (1.0 - curves.g) * 0.7 - max(puff.height - 0.93, 0.0) * 3.0;
    puff.density = curves.r;
    if (share < 0.0)
    {
        float below = -share * deckThickness();
        puff.excess -= below / max(_OrvelCloudScud.x * _OrvelCloudScud.y * (0.3 + wide.g), 0.02) * 0.25;
        puff.density *= 0.5;
    }

    float strength = hasLook() ? 1.0 - _OrvelVarParams.y : 0.6;
    if (puff.excess < -0.45 * strength)
        return puff;

    float form;
    if (hasLook())
    {
        vec3 bent = _OrvelVarWarp.x > 0.0 ? (textureLod(_OrvelVarBaseWarp, place * _OrvelVarFeature2.x, 0.0).rgb - 0.5) * _OrvelVarWarp.x : vec3(0.0);
        form = textureLod(_OrvelVarBase, (place + bent) * _OrvelVarFeature.y, 0.0).r;
    }
    else
        form = textureLod(_OrvelCloudBaseNoise, place * 0.29, 0.0).r;
    puff.excess += (form - 0.5) * strength;
    return puff;
}

// Adds billows and frayed edges, if they are larger than the blur.
Puff finePuff(vec3 place, float drift, float blur)
{
    Puff puff = roughPuff(place, drift);
    if (puff.excess < -0.1)
        return puff;

    float frayed = 0.6 + _OrvelCloudShape.y;
    if (!hasLook())
    {
        vec2 eddy = textureLod(_OrvelCloudCurl, puff.place.xz * 0.4, 0.0).rg - 0.5;
        puff.excess += (textureLod(_OrvelCloudDetailNoise, puff.place * 1.3 + eddy.xyx * 0.3, log2(blur * 40.0)).r - 0.55) * 0.2 * frayed;
        return puff;
    }

    vec3 bent = _OrvelVarWarp.y > 0.0 ? (textureLod(_OrvelVarDetailWarp, puff.place * _OrvelVarFeature2.y, 0.0).rgb - 0.5) * _OrvelVarWarp.y : vec3(0.0);
    float billow = textureLod(_OrvelVarStructure, puff.place * _OrvelVarFeature.z, log2(blur / _OrvelVarTexel.z)).r;
    float wisp = textureLod(_OrvelVarDetail, (puff.place + bent * (0.75 + _OrvelCloudWind.w)) * _OrvelVarFeature.w, log2(blur / _OrvelVarTexel.w)).r;
    puff.excess += (billow - 0.53) * _OrvelVarIntensity.x + (wisp - 0.55) * _OrvelVarIntensity.z * frayed;
    puff.density *= (1.0 - _OrvelVarIntensity.y * (1.0 - billow)) * (1.0 - _OrvelVarIntensity.w * (1.0 - wisp));
    return puff;
}

float densityOf(Puff puff)
{
    return clamp(puff.excess / edgeSoftness, 0.0, 1.0) * puff.density;
}

// Optical depth towards the light between two distances, in growing steps.
float depthToLight(vec3 place, float drift, float from, float to, int steps)
{
    vec3 light = cloudLightDirection();
    float depth = 0.0;
    for (int i = 0; i < steps; i++)
    {
        float share = (float(i) + 0.5) / float(steps);
        Puff puff = roughPuff(place + light * (from + (to - from) * share * share), drift);
        depth += clamp(puff.excess / (2.5 * edgeSoftness), 0.0, 1.0) * puff.density * (to - from) * 2.0 * share / float(steps);
    }
    return depth * extinction();
}

const float nearLightWay = 0.2, lightWay = 1.1;

float shadowDepth(vec3 place, float drift, int steps)
{
#ifdef USES_LIGHT_CACHE
    vec2 at = (place.xz - _OrvelCloudLightCacheParams.yz) * _OrvelCloudLightCacheParams.w;
    if (_OrvelCloudLightCacheParams.x > 0.0 && max(abs(at.x), abs(at.y)) < 0.48)
    {
        float slice = clamp((place.y - deckBase()) / deckThickness(), 0.0, 0.999) * (_OrvelCloudLightCacheGrid.x - 1.0);
        vec2 lower = vec2((floor(slice) + at.x + 0.5) * _OrvelCloudLightCacheGrid.z, at.y + 0.5);
        float far = mix(textureLod(_OrvelCloudLightCache, lower, 0.0).r, textureLod(_OrvelCloudLightCache, lower + vec2(_OrvelCloudLightCacheGrid.z, 0.0), 0.0).r, fract(slice));
        return far + depthToLight(place, drift, 0.0, nearLightWay, max(steps / 2, 1));
    }
#endif
    return depthToLight(place, drift, 0.0, lightWay, steps);
}

// Sunlight and skylight that a puff scatters to the viewer. "Facing" is the cosine between the line of sight and the light.
vec2 shine(Puff puff, float depth, float facing)
{
    // Below a closed deck, low light passes through more clouds than the few steps towards it reach.
    depth += 30.0 * closed() * smoothstep(0.5, 0.1, puff.height);

    // Single scattering, with a phase function after Henyey and Greenstein, makes the silver lining. Multiply scattered light
    // reaches deep, and goes everywhere.
    float forward = 0.16 / pow(1.45 - 1.2 * facing, 1.5);
    float sun = exp(-depth * 0.6) * (0.2 + forward) + _OrvelCloudLightDir.w * (0.7 * exp(-depth * 0.35) + 0.5 * exp(-depth * 0.08));

    vec4 sky = hasLook() ? _OrvelVarLight : vec4(0.7, 1.0, 0.1, 1.0);
    return vec2(sun, mix(sky.x, sky.y, smoothstep(sky.z, sky.w, puff.height)) * (1.0 - 0.45 * puff.rain) + _OrvelCloudShape.w);
}

// Skylight from above: thin parts of a closed deck glow, and what hangs below it is dark.
float skyAbove(vec3 place, float drift)
{
    float above = roughPuff(vec3(place.x, max(place.y, deckBase()) + 0.25, place.z), drift).excess;
    float hollow = smoothstep(-0.3, 0.45, place.y - deckBase());
    return mix(0.5 + exp(-7.0 * max(above, 0.0)), (0.6 + 0.9 * smoothstep(0.5, -0.05, above)) * (0.5 + 1.2 * hollow), closed());
}

void addPuff(inout vec4 clouds, vec2 light, float way, float opacity)
{
    clouds += vec4(light, way, -1.0) * opacity * clouds.a;
}

const vec4 noClouds = vec4(0.0, 0.0, 0.0, 1.0);

// Ray march with long steps between the clouds and short ones inside them. "Pixel" is the angle that one pixel covers.
vec4 marchClouds(vec3 from, vec3 direction, float drift, float jitter, float pixel, float furthest, float steps)
{
    vec2 span = spanBetween(from.y, direction, deckBase() - _OrvelCloudScud.x * 0.5, deckBase() + deckThickness());
    span.y = min(span.y, furthest);
    vec4 clouds = noClouds;
    if (span.y <= span.x || from.y < deckBase() && direction.y < -0.02)
        return clouds;

    int most = int(steps * 1.5);
    float facing = dot(direction, cloudLightDirection()), fineness = sqrt(48.0 / steps);
    float way = span.x + jitter * _OrvelCloudMarch.z * (0.03 + 0.012 * span.x) * fineness;
    for (int i = 0; i < most && way < span.y; i++)
    {
        vec3 place = alongRay(from, direction, way);
        Puff puff = finePuff(place, drift, max(way * pixel, 0.001));
        float shortest = (0.016 + 0.007 * way) * fineness;
        float stride = shortest * (1.0 + min(-min(puff.excess, 0.0) * 28.0, 9.0));

        // Lengthen the last steps, so that the march reaches the end of the ray.
        float used = float(i) / float(most);
        stride = max(stride, (span.y - way) / float(most - i) * used * used);
        if (puff.excess > 0.0)
        {
            vec2 light = shine(puff, shadowDepth(place, drift, int(_OrvelCloudMarch.y)), facing);
            addPuff(clouds, light * vec2(1.0, skyAbove(place, drift)), way, 1.0 - exp(-densityOf(puff) * extinction() * stride));
            if (clouds.a < 0.04)
                return vec4(clouds.rgb / (1.0 - clouds.a), 0.0);
        }
        way += stride;
    }
    return clouds;
}

// Samples a few horizontal slices instead of marching. The heights of the slices differ from pixel to pixel, so that the blur merges them.
vec4 sliceClouds(vec3 from, vec3 direction, float drift, float jitter)
{
    const int slices = 7;
    vec4 clouds = noClouds;
    float facing = dot(direction, cloudLightDirection());
    for (int i = 0; i < slices && clouds.a > 0.02; i++)
    {
        float height = deckBase() + deckThickness() * (0.025 + 0.055 * (float(direction.y < 0.0 ? slices - 1 - i : i) + jitter));
        vec2 ways = waysToHeight(from.y, direction, height);
        float way = from.y < height ? ways.y : ways.x;
        if (way <= 0.0 || way > _OrvelCloudMarch.w)
            continue;

        vec3 place = alongRay(from, direction, way);
        // At a grazing angle, small details of a slice would be stretched to lines.
        Puff puff = finePuff(place, drift, way * 0.008 / max(abs(direction.y), 0.12));
        if (puff.excess > -0.02)
            addPuff(clouds, shine(puff, depthToLight(place, drift, 0.0, 0.6, 2), facing) * vec2(1.0, skyAbove(place, drift)), way, 0.85 * smoothstep(-0.02, 0.1, puff.excess));
    }
    return clouds;
}
