// The surface of the sea: it reflects the sky, shows the ground where it is shallow, and foams on crests, at the shore and behind
// hulls.
#define IS_GROUND
// OpenGL guarantees only sixteen textures, and this shader has that many without the noise.
#define WITHOUT_NOISE_TEXTURES
#ifdef _ORVEL_WATER_REFRACTION
#define WITHOUT_FAR_SHADOWS
#endif
#include "light.glsl"
#include "seawaves.glsl"
#include "sealight.glsl"

in vec3 near;
in vec3 grid;
flat in vec4 ring;
layout(location = 0) out vec4 outColor;

uniform vec4 _OrvelWaterWind;        // xy: direction of the wind; w: rain
uniform vec4 _OrvelWaterSeaState;    // height of the waves; z: fraction of it from which crests foam; w: depth at which surf begins
uniform vec4 _OrvelWaterSss;         // strength of light through crests; yz: pinch where it begins and is full; w: exponent
uniform vec4 _OrvelWaterSurface;     // smoothness near and far, 1 / the far distance, lowest direction that is reflected
uniform vec4 _OrvelWaterEdge;        // depth over which the sea fades in; z: how close to the sun crests glow; w: reflected sunlight
uniform vec4 _OrvelWaterDetail;      // 1 / size of the ripples, how much larger the second ones are, their strength and speed
uniform vec4 _OrvelWaterDetailFade;  // distance where ripples begin to flatten, 1 / length of that fade, number of layers, 1 for rings of rain
uniform vec4 _OrvelWaterChop;        // 1 / size of the flipbook, its seconds, its strength
uniform vec4 _OrvelWaterFoam;        // colour of the foam
uniform vec4 _OrvelWaterFoamParams;  // amount on waves, amount everywhere, 1 / size of the texture, influence of the wind
uniform vec4 _OrvelWaterFoamMotion;  // speeds of two layers, and how much finer the second is
uniform vec4 _OrvelWaterFxMode;      // x: 1 if the mask holds the foam of ships
uniform vec4 _OrvelWaterFxParams;    // strength of the ships' foam, 1 / size of its texture, amount from which it is solid
uniform float _OrvelWaterDebug;
uniform sampler2D _OrvelWaterNormalTex, _OrvelWaterFoamTex, _OrvelWaterFxTex, _OrvelWaterFxFoamTex, _OrvelWaterFxRampTex;

#ifdef _ORVEL_WATER_LITE
uniform sampler2D _SeaFloor;
uniform vec4 _SeaFloorArea;  // centre of the map, 1 / its size, depth in metres of a full green channel
#else
uniform sampler2D _SceneDepth;
uniform sampler3D _OrvelWaterChopTex;
#ifdef _ORVEL_WATER_REFRACTION
#define REFRACTS
uniform sampler2D _SceneColor;
#endif
#endif

const vec3 up = vec3(0.0, 1.0, 0.0), sand = vec3(0.3, 0.27, 0.17);

float seconds()
{
    return _OrvelWaterOrigin.w;
}

// x: vertical depth; y: depth along the line of sight.
vec2 depthAt(vec2 place, vec3 view)
{
#ifdef _ORVEL_WATER_LITE
    vec2 uv = (place - _SeaFloorArea.xy) * _SeaFloorArea.z;
    vec2 depths = textureLod(_SeaFloor, uv + 0.5, 0.0).rg * vec2(4.0, _SeaFloorArea.w);
    float depth = _SeaFloorArea.z > 0.0 ? mix(depths.x, depths.y, smoothstep(3.0, 3.9, depths.x)) : 30.0;
    depth = mix(depth, 30.0, smoothstep(0.47, 0.5, max(abs(uv.x), abs(uv.y))) * smoothstep(0.0, 0.3, depth + step(0.5, max(abs(uv.x), abs(uv.y)))));
    depth = max(depth + near.y + viewer.y - _OrvelWaterWaveParams.y, 0.0);
#else
    float depth = max(near.y - nearFromDepth(gl_FragCoord.xy * screen.zw, texelFetch(_SceneDepth, ivec2(gl_FragCoord.xy), 0).r).y, 0.0);
#endif
    // Refraction bends a flat line of sight down, so its path through the water is never much longer than the depth.
    return vec2(depth, depth * inversesqrt(1.0 - 0.56 * (1.0 - view.y * view.y)));
}

