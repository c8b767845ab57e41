// The ground: its colour as seen from the air, and nearby the grain of grass, soil, crops and rock.
#define IS_GROUND
#include "light.glsl"
#include "thermal.glsl"
#include "groundview.glsl"

in vec3 near;
in vec2 ground;
in vec2 uv;
// Everything that affects the choice of mip levels comes from the vertices: outside of the triangle some drivers have no material
// values.
flat in vec4 tiles;
flat in uint materialAt;
layout(location = 0) out vec4 outColor;

const float detailEnd = 110.0;
const float grainHeight = 0.6, shownDepth = 0.25;

struct Grain
{
    vec3 color;      // factor on the ground's colour; 0.5 changes nothing
    vec2 slope;
    float roughness;
};

Grain grainOf(int layer, Material m, vec2 dx, vec2 dy, out float height)
{
    float tile = tiles[layer];
    vec3 at = vec3(ground * tile, layer);
    vec4 color = textureGrad(_Details, at, dx * tile, dy * tile);
    height = color.a * grainHeight;
    return Grain(color.rgb, textureGrad(_DetailNormals, at, dx * tile, dy * tile).xy * 2.0 - 1.0, m._Roughness[layer]);
}

int greatestOf(vec4 v)
{
    float most = max(max(v.x, v.y), max(v.z, v.w));
    return v.x == most ? 0 : v.y == most ? 1 : v.z == most ? 2 : 3;
}

// Height blending: where two kinds of ground meet, the higher grains show. Stalks stand over soil, soil lies between stones. A
// third kind would not be visible. Only some pixels come here, so the derivatives are computed before.
Grain grainAt(Material m, vec4 cover, vec2 dx, vec2 dy)
{
    float height, otherHeight;
    int first = greatestOf(cover);
    Grain grain = grainOf(first, m, dx, dy, height);
    height += cover[first];

    cover *= vec4(notEqual(ivec4(first), ivec4(0, 1, 2, 3)));
    float other = max(max(cover.x, cover.y), max(cover.z, cover.w));
    if (other < 0.02 || other + grainHeight <= height - shownDepth)
        return grain;

    Grain beside = grainOf(greatestOf(cover), m, dx, dy, otherHeight);
    otherHeight += other;
    vec2 shows = max(vec2(height, otherHeight) - max(height, otherHeight) + shownDepth, 0.0);
    float share = shows.y / (shows.x + shows.y);
    return Grain(mix(grain.color, beside.color, share), mix(grain.slope, beside.slope, share), mix(grain.roughness, beside.roughness, share));
}

// From afar the repeats of the texture would look like the weave of a cloth. A larger scale takes over; only where they meet are
// both sampled.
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

    // An offset by noise frays the edges of roads and fields, which would otherwise show their texels.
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
