// The sky of the weather, from far to near: stars, sun and moon, cirrus, the upper layer, fog, the deck, lightning. Its pass
// "Soft" draws the parts without sharp edges: the air and its clouds. "A" is their transmittance.
#include "air.glsl"
#include "cloudcolor.glsl"
#include "noise.glsl"

in vec2 uv;
uniform float _SkyIsMirrored;
uniform vec4 _OrvelSunDirection, _OrvelMoonDirection;
uniform vec4 _OrvelSunRadiance, _OrvelMoonRadiance;  // w: the radius of the disc
uniform vec4 _OrvelMoonParams;                       // z: strength of the moon's glow
uniform vec4 _OrvelSkyMoon;                          // w: brightness of the moon, with the sun as 1
uniform mat4 _OrvelStarsRotation, _OrvelMoonFrame;
uniform vec4 _OrvelCirrus;                           // amount, height, repeats per km
uniform vec4 _OrvelUpperLayer;                       // radius of the layer's base, thickness, additional coverage
uniform vec4 _OrvelUpperParams;                      // 1 if there is an upper layer; influence of the coverage; extinction
uniform vec4 _OrvelUpperFeature;                     // repeats per km of coverage and base; offset of the coverage
uniform sampler2D _OrvelUpperCoverage, _OrvelUpperGradients;
uniform sampler3D _OrvelUpperBase;
uniform sampler2D _SoftSky;
layout(location = 0) out vec4 outColor;

#ifndef PASS_SOFT
vec3 stars(vec3 direction, float pixel)
{
    vec3 among = direction * mat3(_OrvelStarsRotation), cell = floor(among * 70.0);
    vec2 seed = cell.xy + cell.z * vec2(37.0, 17.0) + 500.0;
    vec3 star = normalize(cell + 0.25 + 0.5 * vec3(hash(seed + 1.0), hash(seed + 2.0), hash(seed + 3.0)));
    float size = clamp(pixel * 1.1, 0.0005, 0.003), chance = hash(seed);
    float light = pow(max(chance - 0.86, 0.0) / 0.14, 7.0) * smoothstep(size, 0.0, distance(among, star)) * min(1.0, 0.0016 / size);
    vec3 color = mix(vec3(1.0, 0.82, 0.65), vec3(0.72, 0.84, 1.0), hash(seed + 4.0)) * light * 2.5 * _OrvelSkyParams.z;

    float aside = dot(among, vec3(0.87, 0.46, 0.18)), dust = noise(among.yz * 9.0 + 40.0) * 0.6 + noise(among.zx * 23.0 + among.y * 11.0 + 40.0) * 0.4;
    return color + vec3(0.075, 0.075, 0.09) * exp(-aside * aside * 45.0) * dust * dust * 2.0 * _OrvelSkyParams.w;
}

// The moon is a ball lit by the sun, which gives it its phase. It hides the stars, but not the air in front of it.
vec3 withMoon(vec3 behind, vec3 direction, float pixel)
{
    vec3 local = mat3(_OrvelMoonFrame) * direction;
    vec2 at = local.xy / _OrvelMoonRadiance.w;
    float off = length(at);
    if (local.z <= 0.0)
        return behind;

    vec3 glow = _OrvelMoonRadiance.rgb * _OrvelMoonParams.z * _OrvelSkyMoon.w * 1.2 / (1.0 + off * off * 0.12);
    if (off >= 1.0)
        return behind + glow;

    float lit = smoothstep(-0.03, 0.12, dot(vec3(at, -sqrt(1.0 - off * off)), mat3(_OrvelMoonFrame) * _OrvelSunDirection.xyz));
    float seas = 0.55 + 0.45 * smoothstep(0.35, 0.6, noise(at * 2.3 + 11.0) * 0.7 + noise(at * 6.0 + 20.0) * 0.3);
    vec3 face = mix(_OrvelMoonRadiance.rgb, vec3(brightness(_OrvelMoonRadiance.rgb)), 0.6) * seas * (lit + 0.01) * (1.0 - 0.75 * min(skyTop.b * 4.0, 1.0));
    return glow + mix(behind, face, min((1.0 - off) * _OrvelMoonRadiance.w / pixel, 1.0));
}
#endif

// A horizontal sheet of cloud, lit from behind.
vec4 withSheet(vec4 behind, vec3 direction, float way, float opacity, float shade)
{
    float glare = pow(max(dot(direction, _OrvelCloudLightDir.xyz), 0.0), 12.0);
    vec3 color = mix(sunlitCloud() * (0.85 + 0.8 * glare), shadedCloud() * 1.5, shade);
    return mix(behind, vec4(color, 0.0), opacity * exp(-way * _OrvelCloudAerial.x * 0.6));
}

