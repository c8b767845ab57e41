#include "light.glsl"

in vec3 near;
flat in uint materialAt;
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = vec4(fogged(readMaterial(materialAt)._OutlineColor.rgb * ambientAt(vec3(0.0, 1.0, 0.0)), near), 1.0);
}
