// Lighting of surfaces: sun with shadows, lamps, ambient light, fog.
#include "view.glsl"
#include "sky.glsl"
#include "noise.glsl"
#include "weather.glsl"

struct Surface
{
    vec3 near;       // camera-relative position
    vec3 normal;
    vec3 color;      // in linear light
    float roughness;
    float metal;
    float occlusion;
};

uniform sampler2DArrayShadow _ShadowMap;
uniform sampler2DShadow _FarShadowMap;
uniform samplerCube _SkyReflection;
uniform sampler2D _DriftingShade;  // see NoiseTextures.cs

// The ground throws no far shadow, so it needs no offset against shading itself.
#ifdef IS_GROUND
const float farShadowLift = 0.0;
#else
const float farShadowLift = 1.5;
#endif

float farShadow(vec3 near, vec3 normal)
{
#ifdef WITHOUT_FAR_SHADOWS
    return 1.0;
#else
    if (farShadowPixel.x <= 0.0)
        return 1.0;

    vec3 map = (farShadowMatrix * vec4(near + normal * farShadowPixel.x * farShadowLift, 1.0)).xyz;
    float light = texture(_FarShadowMap, vec3(map.xy * 0.5 + 0.5, clamp(map.z, 0.001, 1.0)));
    // Fade out at the edge of the map: beyond it, the last texels would be stretched to stripes.
    return mix(light, 1.0, smoothstep(0.94, 1.0, max(abs(map.x), abs(map.y))));
#endif
}

float cloudShadow(vec3 near)
{
    if (_OrvelSurfacesInAir > 0.0)
        return weatherCloudShadow(near);
    if (skyHorizon.w <= 0.0)
        return 1.0;

    vec2 place = (viewer.xz + near.xz + clock.x * vec2(2.6, 1.5)) / 6900.0;
#ifdef WITHOUT_NOISE_TEXTURES
    return 1.0 - skyHorizon.w * smoothstep(0.62, 0.76, 0.7 * noise(place * 30.0) + 0.3 * noise(place * 93.0));
#else
    return 1.0 - skyHorizon.w * textureLod(_DriftingShade, place, 0.0).r;
#endif
}

// Ambient occlusion of the ground by the things that stand on it.
float contactShade(vec3 near)
{
    const float reach = 1.9, tight = 0.6;

    // Find the contacts in reach first: most ground is far from all of them.
    uint close = 0u;
    for (int i = 0; i < contacts.length(); i++)
    {
        vec2 off = near.xz - contacts[i].reach.xz;
        close |= dot(off, off) < contacts[i].reach.w ? 1u << i : 0u;
    }

    float light = 1.0;
    for (; close != 0u; close &= close - 1u)
    {
        Contact c = contacts[findLSB(close)];
        vec3 off = near - c.place.xyz;
        vec2 beside = vec2(dot(off, c.right.xyz), dot(off, c.forward.xyz));
        vec2 outside = max(abs(beside) - vec2(c.right.w, c.forward.w) + 0.5, 0.0);
        if (max(outside.x, outside.y) >= reach)
            continue;

        float height = abs(dot(off, cross(c.forward.xyz, c.right.xyz))) + max(c.place.w - tight, 0.0);
        float open = clamp(length(outside) / reach + height * 0.4, 0.0, 1.0);
        light *= 1.0 - 0.88 * (1.0 - open) * (1.0 - open);
    }
    return light;
}

// Fraction of the sunlight that arrives, by the near and the far shadow maps.
float castShadow(vec3 near, vec3 normal)
{
    // The last cascade fades into the far shadow map.
    float distance = dot(near, viewForward.xyz), share = smoothstep(shadowEnds.w * 0.8, shadowEnds.w, distance);
    float far = share > 0.0 ? farShadow(near, normal) : 1.0;
    if (share >= 1.0)
        return far;

    // Normal offset: surfaces sample the map a little above themselves, or they would shade themselves in stripes. The flatter the sun strikes
    // them, the larger the offset.
    int cascade = int(distance > shadowEnds.x) + int(distance > shadowEnds.y) + int(distance > shadowEnds.z);
    float facing = clamp(dot(normal, sunDirection.xyz), 0.0, 1.0);
    vec3 place = near + normal * shadowPixels[cascade] * (0.6 + 2.4 * sqrt(1.0 - facing * facing));
    vec3 map = (shadowMatrices[cascade] * vec4(place, 1.0)).xyz;
    vec2 at = map.xy * 0.5 + 0.5;
    float light = 0.0;
    for (int y = 0; y < 2; y++)
        for (int x = 0; x < 2; x++)
            light += texture(_ShadowMap, vec4(at + (vec2(x, y) - 0.5) * viewDetail.y * 1.5, cascade, map.z));
    return mix(light * 0.25, far, share);
}

float sunShadow(vec3 near, vec3 normal)
{
    return (shadowEnds.x > 0.0 ? mix(castShadow(near, normal), 1.0, sunColor.w) : 1.0) * cloudShadow(near);
}

