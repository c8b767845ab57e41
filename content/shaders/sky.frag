#include "view.glsl"
#include "sky.glsl"
#include "noise.glsl"

in vec2 uv;
uniform uint materialPlace;
layout(location = 0) out vec4 outColor;

// Heaps and streaks of cloud on a sheet high above: how thick they are in a place.
float cloudAt(vec2 place, float cover)
{
    vec2 warped = place + 0.35 * vec2(noise(place * 1.3 + 4.0), noise(place * 1.3 + 11.0));
    float heaps = noise(warped) * 0.52 + noise(warped * 2.3 + 3.7) * 0.26 + noise(warped * 5.1 + 9.1) * 0.14 + noise(warped * 11.3) * 0.08;
    return smoothstep(1.0 - cover, 1.42 - cover, heaps);
}

// Clouds are bright towards the sun, and darker where it must shine through them.
vec3 withClouds(vec3 color, vec3 direction, Material m)
{
    vec2 place = direction.xz / (direction.y + 0.09) * 1.2 + clock.x * m._CloudSpeed;
    float thick = cloudAt(place, m._CloudCover);
    if (thick <= 0.0)
        return color;

    vec2 sunward = sunDirection.xz / (sunDirection.y + 0.35) * 0.16;
    float before = cloudAt(place + sunward, m._CloudCover);
    vec3 light = mix(m._CloudLight.rgb, m._CloudMiddle.rgb, clamp(before * 0.75 + thick * 0.3, 0.0, 1.0));
    light = mix(light, m._CloudShade.rgb, 0.35 * before * thick);
    float towardsSun = max(dot(direction, sunDirection.xyz), 0.0);
    light += m._CloudLight.rgb * 0.5 * pow(towardsSun, 12.0) * (1.0 - thick);

    // Far ones melt into the haze.
    float share = (1.0 - exp(-2.6 * thick)) * smoothstep(0.015, 0.22, direction.y);
    return mix(color, light, share);
}

float starAt(vec3 direction)
{
    vec3 cell = floor(direction * 180.0);
    float chance = hash(cell.xy + cell.z * 7.31);
    return chance > 0.9985 ? (chance - 0.9985) * 600.0 : 0.0;
}

void main()
{
    Material m = readMaterial(materialPlace);
    vec3 direction = viewForward.w > 0.5 ? viewForward.xyz : normalize(nearFromDepth(uv, 0.5));
    vec3 color = skyColor(direction);
    if (m._Stars > 0.0)
        color += starAt(direction) * m._Stars * smoothstep(0.0, 0.2, direction.y);
    color += m._SunDisc.rgb * smoothstep(sunDirection.w, sunDirection.w + 0.00002, dot(direction, sunDirection.xyz)) * 4.0;
    if (direction.y > 0.0 && m._CloudCover > 0.0)
        color = withClouds(color, direction, m);
    outColor = vec4(color, 1.0);
}
