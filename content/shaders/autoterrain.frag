// Ground that players shape: what grows on it, sand where it lies low, and rock where it is steep.
#define IS_GROUND
#include "light.glsl"
#include "snowcover.glsl"
#include "surface.glsl"
#include "thermal.glsl"
#include "groundview.glsl"

const float steep = 0.8, steeper = 0.66;
const float sandBelow = 0.2;
const float patchSize = 41.0;

struct Layer
{
    vec3 color;
    float height;  // height of the layer's grain
    vec3 bump;
};

// Texture coordinates and their derivatives.
struct Spot
{
    vec2 at, dx, dy;
};

Spot scaled(Spot s, vec2 by)
{
    return Spot(s.at * by, s.dx * by, s.dy * by);
}

// Samples the texture at two sizes and angles, mixed in patches, so that its repeats do not line up.
void layerAt(sampler2D colors, sampler2D normals, Spot s, float patches, out vec4 color, out vec2 slope)
{
    color = vec4(0.0);
    slope = vec2(0.0);
    if (patches < 1.0)
    {
        color += textureGrad(colors, s.at, s.dx, s.dy) * (1.0 - patches);
        slope += (textureGrad(normals, s.at, s.dx, s.dy).xy * 2.0 - 1.0) * (1.0 - patches);
    }
    if (patches > 0.0)
    {
        const mat2 turn = mat2(0.0, -0.43, 0.43, 0.0);
        vec2 at = turn * s.at + 0.37, dx = turn * s.dx, dy = turn * s.dy;
        vec2 two = textureGrad(normals, at, dx, dy).xy * 2.0 - 1.0;
        color += textureGrad(colors, at, dx, dy) * patches;
        slope += vec2(-two.y, two.x) * patches;
    }
}

Layer levelLayer(sampler2D colors, sampler2D normals, Spot s, float patches)
{
    vec4 color;
    vec2 slope;
    layerAt(colors, normals, s, patches, color, slope);
    return Layer(color.rgb, color.a, vec3(slope.x, 0.0, slope.y));
}

// Rock is projected from two sides, so that it is not stretched on walls.
Layer rockLayer(Material m, vec3 up, vec2 size, float patches)
{
    vec2 sides = pow(abs(up.xz) + 0.01, vec2(3.0));
    sides /= sides.x + sides.y;
    vec3 dx = dFdx(local), dy = dFdy(local);
    vec4 east = vec4(0.0), north = vec4(0.0);
    vec2 eastSlope = vec2(0.0), northSlope = vec2(0.0);
    if (sides.x > 0.02)
        layerAt(_Cliff, _CliffNormal, scaled(Spot(local.zy, dx.zy, dy.zy), size.yx), patches, east, eastSlope);
    if (sides.y > 0.02)
        layerAt(_Cliff, _CliffNormal, scaled(Spot(local.xy, dx.xy, dy.xy), size), patches, north, northSlope);
    vec4 color = (east * sides.x + north * sides.y) / dot(sides, step(0.02, sides));

    // Nearby, the rock's own grain is added once more, much finer.
    float close = 1.0 - smoothstep(20.0, 70.0, length(near));
    if (close > 0.0)
    {
        bool isEast = sides.x > 0.5;
        Spot fine = isEast ? scaled(Spot(local.zy, dx.zy, dy.zy), size.yx * 5.3) : scaled(Spot(local.xy, dx.xy, dy.xy), size * 5.3);
        vec2 slope = (textureGrad(_CliffNormal, fine.at, fine.dx, fine.dy).xy * 2.0 - 1.0) * close * 0.8;
        color.rgb *= mix(1.0, 0.6 + 0.65 * textureGrad(_Cliff, fine.at, fine.dx, fine.dy).a, close);
        if (isEast)
            eastSlope += slope;
        else
            northSlope += slope;
    }

    // Rock has layers, some harder than others, and stains of running water.
    float along = dot(local.xz, vec2(0.7, -0.7)), bed = local.y * 0.75 + 1.6 * noise(local.xz / 13.0);
    float hard = noise(vec2(bed, along * 0.02)) * 0.65 + noise(vec2(bed * 3.1, along * 0.05)) * 0.35;
    float stains = noise(vec2(along * 0.9, local.y * 0.11));
    color.rgb *= (0.55 + 0.75 * hard) * (0.8 + 0.35 * stains);
    vec3 bump = vec3(northSlope.x * sides.y, eastSlope.y * sides.x + northSlope.y * sides.y + (hard - 0.5) * 0.7, eastSlope.x * sides.x);
    return Layer(color.rgb, color.a, bump);
}

