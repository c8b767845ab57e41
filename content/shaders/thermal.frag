// Thermal image of everything whose shader has no thermal pass.
#include "view.glsl"
#include "thermal.glsl"

in vec3 near;
in vec3 normal;
flat in uvec4 look;
layout(location = 0) out vec4 outColor;

void main()
{
#ifdef HAS_Heat
    float heat = readMaterial(look.x)._Heat;
#else
    float heat = 0.12;
#endif
    outColor = warmth(heat, normalize(normal), near);
}
