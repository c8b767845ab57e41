#include "view.glsl"
#include "sky.glsl"
#include "noise.glsl"

in vec2 uv;
uniform uint materialPlace;
uniform sampler2D _SoftSky;
layout(location = 0) out vec4 outColor;

const int cloudSlices = 16;

// Cumulus clouds with flat bases, drawn as slices from below. They are dark where much cloud lies above or towards the sun. "A"
// is their transmittance.
vec4 withClouds(vec3 color, vec3 direction, Material m)
{
    vec2 onBase = direction.xz / (direction.y + 0.07) * 0.085, drift = clock.x * m._CloudSpeed * vec2(0.1, 0.06) + 0.31;
    vec2 sunward = sunDirection.xz * 0.012;
    float level = clamp(-log2(direction.y + 0.02) - 1.5, 0.0, 2.0);
    float glare = pow(max(dot(direction, sunDirection.xyz), 0.0), 10.0);

    vec4 clouds = vec4(0.0);
    for (int i = 0; i < cloudSlices && clouds.a < 0.98; i++)
    {
        float height = (float(i) + 0.5) / float(cloudSlices);
        vec2 place = onBase * (1.0 + 0.13 * height) + drift;
        float least = 0.765 - 0.5 * m._CloudCover + 0.14 * height * height;
        float heap = textureLod(_CloudMap, place, level).r - least;
        if (heap < -0.04)
            continue;

        float billow = textureLod(_CloudMap, place * 3.3 + height * 0.05, level).g;
        float thick = smoothstep(0.0, 0.06, heap + (billow - 0.62) * 0.12);
        float before = textureLod(_CloudMap, place + sunward, level).r - least;
        float shade = clamp(min(before, 0.12) * 6.0 + (0.6 - height) * 0.7 + (0.56 - billow) * 0.7, 0.0, 1.0);
        vec3 light = mix(m._CloudLight.rgb * (1.0 + glare), mix(m._CloudMiddle.rgb, m._CloudShade.rgb, 0.6 * shade), shade);
        clouds += vec4(light, 1.0) * thick * 0.5 * (1.0 - clouds.a);
    }

    // Distant clouds fade into the haze.
    clouds *= smoothstep(0.01, 0.2, direction.y);
    return vec4(clouds.rgb + color * (1.0 - clouds.a), 1.0 - clouds.a);
}

float starAt(vec3 direction)
{
    vec3 cell = floor(direction * 180.0);
    float chance = hash(cell.xy + cell.z * 7.31);
    return chance > 0.9985 ? (chance - 0.9985) * 600.0 : 0.0;
}

// The pass "Soft" draws what has no sharp edges.
void main()
{
    Material m = readMaterial(materialPlace);
    vec3 direction = viewForward.w > 0.5 ? viewForward.xyz : normalize(nearFromDepth(uv, 0.5));
#ifdef PASS_SOFT
    outColor = vec4(skyColor(direction), 1.0);
    if (direction.y > 0.0 && m._CloudCover > 0.0)
        outColor = withClouds(outColor.rgb, direction, m);
#else
    vec4 soft = textureLod(_SoftSky, uv, 0.0);
    vec3 beyond = m._SunDisc.rgb * smoothstep(sunDirection.w, sunDirection.w + 0.00002, dot(direction, sunDirection.xyz)) * 4.0;
    if (m._Stars > 0.0)
        beyond += starAt(direction) * m._Stars * smoothstep(0.0, 0.2, direction.y);
    outColor = vec4(soft.rgb + beyond * soft.a, 1.0);
#endif
}
