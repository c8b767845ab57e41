// Parts inside a vehicle. Their colour tells their state, so it must be the same in sun and shade.
#include "view.glsl"
#include "surface.glsl"

void main()
{
    vec4 color = readMaterial(look.x)._BaseColor;
    vec3 n = normalize(normal);
    float facing = abs(dot(n, toViewer(near)));
    float shade = 0.35 + 0.4 * facing + 0.35 * max(n.y, 0.0);
    outColor = vec4(color.rgb * shade, color.a * 0.85);
}
