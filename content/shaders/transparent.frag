// Glass and other transparent surfaces.
#include "light.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);
    vec4 tint = unpackUnorm4x8(look.w);
    vec4 base = texture(_BaseMap, uv) * m._BaseColor * vertexColor * vec4(tint.rgb * tint.rgb, tint.a);
    Surface s = Surface(near, normalize(gl_FrontFacing ? normal : -normal), base.rgb, 1.0 - m._Smoothness, 0.0, 1.0);
    outColor = vec4(fogged(lit(s), near), base.a);
}
