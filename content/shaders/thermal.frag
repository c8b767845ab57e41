// Warmth instead of colours. Surfaces that face the viewer look a little warmer, which gives them their shape.
#include "view.glsl"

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
    float shape = 0.65 + 0.35 * abs(dot(normalize(normal), toViewer(near)));
    float haze = 1.0 - exp(-length(near) * fog.x);
    outColor = vec4(vec3(mix((0.06 + 0.94 * heat) * shape, 0.08, haze)), 1.0);
}
