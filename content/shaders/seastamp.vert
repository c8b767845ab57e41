// Draws something that lies on the sea into a window of the simulation.
#include "drawvalues.glsl"

uniform mat4 _OrvelWaterWindowVP;

out vec2 place;
out vec2 uv;
out vec4 tint;
flat out vec4 body;    // x, z, radius, weight or amount
flat out vec4 motion;  // velocity; w: how far the hull presses the water down

void main()
{
    Instance i = instances[inInstance];
    vec4 corner = vec4(inPosition, 1.0);
    place = vec2(dot(i.row0, corner), dot(i.row2, corner));
    uv = inUv;
    tint = inColor;
    body = motion = vec4(0.0);
#if defined(PASS_SIMINJECT) || defined(PASS_FOAMINJECT)
    body = drawValue(i, 0u);
#endif
#ifdef PASS_SIMINJECT
    motion = drawValue(i, 1u);
#endif
    gl_Position = _OrvelWaterWindowVP * vec4(place.x, dot(i.row1, corner), place.y, 1.0);
}