void main()
{
    Material m = readMaterial(look.x);
    vec3 up = normalize(normal);
    vec2 perMetre = 1.0 / m._Size.xy, place = local.xz;
    Spot spot = Spot(place, shortened(dFdx(place), dFdy(place)), shortened(dFdy(place), dFdx(place)));
    float distance = length(near);
    float patches = smoothstep(0.4, 0.6, noise(place / patchSize));
    float fray = (noise(place * 0.21) - 0.5) + 0.5 * (noise(place * 0.9) - 0.5);
    Spot onMottling = scaled(spot, vec2(1.0 / mottlingTile));
    vec4 mottling = textureGrad(_Mottling, onMottling.at, onMottling.dx, onMottling.dy) * 2.0 - 1.0;

    float isLow = smoothstep(0.0, 0.8, -local.y - sandBelow - 0.6 * max(fray + 0.5 + mottling.z * 0.3, 0.0));
    float isSteep = 1.0 - smoothstep(steeper, steep, up.y + fray * 0.16 + mottling.z * 0.06);
    vec3 cover = vec3((1.0 - isLow) * (1.0 - isSteep), isLow * (1.0 - isSteep), isSteep);

    Layer layers[3];
    vec3 heights = vec3(-1.0);
    if (cover.x > 0.02)
        layers[0] = levelLayer(_Ground, _GroundNormal, scaled(spot, perMetre * m._GroundTiling.xy), patches);
    if (cover.y > 0.02)
        layers[1] = levelLayer(_Sand, _SandNormal, scaled(spot, perMetre * m._SandTiling.xy), patches);
    if (cover.z > 0.02)
        layers[2] = rockLayer(m, up, perMetre * m._CliffTiling.xy, patches);

    // Height blending: where two layers meet, the higher grains show, such as blades over sand, or sand between stones.
    for (int i = 0; i < 3; i++)
        heights[i] = cover[i] > 0.02 ? cover[i] + layers[i].height * 0.6 : -1.0;
    vec3 shares = max(heights - max(heights.x, max(heights.y, heights.z)) + 0.25, 0.0);
    shares /= dot(shares, vec3(1.0));
    vec3 color = vec3(0.0), bump = vec3(0.0);
    for (int i = 0; i < 3; i++)
    {
        if (shares[i] > 0.0)
        {
            color += layers[i].color * shares[i];
            bump += layers[i].bump * shares[i];
        }
    }

    // Meadows grow in tufts, lush here and dry there; sand and snow are more even.
    float green = smoothstep(1.0, 1.25, color.g / (color.r + 0.001)) * shares.x, uneven = mix(0.45, 1.0, green);
    float dry = smoothstep(0.45, 0.85, 0.6 * noise(place / 67.0) + 0.4 * noise(place / 17.0));
    color *= 1.0 + uneven * mottling.z * mix(0.4, 0.8, smoothstep(6.0, 45.0, distance)) + green * mottling.w * vec3(0.3, 0.1, 0.2);
    color *= mix(vec3(1.0), vec3(1.75, 1.3, 1.15), dry * green) * (0.9 + 0.2 * noise(place / 31.0 + 5.0));
    bump.xz += mottling.xy * uneven * 0.24 * (1.0 - shares.z);

    vec3 facing = normalize(up + bump * mix(0.8, 1.1, shares.z));
#ifdef PASS_THERMAL
    outColor = warmth(0.08 + 0.3 * dot(color, vec3(0.33)), facing, near);
#else
    Surface s = Surface(near, facing, color, mix(0.95, 0.85, shares.z), 0.0, contactShade(near));
    if (_SnowCover > 0.0)
        s.color = underSnow(s.color, 0.75 * up.y + 0.25 * s.normal.y, noise((viewer.xz + near.xz) * 0.6));
    outColor = vec4(fogged(lit(s), near), 1.0);
#endif
}