vec2 rippleAt(vec2 at)
{
    return 0.5 - texture(_OrvelWaterNormalTex, at).xy;
}

// Rings of raindrops: each cell of a grid gets a drop now and then.
vec2 rainRings(vec2 place)
{
    vec2 cell = floor(place), off = fract(place) - 0.3 - 0.4 * vec2(hash(cell), hash(cell + 7.0));
    float age = fract(seconds() * 1.3 + hash(cell + 3.0)), behind = length(off) / 0.3 - age;
    return off / (length(off) + 0.001) * sin(behind * 16.0) * max(1.0 - abs(behind) * 4.0, 0.0) * (1.0 - age) * 0.5;
}

// Ripples that are too small for the waves. Gusts roughen them in patches, which also hides that their texture repeats.
vec2 ripples(vec2 place, float away)
{
    const mat2 askew = mat2(0.82, 0.57, -0.57, 0.82);
    vec2 at = place * _OrvelWaterDetail.x, drift = vec2(0.8, 0.6) * seconds() * _OrvelWaterDetail.w;
    float gust = 0.55 + 0.9 * noise(place / 70.0 - drift * 0.4), fine = 1.0 - 0.75 * clamp((away - _OrvelWaterDetailFade.x) * _OrvelWaterDetailFade.y, 0.0, 1.0);
    vec2 slope = rippleAt(askew * at / (_OrvelWaterDetail.y * 1.7) - drift * 0.45) * askew * 0.9;
    slope += rippleAt(at.yx / (_OrvelWaterDetail.y * 7.3) - drift * 0.13).yx * 0.6 * smoothstep(30.0, 250.0, away);
#ifndef _ORVEL_WATER_FAR
    slope += rippleAt(at - drift) * fine;
    if (_OrvelWaterDetailFade.z > 1.0)
        slope += askew * rippleAt(at * askew * _OrvelWaterDetail.y + drift.yx * 1.5) * fine * 0.6;
#ifndef _ORVEL_WATER_LITE
    slope += (0.5 - textureLod(_OrvelWaterChopTex, vec3(place * _OrvelWaterChop.x, seconds() / _OrvelWaterChop.y), 0.0).xy) * _OrvelWaterChop.z * (1.0 - smoothstep(15.0, 70.0, away));
    if (_OrvelWaterDetailFade.w * _OrvelWaterWind.w > 0.0 && away < 40.0)
        slope += (rainRings(place * 1.4) + rainRings(place.yx * 0.9 + 0.5).yx) * _OrvelWaterWind.w * (1.0 - away / 40.0) * 2.0;
#endif
#endif
    return slope * gust * _OrvelWaterDetail.z * (1.3 + 0.8 * _OrvelWaterFoamParams.w);
}

// The more foam there is, the more of its texture shows: first the threads between the bubbles, then all of it.
float foamed(float amount, float pattern)
{
    return smoothstep(0.0, 0.4, amount * 1.25 + pattern - 1.0) * smoothstep(0.0, 0.12, amount);
}

// Lines of foam that run up the shallows, and a fringe where the water ends.
float surf(vec2 place, float depth)
{
    float shallow = depth / _OrvelWaterSeaState.w, along = noise(place / 16.0);
    float breaker = fract(shallow * 2.2 + seconds() * 0.16 + along * 0.9);
    return max(smoothstep(0.0, 0.07, breaker) * pow(1.0 - breaker, 3.0) * (1.0 - smoothstep(0.25, 1.0, shallow)) * (0.7 + 0.6 * along), 0.75 * (1.0 - smoothstep(0.02, 0.17, shallow)));
}

vec3 glint(vec3 normal, vec3 view, float roughness)
{
    float a2 = roughness * roughness, nh = max(dot(normal, normalize(view + sunDirection.xyz)), 0.0), spread = nh * nh * (a2 - 1.0) + 1.0;
    float fresnel = 0.02 + 0.98 * pow(1.0 - clamp(dot(view, normalize(view + sunDirection.xyz)), 0.0, 1.0), 5.0);
    return sunColor.rgb * min(fresnel * a2 / (spread * spread * 4.0 * max(dot(normal, view), 0.25)), 12.0) * smoothstep(0.0, 0.05, sunDirection.y) * (1.0 - overcast());
}

