// A cheaper coat for far-off vehicles, and for belts whose links are only painted on: they run by an offset.
#include "light.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);
    vec4 base = texture(_BaseMap, uv + m._TrackOffset.xy) * m._BaseColor;
    outColor = vec4(fogged(lit(Surface(near, normalize(normal), base.rgb, 1.0 - m._Smoothness, 0.0, 1.0)), near), 1.0);
}
