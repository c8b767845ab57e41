// The default surface: buildings, props, everything that needs nothing special.
#include "light.glsl"
#include "dissolve.glsl"
#include "snowcover.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);
    vec4 tint = unpackUnorm4x8(look.w);
    vec4 base = texture(_BaseMap, uv) * m._BaseColor * vertexColor * vec4(tint.rgb * tint.rgb, tint.a);
    Surface s = Surface(near, normalize(normal), base.rgb, 1.0 - m._Smoothness, m._Metallic, 1.0);
#ifdef _ENABLE_NORMAL
    s.normal = bumped(_BumpMap, uv);
#endif
#ifdef _ENABLE_MASK
    vec4 mask = texture(_MaskMap, uv);
    s.occlusion = mask.r;
    s.roughness = mask.g;
    s.metal = mask.b;
#endif

    // Discard only after the last texture is sampled: the neighbouring pixels are needed to choose a mip level.
#ifdef _ALPHATEST_ON
    if (base.a < m._Cutoff)
        discard;
    base.a = 1.0;
#endif
#ifdef _FADES
    if (chanceOfPixel() >= m._Alpha)
        discard;
#endif
#ifdef _GIVES_WAY
    if (chanceOfPixel() >= leftBeforeLens(near, 100.0))
        discard;
#endif

    if (_SnowCover > 0.0)
        s.color = underSnow(s.color, 0.75 * normalize(normal).y + 0.25 * s.normal.y, noise((viewer.xz + near.xz) * 0.6));
    s.occlusion *= contactShade(near);
    if (!gl_FrontFacing)
        s.normal = -s.normal;
    outColor = vec4(fogged(lit(s) + m._Emission.rgb, near), base.a);
}
