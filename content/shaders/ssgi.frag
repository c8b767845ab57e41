// Screen-space ambient occlusion and one bounce of global illumination. The frame is multiplied by the result, because the
// colours of surfaces are not known apart from their light.
#include "view.glsl"
#include "sky.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform sampler2D _Bounced;
uniform sampler2D _SceneDepth;
uniform sampler2D _SceneNormals;
uniform vec4 _Indirect;  // strength of the bounced light; distance up to which surfaces block ambient light
layout(location = 0) out vec4 outColor;

const int taps = 12;
const float bounceReach = 4.0;
const float furthest = 150.0;

// Uses the centre of the pixel that the depth belongs to, or flat ground would seem rough.
vec3 placeAt(vec2 at)
{
    ivec2 pixel = clamp(ivec2(at * screen.xy), ivec2(0), ivec2(screen.xy) - 1);
    return nearFromDepth((vec2(pixel) + 0.5) * screen.zw, texelFetch(_SceneDepth, pixel, 0).r);
}

void main()
{
    vec3 place = placeAt(uv);
    float distance = length(place);
    outColor = vec4(1.0, 1.0, 1.0, min(distance, 60000.0));
    if (distance > furthest)
        return;

#ifdef PASS_GATHER
    vec3 normal = textureLod(_SceneNormals, uv, 0.0).xyz * 2.0 - 1.0;
    float magnification = 0.5 * length(vec3(viewMatrix[0][1], viewMatrix[1][1], viewMatrix[2][1]));
    float reach = min(max(bounceReach, _Indirect.y * 2.0) * magnification / distance, 0.25);

    // Each pixel in a block of 4 by 4 samples different positions; the next pass averages them.
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
    float start = (float(cell.x * 4 + cell.y) + 0.5) / 16.0;
    vec3 bounce = vec3(0.0);
    float shade = 0.0;
    for (int i = 0; i < taps; i++)
    {
        float share = (float(i) + fract(start * 7.0)) / float(taps), angle = float(i) * 2.39996 + start * 6.283;
        vec2 at = uv + vec2(cos(angle) * screen.y * screen.z, sin(angle)) * (reach * share * share + 1.5 * screen.w);
        vec3 way = placeAt(at) - place;
        float apart = max(length(way), 0.001);
        float seen = max(dot(normal, way) / apart - 0.15, 0.0);
        float close = 1.0 - smoothstep(_Indirect.y, _Indirect.y * 2.0, apart);
        shade += seen * close;
        bounce += min(textureLod(_Source, at, 0.0).rgb, 2.0) * seen * (1.0 - 0.7 * close) * (1.0 - smoothstep(bounceReach * 0.5, bounceReach * 1.5, apart));
    }

    vec3 light = ambientAt(normal) + 0.25 * sunColor.rgb * max(dot(normal, sunDirection.xyz), 0.0) + 0.02;
    vec3 factor = max(1.0 - shade * 4.0 / float(taps), 0.3) + min(bounce * (18.0 / float(taps)) * _Indirect.x / light, 1.0);
    outColor.rgb = mix(factor, vec3(1.0), smoothstep(furthest * 0.5, furthest, distance));
#else
    vec2 pixel = 1.0 / vec2(textureSize(_Bounced, 0));
    vec4 sum = vec4(0.001);
    for (int i = 0; i < 16; i++)
    {
        vec4 other = textureLod(_Bounced, uv + (vec2(i & 3, i >> 2) - 1.5) * pixel, 0.0);
        sum += vec4(other.rgb, 1.0) * max(1.0 - abs(other.a - distance) / (0.12 * distance), 0.0);
    }
    outColor.rgb = sum.rgb / sum.a;
#endif
}
