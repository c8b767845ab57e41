// A cheaper coat for far-off vehicles, and for belts whose links are only painted on: they run by an offset.
#include "light.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);

    // Steps are those without the offset: beyond the edge of a triangle, what a material says may be missing.
    vec4 base = textureGrad(_BaseMap, uv + m._TrackOffset.xy, dFdx(uv), dFdy(uv)) * m._BaseColor;
    outColor = vec4(fogged(lit(Surface(near, normalize(normal), base.rgb, 1.0 - m._Smoothness, 0.0, 1.0)), near), 1.0);
}
