// Light shafts: sunlight that the haze scatters towards the viewer, ray marched through the shadow maps. Alpha is the length of
// the ray.
#define IS_GROUND
#include "light.glsl"
#include "scenedistance.glsl"
#include "jitter.glsl"

in vec2 uv;
uniform vec4 _OrvelVolumetricsParams;    // steps, greatest distance, forward scattering g, strength
uniform vec4 _OrvelVolumetricsSize;
uniform vec4 _OrvelVolumetricsTemporal;  // number of the frame, weight of the last image
uniform mat4 _OrvelVolumetricsPrevViewProj;
uniform sampler2D _OrvelVolumetricsLow, _OrvelVolumetricsHistory;
layout(location = 0) out vec4 outColor;

void main()
{
    vec3 direction = directionAt(uv);
#ifdef PASS_MARCH
    float way = min(distanceAt(uv, direction), _OrvelVolumetricsParams.y), steps = max(_OrvelVolumetricsParams.x, 1.0);
    float jitter = jitterAt(_OrvelVolumetricsTemporal.x), sum = 0.0, hidden = 0.0;
    for (float i = 0.0; i < steps; i++)
    {
        // Most steps are near the viewer, where shadows are sharp. The fog gives the weight of each step, and its square root
        // lets thin haze show too.
        float at = way * pow((i + jitter) / steps, 2.5), end = way * pow((i + 1.0) / steps, 2.5);
        float share = sqrt(weatherFogShare(direction.y * end, end));
        sum += (share - hidden) * (shadowEnds.x > 0.0 ? castShadow(direction * at, vec3(0.0)) : 1.0) * pow(weatherCloudShadow(direction * at), 3.0);
        hidden = share;
    }

    float g = _OrvelVolumetricsParams.z, phase = (1.0 - g * g) / (12.566 * pow(1.0 + g * g - 2.0 * g * dot(direction, sunDirection.xyz), 1.5));
    outColor = finiteOr(vec4(sunColor.rgb * max(sum, 0.0) * phase * _OrvelVolumetricsParams.w, way), vec4(0.0, 0.0, 0.0, 1.0));
#else
    vec4 now = textureLod(_OrvelVolumetricsLow, uv, 0.0), least = now, most = now;
    for (int i = 0; i < 4; i++)
    {
        vec4 other = textureLod(_OrvelVolumetricsLow, uv + (vec2(i & 1, i >> 1) * 2.0 - 1.0) * _OrvelVolumetricsSize.zw, 0.0);
        least = min(least, other);
        most = max(most, other);
    }

    vec4 before = _OrvelVolumetricsPrevViewProj * vec4(direction * now.a, 1.0);
    vec2 at = before.xy / max(before.w, 0.001) * 0.5 + 0.5;
    float share = at == clamp(at, 0.0, 1.0) ? _OrvelVolumetricsTemporal.y : 0.0;
    outColor = mix(now, clamp(textureLod(_OrvelVolumetricsHistory, at, 0.0), least, most), share);
#endif
}
