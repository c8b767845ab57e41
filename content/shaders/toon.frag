// Cel-shaded figures.
#include "light.glsl"
#include "dissolve.glsl"
#include "surface.glsl"
#include "toon.glsl"

void main()
{
    Material m = readMaterial(look.x);
    vec4 base = texture(_BaseMap, uv) * m._BaseColor;
#ifdef _ALPHATEST_ON
    if (base.a < m._Cutoff)
        discard;
#endif
    if (chanceOfPixel() >= m._Alpha)
        discard;
    outColor = vec4(fogged(banded(Surface(near, normalize(normal), base.rgb, 1.0, 0.0, 1.0)), near), 1.0);
}
