// The water between a camera below the surface and the scene. The waterline may cross the image.
#include "light.glsl"
#include "seawaves.glsl"
#include "sealight.glsl"

in vec2 uv;
layout(location = 0) out vec4 outColor;

uniform vec4 _OrvelWaterUnderwater;  // density, how fast light fades with depth; w: spacing of the finest grid
uniform vec4 _OrvelWaterCaustics;    // 1 / size of the texture, strength, how far the caustics are bent, speed
uniform sampler2D _SceneDepth, _OrvelWaterUnderwaterSource, _OrvelWaterCausticsTex;

float surfaceAbove(vec3 near)
{
    vec2 local = viewer.xz - _OrvelWaterOrigin.xy + near.xz;
    int count = int(_OrvelWaterWaveParams.x);
    local -= wavesAt(local, _OrvelWaterUnderwater.w, 1.0, count).moved.xz;
    return _OrvelWaterWaveParams.y - viewer.y + wavesAt(local, _OrvelWaterUnderwater.w, 1.0, count).moved.y;
}

// Caustics: the net of light that waves throw onto the ground.
float caustics(vec3 near)
{
    float depth = _OrvelWaterWaveParams.y - viewer.y - near.y, moved = _OrvelWaterOrigin.w * _OrvelWaterCaustics.w, level = log2(length(near) / 12.0);
    vec2 at = (viewer.xz + near.xz + sunDirection.xz * depth) * _OrvelWaterCaustics.x;
    at += sin(at.yx * 5.0 + moved * 14.0) * _OrvelWaterCaustics.z * 0.2;
    float net = min(textureLod(_OrvelWaterCausticsTex, at + moved, level).r, textureLod(_OrvelWaterCausticsTex, at.yx * 0.8 - moved, level).r);
    return net * _OrvelWaterCaustics.y * smoothstep(0.0, 0.5, depth) * exp(-max(depth, 0.0) * _OrvelWaterUnderwater.y) * clamp(sunColor.g * sunDirection.y, 0.0, 1.0);
}

void main()
{
    vec3 lens = nearFromDepth(uv, 1.0), direction = normalize(lens);
    float surface = surfaceAbove(lens), submerged = smoothstep(-0.003, 0.003, surface - lens.y);
    vec2 at = uv;
#ifdef PASS_COPY
    at += sin(uv.yx * 23.0 + _OrvelWaterOrigin.w * 2.0) * 0.0015 * submerged;
#endif

    // The sea's surface is not in the depth buffer, so its distance is computed.
    vec3 solid = nearFromDepth(at, textureLod(_SceneDepth, at, 0.0).r);
    float toSurface = direction.y > 0.001 ? max(surface, 0.0) / direction.y : 1e5, way = min(length(solid), toSurface);
    float depth = max(surface - direction.y * min(way, 12.0), 0.0), sunk = length(solid) < toSurface ? max(surface - solid.y, 0.0) : 0.0;
    vec3 through = seaTransmittance(way * _OrvelWaterUnderwater.x * 1.6);
    vec3 glow = deepWater(direction, 1.0) * 2.2 * exp(-depth * _OrvelWaterUnderwater.y) * (1.0 - through) * submerged;
    through = mix(vec3(1.0), through * seaTransmittance(sunk * 0.5), submerged);

#if defined(PASS_TRANSMIT)
    outColor = vec4(through, 1.0);
#elif defined(PASS_INSCATTER)
    outColor = vec4(glow, 0.0);
#else
    float lit = sunk > 0.0 && way < 200.0 ? 1.0 + caustics(solid) * submerged : 1.0;
    outColor = vec4(textureLod(_OrvelWaterUnderwaterSource, at, 0.0).rgb * lit * through + glow, 1.0);
#endif
}
