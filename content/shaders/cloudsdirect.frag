// Clouds that are ray marched in every frame. The march ignores the scene: whether a surface hides them is decided at full size,
// so that trees get no fringe.
#define USES_LIGHT_CACHE
#include "cloudshape.glsl"
#include "cloudcolor.glsl"
#include "scenedistance.glsl"
#include "jitter.glsl"
#include "cubic.glsl"

in vec2 uv;
uniform vec4 _OrvelCloudsDirectParams;  // number of the frame, weight of the last image, size
uniform mat4 _OrvelCloudsPrevViewProj;
uniform sampler2D _OrvelCloudsLow, _OrvelCloudsDepth, _OrvelCloudsHistory, _OrvelCloudsDirect;
layout(location = 0) out vec4 outColor;

#ifdef PASS_MARCH
layout(location = 1) out vec4 outDistance;
#endif

void main()
{
    vec3 direction = directionAt(uv);
#if defined(PASS_MARCH)
    float pixel = distance(direction, directionAt(uv + vec2(0.0, 1.0 / _OrvelCloudsDirectParams.w)));
    outColor = finiteOr(marchClouds(skyPlace(viewer.xyz), direction, _OrvelCloudWind.z, jitterAt(_OrvelCloudsDirectParams.x), pixel, 1e3, _OrvelCloudMarch.x), noClouds);
    outDistance = vec4(outColor.a < 0.99 ? outColor.b / (1.0 - outColor.a) : _OrvelCloudMarch.w);
#elif defined(PASS_RESOLVE)
    vec4 least = vec4(1e4), most = vec4(-1e4), mean = vec4(0.0);
    for (int i = 0; i < 9; i++)
    {
        vec2 off = vec2(i % 3, i / 3) - 1.0;
        vec4 other = textureLod(_OrvelCloudsLow, uv + off / _OrvelCloudsDirectParams.zw, 0.0);
        least = min(least, other);
        most = max(most, other);
        mean += other * (2.0 - abs(off.x)) * (2.0 - abs(off.y)) / 16.0;
    }

    vec4 before = _OrvelCloudsPrevViewProj * vec4(direction * max(textureLod(_OrvelCloudsDepth, uv, 0.0).r, 0.01) * 1000.0, 1.0);
    vec2 at = before.xy / max(before.w, 0.001) * 0.5 + 0.5;
    float share = at == clamp(at, 0.0, 1.0) ? _OrvelCloudsDirectParams.y : 0.0;
    vec4 now = mix(mean, textureLod(_OrvelCloudsLow, uv, 0.0), share * 0.7);
    outColor = finiteOr(mix(now, clamp(cubic(_OrvelCloudsHistory, at), least, most), share), noClouds);
#else
    // In front of surfaces and of the sea, clouds are drawn later with the atmosphere, if there is one.
    float distance = distanceAt(uv, direction);
    if (distance < skyDistance && _OrvelSurfacesInAir > 0.0)
        discard;
    outColor = colorClouds(textureLod(_OrvelCloudsDirect, uv, 0.0), direction, distance * 0.001) * _OrvelCloudMode.z;
#endif
}