// Seen from below, the whole sky is in a circle overhead (Snell's window), surrounded by reflections of the deep.
vec3 fromBelow(vec3 normal, vec3 view, float foam)
{
    vec3 outside = refract(-view, -normal, 1.33);
    vec3 sky = skyMirrored(normalize(outside + up * 0.01), 0.1) + sunColor.rgb * 3.0 * pow(max(dot(outside, sunDirection.xyz), 0.0), 60.0);
    return mix(mix(deepWater(reflect(-view, normal), 1.0) * 2.5, sky, smoothstep(0.0, 0.4, outside.y)), ambientAt(up), 0.6 * foam);
}

void main()
{
    vec2 place = grid.xy + _OrvelWaterOrigin.xy, drawn = viewer.xz + near.xz;
    vec3 view = toViewer(near);
    float away = length(near);
    Waves waves = wavesAt(grid.xy, ring.x * (1.0 + grid.z), 1.0 - grid.z * ring.y, int(ring.z));
    vec2 slope = waves.slope + ripples(place, away), depth = depthAt(drawn, view);

    vec2 drift = _OrvelWaterFoamMotion.xy * seconds();
    float pattern = 0.6 * texture(_OrvelWaterFoamTex, place * _OrvelWaterFoamParams.z + drift.x * vec2(0.8, 0.6) + slope * 0.02).r
        + 0.4 * texture(_OrvelWaterFoamTex, place.yx * _OrvelWaterFoamParams.z * _OrvelWaterFoamMotion.z - drift.y * vec2(0.1, 0.2)).r;

    // Crests break where they are high and pinched.
    float crest = waves.moved.y / _OrvelWaterSeaState.x, pinch = 1.0 - waves.jacobian;
    float breaking = max(_OrvelWaterWaveParams.z - waves.jacobian, 0.0) + smoothstep(_OrvelWaterSeaState.z, 0.6, crest) * 0.5 * smoothstep(0.3, 0.75, noise(place / 6.0 + drift.y));
    float stirred = 0.0;
#ifndef _ORVEL_WATER_FAR
    if (_OrvelWaterDynMode.x > 0.0)
    {
        vec3 at = inWindow(place, _OrvelWaterDynParams);
        slope += slopeOf(_OrvelWaterDynNormalTex, at.xy) * at.z;
        stirred = textureLod(_OrvelWaterDynTex, at.xy, 0.0).g * at.z;
    }
#endif
    if (_OrvelWaterWakeMode.x > 0.0)
    {
        vec3 at = inWindow(place, _OrvelWaterWakeParams);
        slope += slopeOf(_OrvelWaterWakeNormalTex, at.xy) * at.z;
        stirred += texture(_OrvelWaterWakeTex, at.xy).g * at.z;
    }

    float foam = foamed(max(max(0.7 * (1.0 - exp(-2.0 * breaking * _OrvelWaterFoamParams.x * _OrvelWaterWaveParams.w)) + _OrvelWaterFoamParams.y, surf(drawn, depth.x)), 0.8 * stirred / (0.3 + stirred)), pattern);
    if (_OrvelWaterFxMode.x > 0.0)
    {
        // The ramp gives the weights of three patterns: the solid churn at the stern, lace further back, and last a few bubbles.
        float mask = textureLod(_OrvelWaterFxTex, gl_FragCoord.xy * screen.zw, 0.0).r * _OrvelWaterFxParams.x;
        vec3 shares = textureLod(_OrvelWaterFxRampTex, vec2(mask / max(_OrvelWaterFxParams.z, 0.01), 0.5), 0.0).rgb;
        foam = max(foam, min(dot(shares, texture(_OrvelWaterFxFoamTex, place * _OrvelWaterFxParams.y + slope * 0.03).rgb), 1.0) * (0.6 + 0.6 * pattern));
        stirred += mask;
    }
    foam = min(foam, 1.0);

    vec3 normal = normalize(vec3(-slope.x, 1.0, -slope.y));
    if (!gl_FrontFacing && viewer.y < _OrvelWaterWaveParams.y + _OrvelWaterSeaState.x)
    {
        outColor = vec4(fromBelow(normal, view, foam), 1.0);
        return;
    }

    // Waves that are too small to be drawn still blur the reflection, and turn their faces to the viewer.
    float distant = min(away * _OrvelWaterSurface.z, 1.0), blur = 1.0 - mix(_OrvelWaterSurface.x, _OrvelWaterSurface.y, sqrt(distant));
    float roughness = sqrt(pow(blur, 4.0) + ring.w * distant + 0.001);
    normal = normalize(normal + vec3(view.x, 0.0, view.z) * (0.03 + 0.7 * roughness));
    float mirror = 0.02 + 0.98 * pow(1.0 - clamp(dot(normal, view), 0.0, 1.0), 5.0), sun = sunShadow(near, up);
    vec3 mirrored = reflect(-view, normal);
    mirrored.y = max(abs(mirrored.y), _OrvelWaterSurface.w);

    // Subsurface scattering: sunlight shines green through crests in front of it, and through the bubbles below a wake.
    vec3 daylight = ambientAt(up) * 0.85 + sunColor.rgb * sun * max(sunDirection.y, 0.0);
    float thin = pow(smoothstep(_OrvelWaterSss.y, _OrvelWaterSss.z, pinch + 0.5 * crest), _OrvelWaterSss.w);
    float behind = pow(max(dot(-view, sunDirection.xyz) * 0.5 + 0.5, 0.0), _OrvelWaterEdge.z);
    vec3 inside = deepWater(-view, 0.7 + 0.3 * sun) * (1.0 + 1.5 * dot(slope, view.xz)) + _OrvelWaterScattering.rgb * (sunColor.rgb * sun * _OrvelWaterEdge.w * max(dot(normal, sunDirection.xyz), 0.0)
        + daylight * vec3(0.8, 1.0, 0.7) * (0.25 * _OrvelWaterSss.x * thin * (0.15 + behind) + 1.2 * min(stirred, 1.0)));

    // Light passes through the water twice: down to the ground, and up to the viewer.
    vec3 through = seaTransmittance(depth.x + depth.y), below = max(inside, 0.0) * (1.0 - through);
#ifdef REFRACTS
    vec2 uv = gl_FragCoord.xy * screen.zw, bent = uv - slope * _OrvelWaterVolume.w * min(depth.x, 1.0) * min(12.0 / away, 1.0);
    bool isBelow = nearFromDepth(bent, textureLod(_SceneDepth, bent, 0.0).r).y < near.y;
    below += textureLod(_SceneColor, isBelow ? bent : uv, 0.0).rgb * through;
    float clear = 0.0;
#else
    // Blending has one opacity for all colours. The rest of green and blue that gets through is taken to come from sand.
    float clear = through.r;
    below += (through - clear) * sand * daylight * 0.6;
#endif

    float open = 1.0;
#if !defined(_ORVEL_WATER_FAR) && !defined(_ORVEL_WATER_LITE)
    // Beside a hull the water reflects its side instead of the sky. Keels are about 1.2 m deep.
    open = contactShade(near - up * 1.2);
#endif
    vec3 color = mix(below, skyMirrored(normalize(mirrored), blur * 0.5) * open, mirror) * (0.5 + 0.5 * open) + glint(normal, view, roughness) * sun * open;
    float cover = mix(1.0 - clear * (1.0 - mirror), 1.0, foam);
    color = mix(color, _OrvelWaterFoam.rgb * daylight * 0.62, foam);
    outColor = vec4(fogged(color / max(cover, 0.001), near) * cover, cover) * smoothstep(0.0, _OrvelWaterEdge.x * (1.0 - 0.75 * foam), depth.x);

#ifdef _ORVEL_WATER_DEBUG
    vec3 views[5] = vec3[](vec3(0.5 + 0.25 * (near.y + viewer.y - _OrvelWaterWaveParams.y)), normal * 0.5 + 0.5, vec3(foam), vec3(fract(log2(ring.x) * 0.37), grid.z, 0.3), vec3(stirred));
    outColor = vec4(views[clamp(int(_OrvelWaterDebug) - 1, 0, 4)], 1.0);
#endif
}