// Light from one direction on a rough surface: GGX with Smith-Schlick shadowing and Schlick's Fresnel.
vec3 reflectLight(Surface s, vec3 view, vec3 light, vec3 shine)
{
    float facing = dot(s.normal, light);
    if (facing <= 0.0)
        return vec3(0.0);

    vec3 middle = normalize(view + light);
    float nv = max(dot(s.normal, view), 0.001);
    float nh = max(dot(s.normal, middle), 0.0);
    // Rounding can take the cosine past 1. On a GPU the power of a negative number is NaN, which the bloom would spread to a flash.
    float vh = clamp(dot(view, middle), 0.0, 1.0);
    float a = s.roughness * s.roughness;
    float a2 = a * a;
    float spread = nh * nh * (a2 - 1.0) + 1.0;
    float k = a * 0.5;
    float mirrored = 0.25 * a2 / (spread * spread * (nv * (1.0 - k) + k) * (facing * (1.0 - k) + k));
    // Rough ground must not turn into a mirror when seen towards a low sun.
    vec3 fresnel = shine + max(1.0 - s.roughness - shine, 0.0) * pow(1.0 - vh, 5.0);
    vec3 diffuse = s.color * (1.0 - s.metal) * (1.0 - fresnel);
    return (diffuse + fresnel * mirrored) * facing;
}

vec3 lampLight(Surface s, vec3 view, vec3 shine)
{
    vec3 sum = vec3(0.0);
    for (int i = 0; i < int(viewer.w); i++)
    {
        vec3 way = lamps[i].place.xyz - s.near;
        float distance = length(way);
        float range = lamps[i].place.w;
        if (distance > range)
            continue;

        vec3 light = way / distance;
        float rest = 1.0 - pow(distance / range, 4.0);
        float strength = rest * rest / (1.0 + distance * distance);
        if (lamps[i].color.w > -1.5)
            strength *= smoothstep(lamps[i].color.w, lamps[i].direction.w, dot(-light, lamps[i].direction.xyz));
        sum += reflectLight(s, view, light, shine) * lamps[i].color.rgb * strength;
    }
    return sum;
}

// Reflection of the sky, with its clouds if the weather has rendered them.
vec3 skyMirrored(vec3 direction, float roughness)
{
    if (skySun.w <= 0.0)
        return skyColor(direction);
    return textureLod(_SkyReflection, vec3(direction.x, max(direction.y, 0.01), direction.z), roughness * max(skySun.w - 3.0, 0.0)).rgb;
}

// Ambient light on a surface, with less blue than it really has: eyes adapt to the light of the sky.
vec3 shadeLight(vec3 normal)
{
    return lightFrom(shade, normal);
}

// Ambient light: diffuse from sky and ground, specular from the sky's cube map.
vec3 ambientLight(Surface s, vec3 view, vec3 shine)
{
    vec3 around = shadeLight(s.normal);

    // Skip the cube map on a dull surface, where the reflection would look like the diffuse light.
    vec3 reflected = around;
    if (s.roughness < 0.88)
    {
        vec3 mirror = reflect(-view, s.normal);
        vec3 ahead = mix(ambientAt(vec3(0.0, -1.0, 0.0)), skyMirrored(mirror, s.roughness), smoothstep(-0.25, 0.15 + 0.3 * s.roughness, mirror.y));
        reflected = mix(ahead, around, s.roughness);
    }

    // Environment BRDF approximation (Karis 2014).
    float nv = max(dot(s.normal, view), 0.0);
    vec4 r = s.roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
    float a = min(r.x * r.x, exp2(-9.28 * nv)) * r.x + r.y;
    vec2 scale = vec2(-1.04, 1.04) * a + r.zw;
    return (s.color * (1.0 - s.metal) * around * 0.85 + reflected * (shine * scale.x + scale.y)) * s.occlusion;
}

// The light that a surface sends to the viewer. Lamps throw no shadows, so occlusion darkens their light in corners instead.
vec3 lit(Surface s)
{
#ifdef _ORVEL_SURFACE_WEATHER
    weather(s.near, s.occlusion, s.normal, s.color, s.roughness, s.metal);
#endif
    vec3 view = toViewer(s.near);
    vec3 shine = mix(vec3(0.04), s.color, s.metal);

    // Behind closed clouds there is no sun disc for wet surfaces to reflect.
    Surface dull = s;
    dull.roughness = max(s.roughness, 0.9 * overcast());
    vec3 sun = reflectLight(dull, view, sunDirection.xyz, shine) * sunColor.rgb;
    if (dot(s.normal, sunDirection.xyz) > 0.0)
        sun *= sunShadow(s.near, s.normal);
    return sun + lampLight(s, view, shine) * s.occlusion * s.occlusion + ambientLight(s, view, shine);
}

// Less haze than this is invisible, and its colour is expensive.
const float leastHaze = 0.002;

// Applies the haze between the viewer and a position.
vec3 fogged(vec3 color, vec3 near)
{
    float distance = length(near);
    if (_OrvelSurfacesInAir > 0.0)
    {
        float hidden = weatherFogShare(near.y, distance);
        return hidden < leastHaze ? color : mix(color, weatherFogColor(near / max(distance, 0.001)), hidden);
    }
    if (fogColor.w > 0.0)
        return mix(fogColor.rgb, color, exp(-fog.x * distance * (fogColor.w > 1.5 ? 1.0 : fog.x * distance)));

    float thickness = fog.x * max(distance - fog.z, 0.0) * exp(-fog.y * max(viewer.y + near.y * 0.5, 0.0));
    float share = min(1.0 - exp(-thickness), fog.w);
    if (share < leastHaze)
        return color;

    vec3 direction = normalize(vec3(near.x, max(near.y, 0.0) + distance * 0.03, near.z));
    return mix(color, skyColor(direction), share);
}
