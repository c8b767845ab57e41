// Darker towards its outline, so that a ball looks like one.
#include "surface.glsl"

void main()
{
    vec4 color = readMaterial(look.x)._Color;
    outColor = vec4(color.rgb * (0.4 + 0.6 * abs(dot(normalize(normal), normalize(near)))), color.a);
}
