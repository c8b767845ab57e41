// Effects of the weather on every surface: fog, cloud shadows, rain and snow. Without weather all of these are zero.
#include "view.glsl"
#include "sky.glsl"

// 1 while the quality tier has an atmosphere. Each surface then computes its own fog and cloud shadow: a fullscreen pass knows
// only the depth of opaque things, and would bury smoke and rain in the fog of what lies behind them.
uniform float _OrvelSurfacesInAir;
uniform vec4 _OrvelFog;                // density per km, falloff per 100 m, height below which it is even, start
uniform vec4 _OrvelFog2;               // density, falloff and height of a second layer; w: greatest opacity of both
uniform vec4 _OrvelFogParams;          // fraction of the sky's colours in the fog, glow around the sun, aerial perspective
uniform vec4 _OrvelPlanet;             // radius of the ground and of the air in km, sea level, the camera's altitude in km
uniform vec4 _OrvelCloudLayer;         // radius of base and top in km, coverage, density
uniform vec4 _OrvelCloudShadowParams;  // centre of the map on the clouds' base, 1 / its size, strength
uniform sampler2D _OrvelCloudShadow;

// 1 where clouds hide the whole sky.
float overcast()
{
    return clamp(2.0 * _OrvelCloudLayer.z - 1.0, 0.0, 1.0);
}

// Mean density of exponential height fog along a straight line between two heights, integrated analytically.
float fogLayer(vec3 layer, float from, float to)
{
    float falloff = layer.y * 0.01, low = min(from, to) - layer.z, high = max(from, to) - layer.z + 0.01;
    float even = min(high, 0.0) - min(low, 0.0), thinning = max(high, 0.0) - max(low, 0.0), drop = falloff * thinning;
    thinning *= exp(-falloff * max(low, 0.0)) * (drop > 0.01 ? (1.0 - exp(-drop)) / drop : 1.0);
    return layer.x * 0.001 * (even + thinning) / (even + max(high, 0.0) - max(low, 0.0) + 1e-5);
}

// Opacity of the fog in front of something at this distance, and this much higher than the viewer.
float weatherFogShare(float rise, float distance)
{
    float from = viewer.y - _OrvelPlanet.z;
    float density = fogLayer(_OrvelFog.xyz, from, from + rise) + fogLayer(_OrvelFog2.xyz, from, from + rise);
    return min(1.0 - exp(-density * max(distance - _OrvelFog.w, 0.0)), _OrvelFog2.w);
}

vec3 weatherFogColor(vec3 direction)
{
    vec3 sky = skyColor(normalize(vec3(direction.x, max(direction.y, 0.0) + 0.03, direction.z)));
    float glare = pow(max(dot(direction, sunDirection.xyz), 0.0), 8.0);
    return mix(fogColor.rgb, sky, _OrvelFogParams.x) + sunColor.rgb * glare * 0.04 * _OrvelFogParams.y;
}

// The map lies on the base of the clouds. A position is shaded by the point where its ray to the light crosses that base.
float weatherCloudShadow(vec3 near)
{
    vec3 place = viewer.xyz + near;
    float below = _OrvelPlanet.z + (_OrvelCloudLayer.x - _OrvelPlanet.x) * 1000.0 - place.y;
    vec2 at = (place.xz + sunDirection.xz * below / max(sunDirection.y, 0.03) - _OrvelCloudShadowParams.xy) * _OrvelCloudShadowParams.z;
    float holds = (1.0 - smoothstep(0.42, 0.5, max(abs(at.x), abs(at.y)))) * smoothstep(0.03, 0.12, sunDirection.y) * smoothstep(-300.0, 0.0, below);
    return 1.0 - _OrvelCloudShadowParams.w * holds * (1.0 - textureLod(_OrvelCloudShadow, at + 0.5, 0.0).r);
}

#ifdef _ORVEL_SURFACE_WEATHER
uniform vec4 _OrvelWetness;                 // wetness and snow of surfaces; amount of falling rain and snow
uniform sampler2D _OrvelSurfaceWeatherTex;  // R hollows, G drifts, B rings of drops, A when each of them falls

const vec3 snowColor = vec3(0.74, 0.77, 0.82);

float snowOn(float up, float drifts)
{
    return smoothstep(0.0, 0.3, _OrvelWetness.y * 1.45 * smoothstep(0.25, 0.85, up) - 0.1 - drifts);
}

// Rain darkens porous surfaces and makes them shine; snow lies on those that face the sky.
void weather(vec3 near, float occlusion, inout vec3 normal, inout vec3 color, inout float roughness, inout float metal)
{
    if (_OrvelWetness.x + _OrvelWetness.y <= 0.0)
        return;

#ifdef IS_GROUND
    vec2 place = viewer.xz + near.xz;
    vec2 pattern = textureLod(_OrvelSurfaceWeatherTex, place / 37.0, max(log2(length(near) / 40.0), 0.0)).rg;

    // Thin snow lies in the furrows and between the stalks first.
    float fine = textureLod(_OrvelSurfaceWeatherTex, place / 3.1, max(log2(length(near) / 3.0), 0.0)).g;
    pattern.g = pattern.g * 0.45 + fine * 0.35 + min(length(normal.xz) * 0.7, 0.35);
#else
    // Moving things get no pattern: one that is fixed to the world would crawl over them.
    vec2 pattern = vec2(1.0, 0.5);
#endif

    float wet = _OrvelWetness.x * clamp(normal.y * 0.5 + 0.7, 0.0, 1.0);
    color *= 1.0 - 0.42 * wet * roughness * (1.0 - metal);
#ifdef IS_GROUND
    // Water gathers on bare, level ground, and sinks into what is green.
    float bare = smoothstep(-0.1, 0.1, (color.r - color.g) / (color.g + 0.001));
    float puddle = smoothstep(0.0, 0.07, _OrvelWetness.x * (0.03 + 0.3 * bare) - pattern.r) * smoothstep(0.85, 0.95, normal.y);
    vec2 drop = textureLod(_OrvelSurfaceWeatherTex, place * 0.45, 0.0).ba;
    float age = fract(drop.y + clock.x * 1.3), behind = (1.0 - drop.x) - age;
    float ring = sin(behind * 22.0) * max(1.0 - abs(behind) * 5.0, 0.0) * (1.0 - age) * drop.x * _OrvelWetness.z * max(1.0 - length(near) / 25.0, 0.0);
    normal = normalize(mix(normal, vec3(ring * 0.5, 1.0, ring * 0.5), puddle));
    color *= 1.0 - 0.45 * puddle;
    roughness = mix(mix(roughness, 0.7 - 0.25 * bare, wet), 0.1, puddle);
#else
    roughness = mix(roughness, min(roughness, 0.24), wet * 0.9);
#endif

    float snow = snowOn(normal.y, pattern.g) * smoothstep(0.25, 0.7, occlusion);
    color = mix(color, snowColor * (1.1 - 0.35 * pattern.g), snow);
    roughness = mix(roughness, 0.85, snow);
    metal *= 1.0 - snow;
}

vec3 weatheredLeaves(vec3 near, vec3 normal, vec3 color)
{
    return mix(color * (1.0 - 0.25 * _OrvelWetness.x), snowColor, 0.6 * snowOn(normal.y * 0.6 + 0.35, 0.75 - 3.0 * color.g));
}
#endif
