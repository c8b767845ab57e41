#define IS_GROUND
#include "light.glsl"
#include "thermal.glsl"

in vec3 near;
centroid in vec3 normal;
centroid in vec3 color;
layout(location = 0) out vec4 outColor;

void main()
{
#ifdef PASS_THERMAL
    outColor = warmth(0.12, normalize(normal), near);
#else
    outColor = vec4(fogged(lit(Surface(near, normalize(normal), color, 1.0, 0.0, contactShade(near))), near), 1.0);
#endif
}
