// Tanks, ships and everything else that is painted, wears off and gets dirty.
// Mask map: R occlusion, G roughness, B metal, A where there is paint.
#include "light.glsl"
#include "surface.glsl"
#include "noise.glsl"
#include "toon.glsl"

// Triplanar mapping: patterns and dirt are projected from three sides, so that the seams of the vehicle's UVs do not show.
vec4 fromThreeSides(sampler2D map, vec3 scale)
{
    // Derivatives are taken before scaling: outside of the triangle, material values may be missing.
    vec3 dx = dFdx(local), dy = dFdy(local);

    // The normals of flat triangles are good enough to choose a side, and need no further input. They are computed in
    // millimetres, as pixels are, or the term against division by zero would outweigh them.
    vec3 share = pow(abs(normalize(cross(dx * 1000.0, dy * 1000.0) + vec3(0.0001))), vec3(4.0));
    share /= share.x + share.y + share.z;
    vec3 place = local * scale;
    dx *= scale;
    dy *= scale;
    return textureGrad(map, place.zy, dx.zy, dy.zy) * share.x + textureGrad(map, place.xz, dx.xz, dy.xz) * share.y +
        textureGrad(map, place.xy, dx.xy, dy.xy) * share.z;
}

#ifdef _KEYWORD_ENABLE_CAMO
vec3 camouflage(Material m)
{
    // At the default scale of 6 a pattern covers four metres.
    vec3 scale = 0.25 / 6.0 * vec3(m._CamoPatternMap_ST.x, m._CamoPatternMap_ST.y, m._CamoPatternMap_ST.x);
#ifdef _KEYWORD_ENABLE_CAMO_COLOR_TEX
    return fromThreeSides(_CamoColorTex, scale).rgb;
#else
    vec3 pattern = fromThreeSides(_CamoPatternMap, scale).rgb;
    vec3 color = mix(m._CamoBlackTint.rgb, m._CamoRedTint.rgb, pattern.r);
    color = mix(color, m._CamoGreenTint.rgb, pattern.g);
    return mix(color, m._CamoBlueTint.rgb, pattern.b);
#endif
}
#endif

#ifdef _KEYWORDENABLEDIRT
// Dirt gathers in corners, lies on what faces upwards, and comes in patches.
float dirtShare(Material m, vec3 facing, float occlusion)
{
    float where = 0.35 + 0.9 * (1.0 - occlusion) + 0.25 * max(facing.y, 0.0);
    float patches = 0.7 * noise(local.xz * 1.7 + local.y) + 0.6 * noise(local.zx * 6.0 + local.y * 4.0) + 0.35;
    float edge = 1.0 - m._DirtRange;
    return smoothstep(edge, edge + 0.6, where * patches) * 0.9;
}
#endif

void main()
{
    Material m = readMaterial(look.x);
    vec4 tint = unpackUnorm4x8(look.w);
    vec4 base = texture(_BaseMap, uv) * vec4(tint.rgb * tint.rgb, 1.0);
    vec4 mask = texture(_MaskMap, uv);
    // Things mounted on a vehicle take its paint, but bare metal, rubber and wood stay what they are.
    base.rgb *= mix(vec3(1.0), m._PaintTint.rgb, mask.a);
    // At the default smoothness of 0.5 the mask counts as it is; at 0 nothing shines.
    float roughness = clamp(1.0 - (1.0 - mask.g) * 2.0 * m._DefaultSmooth, 0.0, 1.0);
    Surface s = Surface(near, normalize(normal), base.rgb, roughness, mask.b, mask.r);
// Bumps would break the flat bands of a cartoon into specks.
#if defined(_ENABLE_NORMAL) && !defined(_TOON)
    s.normal = bumped(_BumpMap, uv);
#endif
#ifdef _KEYWORD_ENABLE_CAMO
    // The player's own paint mask does not know which parts of the model are bare metal, so these are left out here.
    float painted = mix(mask.a, texture(_PaintMask, uv).a * (1.0 - mask.b), m._HasPaintMask);
    s.color = mix(s.color, camouflage(m), m._Lerp * painted);
#endif
#ifdef _KEYWORDENABLEDIRT
    float dirt = dirtShare(m, s.normal, mask.r);
    s.color = mix(s.color, fromThreeSides(_DirtTex, vec3(0.5)).rgb, dirt);
    s.roughness = mix(s.roughness, 0.95, dirt);
    s.metal *= 1.0 - dirt;
#endif
    // The base colour is soot, which covers everything, even paint and dirt.
    s.color *= m._BaseColor.rgb;
#ifdef _TOON
    outColor = vec4(fogged(poster(s), near), 1.0);
#else
    outColor = vec4(fogged(lit(s), near), 1.0);
#endif
}
