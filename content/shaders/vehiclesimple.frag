// A cheaper shader for distant vehicles, and for tracks whose links are only a texture, which moves by an offset.
#include "light.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);

    // Derivatives are taken before the offset is added: outside of the triangle, material values may be missing.
    vec4 base = textureGrad(_BaseMap, uv + m._TrackOffset.xy, dFdx(uv), dFdy(uv)) * m._BaseColor;
    outColor = vec4(fogged(lit(Surface(near, normalize(normal), base.rgb, 1.0 - m._Smoothness, 0.0, 1.0)), near), 1.0);
}
