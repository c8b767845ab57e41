// The ground: its colour as seen from the air, and nearby the grain of grass, soil, crops and rock.
#define IS_GROUND
#include "light.glsl"
#include "thermal.glsl"
#include "groundview.glsl"

in vec3 near;
in vec2 ground;
in vec2 uv;
// Whatever decides about mipmaps comes from the vertices. Beyond a triangle's edge some drivers read no material.
flat in vec4 tiles;
flat in uint materialAt;
layout(location = 0) out vec4 outColor;

const float detailEnd = 110.0;
const float grainHeight = 0.6, shownDepth = 0.25;

struct Grain
{
    vec3 color;      // 0.5 changes nothing
    vec2 slope;
    float roughness;
};

// Where two kinds of ground meet, the higher grains show: stalks stand over soil, soil lies between stones.
// Only some pixels come here, so the steps between them are worked out before. This is half the cost of a picture: what will not
// show is not looked up.
Grain grainAt(Material m, vec4 cover, vec2 dx, vec2 dy)
{
    vec4 colors[4];
    vec4 heights = vec4(-1.0);
    float least = max(max(cover.x, cover.y), max(cover.z, cover.w)) - shownDepth;
    for (int i = 0; i < 4; i++)
    {
        colors[i] = vec4(0.5);
        if (cover[i] < 0.02 || cover[i] + grainHeight <= least)
            continue;

        colors[i] = textureGrad(_Details, vec3(ground * tiles[i], i), dx * tiles[i], dy * tiles[i]);
        heights[i] = cover[i] + colors[i].a * grainHeight;
        least = max(least, heights[i] - shownDepth);
    }

    float top = max(max(heights.x, heights.y), max(heights.z, heights.w)) - shownDepth;
    vec4 shares = max(heights - top, 0.0);
    shares /= dot(shares, vec4(1.0));

    Grain grain = Grain(vec3(0.0), vec2(0.0), dot(shares, m._Roughness));
    for (int i = 0; i < 4; i++)
    {
        if (shares[i] <= 0.0)
            continue;

        grain.color += colors[i].rgb * shares[i];
        grain.slope += (textureGrad(_DetailNormals, vec3(ground * tiles[i], i), dx * tiles[i], dy * tiles[i]).xy * 2.0 - 1.0) * shares[i];
    }
    return grain;
}

// From afar its repeats would show like the weave of a cloth. A larger one takes over, which costs a second look only where they meet.
vec4 mottlingAt(vec2 dx, vec2 dy, float distance)
{
    const float wideTile = mottlingTile * 7.3;
    float wide = smoothstep(detailEnd * 2.0, detailEnd * 3.2, distance);
    vec4 close = wide < 1.0 ? textureGrad(_Mottling, ground / mottlingTile, dx / mottlingTile, dy / mottlingTile) : vec4(0.5);
    vec4 far = wide > 0.0 ? textureGrad(_Mottling, ground / wideTile, dx / wideTile, dy / wideTile) : vec4(0.5);
    return (mix(close, far, wide) * 2.0 - 1.0) * (1.0 - 0.7 * smoothstep(1000.0, 4000.0, distance));
}

void main()
{
    Material m = readMaterial(materialAt);
    vec2 dx = shortened(dFdx(ground), dFdy(ground));
    vec2 dy = shortened(dFdy(ground), dFdx(ground));
    float distance = length(near);
    vec4 mottling = mottlingAt(dx, dy, distance);

    // Looking a little aside frays the edges of roads and fields, which would otherwise show their texels.
    vec2 frayed = uv + mottling.xy * 0.55 / m._Size.xy;
    vec3 color = textureGrad(_Colors, frayed, dx / m._Size.xy, dy / m._Size.xy).rgb;
    vec4 cover = textureGrad(_Cover, frayed, dx / m._Size.xy, dy / m._Size.xy);
    vec2 slope = texture(_Normals, uv).rg * 2.0 - 1.0;
    float bare = texture(_State, uv).r;
    if (texelFetch(_State, ivec2(ground / m._Size.z), 0).g > 0.5)
        discard;

    // Freshly dug ground is soil, whatever grew there.
    color = mix(color, m._Soil.rgb, bare);
    cover = mix(cover, vec4(0.0, 1.0, 0.0, 0.0), bare);

    // Meadows grow in tufts, lush here and dry there; tilled and trodden ground is more even.
    float uneven = dot(cover, vec4(1.0, 0.4, 0.35, 0.9));
    color *= 1.0 + uneven * (mottling.z * mix(0.4, 0.8, smoothstep(6.0, 45.0, distance)) + mottling.w * cover.x * vec3(0.3, 0.1, 0.2));
    slope += mottling.xy * uneven * 0.24;

    float roughness = dot(cover, m._Roughness);
    if (distance < detailEnd)
    {
        Grain grain = grainAt(m, cover, dx, dy);
        float share = 1.0 - smoothstep(detailEnd * 0.2, detailEnd, distance);
        color *= max(mix(vec3(1.0), grain.color * 2.0, share * 1.25), 0.15);
        slope += grain.slope * share;
        roughness = mix(roughness, grain.roughness, share);
    }

    vec3 normal = normalize(vec3(slope.x, sqrt(max(1.0 - dot(slope, slope), 0.05)), slope.y));
#ifdef PASS_THERMAL
    outColor = warmth(0.08 + 0.3 * dot(color, vec3(0.33)), normal, near);
#else
    outColor = vec4(fogged(lit(Surface(near, normal, color, roughness, 0.0, contactShade(near))), near), 1.0);
#endif
}