vec4 withHighClouds(vec4 color, vec3 direction, float pixel)
{
    vec3 from = skyPlace(viewer.xyz);
    vec2 drift = _OrvelCloudWind.xy * _OrvelCloudWind.z;
    if (_OrvelCirrus.x > 0.0 && from.y < _OrvelCirrus.y)
    {
        float way = waysToHeight(from.y, direction, _OrvelCirrus.y).y;
        vec2 place = (from.xz + direction.xz * way - drift * 2.0) * _OrvelCirrus.z;
        float level = log2(way * pixel / (direction.y + 0.1) * _OrvelCirrus.z * 512.0);
        float veil = textureLod(_CirrusTex, place, level).r * (0.3 + 1.4 * textureLod(_CloudDetail2DTex, place * 0.37, 2.0).r);
        color = withSheet(color, direction, way, min(veil * _OrvelCirrus.x, 1.0), 0.0);
    }

    float height = _OrvelUpperLayer.x - _OrvelPlanet.x;
    if (_OrvelUpperParams.x <= 0.0 || from.y > height)
        return color;

    float way = waysToHeight(from.y, direction, height).y, blur = way * pixel / (direction.y + 0.1);
    vec2 place = from.xz + direction.xz * way - drift * 1.4;
    float cover = textureLod(_OrvelUpperCoverage, place * _OrvelUpperFeature.x + _OrvelUpperFeature.zw, log2(blur * _OrvelUpperFeature.x * 512.0)).r;
    float form = textureLod(_OrvelUpperBase, vec3(place, height) * _OrvelUpperFeature.y, log2(blur * _OrvelUpperFeature.y * 64.0)).r;
    float excess = max(mix(form, cover, _OrvelUpperParams.y) - 0.52 + _OrvelUpperLayer.z * 0.6, 0.0);
    float depth = excess * min(excess * 4.0 + 0.1, 1.0) * textureLod(_OrvelUpperGradients, vec2(0.4, 0.5), 0.0).r * _OrvelUpperLayer.y * _OrvelUpperParams.z;
    return withSheet(color, direction, way, 1.0 - exp(-depth), 0.8 * (1.0 - exp(-depth * 0.25)));
}

// Lightning bolt from the clouds to the ground, crooked in its own way for each strike.
float bolt(vec3 direction, float pixel)
{
    vec3 strike = _OrvelLightningFlash.yzw;
    vec2 ahead = normalize(strike.xz);
    if (dot(direction.xz, ahead) < 0.8 || direction.y > strike.y)
        return 0.0;

    float seed = floor(fract(strike.x * 91.0) * 200.0), y = direction.y + 1.0;
    float aside = dot(direction.xz, vec2(ahead.y, -ahead.x));
    float crook = noise(vec2(y * 14.0, seed)) * 0.07 + noise(vec2(y * 50.0, seed)) * 0.02 + noise(vec2(y * 170.0, seed)) * 0.006 - 0.048;
    float fork = max(strike.y * 0.6 - direction.y, 0.0), width = max(pixel, 0.0007);
    float main_ = width / (abs(aside - crook) + width);
    float branch = width / (abs(aside - crook - fork * (0.35 + 0.3 * noise(vec2(y * 40.0, seed + 9.0)))) + width) * smoothstep(strike.y * 0.4, 0.0, fork);
    return (main_ * main_ + 0.4 * branch * branch) * smoothstep(strike.y, strike.y * 0.7, direction.y);
}

void main()
{
    vec3 direction = viewForward.w > 0.5 ? viewForward.xyz : normalize(nearFromDepth(uv, 0.5));
    float pixel = max(length(dFdy(direction)), 1e-6);

#ifdef PASS_SOFT
    // From below the deck, no cloud is seen below the horizon.
    bool hasClouds = direction.y > -0.03 || skyPlace(viewer.xyz).y > deckBase();
    float cached = hasClouds ? min(_OrvelCloudMode.x, 1.0) * (1.0 - _OrvelCloudMode.z * (1.0 - _SkyIsMirrored)) : 0.0;
    vec4 clouds = cached > 0.0 ? colorClouds(cachedClouds(direction), direction, 1e3) * cached : vec4(0.0);

    vec4 sky = vec4(skyColor(direction), 0.0);
    if (clouds.a < 0.995 && direction.y > _OrvelCloudAerial.y)
        sky = mix(sky, withHighClouds(vec4(sky.rgb, 1.0), direction, pixel), smoothstep(_OrvelCloudAerial.y, 0.01, direction.y));
    outColor = vec4(clouds.rgb, 0.0) + inFog(sky, direction, 40.0) * (1.0 - clouds.a);
#else
    vec4 soft = textureLod(_SoftSky, uv, 0.0);
    outColor = vec4(soft.rgb, 1.0);
    if (soft.a > 0.001)
    {
        vec3 beyond = vec3(0.0);
#ifdef _ORVEL_STARS
        if (_OrvelSkyParams.z > 0.0)
            beyond += stars(direction, pixel) * smoothstep(0.0, 0.15, direction.y);
#endif
        beyond = withMoon(beyond, direction, pixel);
        float off = distance(direction, _OrvelSunDirection.xyz) / _OrvelSunRadiance.w;
        outColor.rgb += soft.a * (beyond + _OrvelSunRadiance.rgb * (4.0 * smoothstep(1.0, 0.85, off) + 0.12 / (1.0 + off * off * 0.25)));
    }

    if (_OrvelLightningFlash.x > 0.0)
        outColor.rgb += flashColor * _OrvelLightningFlash.x * (0.08 + 9.0 * _OrvelLightningFlash.x * bolt(direction, pixel));
#endif
}
