#include "view.glsl"
#include "sky.glsl"
#include "noise.glsl"

in vec2 uv;
uniform uint materialPlace;
layout(location = 0) out vec4 outColor;

// Thin clouds on a flat sheet high above.
vec3 withClouds(vec3 color, vec3 direction, Material m)
{
    vec2 place = direction.xz / (direction.y + 0.06) * 1.1 + clock.x * m._CloudSpeed;
    float cover = noise(place) * 0.5 + noise(place * 2.1 + 3.7) * 0.27 + noise(place * 4.7 + 9.1) * 0.15 + noise(place * 10.3) * 0.08;
    float share = smoothstep(1.0 - m._CloudCover, 1.35 - m._CloudCover, cover) * smoothstep(0.01, 0.2, direction.y);
    vec3 light = mix(skyHorizon.rgb * 0.9, vec3(0.85) + sunColor.rgb * 0.12, 0.6 + 0.4 * cover);
    return mix(color, light, share * 0.85);
}

void main()
{
    Material m = readMaterial(materialPlace);
    vec3 direction = viewForward.w > 0.5 ? viewForward.xyz : normalize(nearFromDepth(uv, 0.5));
    vec3 color = skyColor(direction);
    float disc = smoothstep(sunDirection.w, sunDirection.w + 0.00002, dot(direction, sunDirection.xyz));
    color += sunColor.rgb * disc * 10.0;
    if (direction.y > 0.0 && m._CloudCover > 0.0)
        color = withClouds(color, direction, m);
    outColor = vec4(color, 1.0);
}
