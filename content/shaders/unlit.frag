// A plain colour that no light changes.
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);
    vec4 tint = unpackUnorm4x8(look.w);
    outColor = texture(_BaseMap, uv) * m._BaseColor * vertexColor * vec4(tint.rgb * tint.rgb, tint.a);
}
