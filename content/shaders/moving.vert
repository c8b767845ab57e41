// A mesh at its current position, and at that of the last frame: its three values are the rows of that matrix.
#include "drawvalues.glsl"

out vec3 nearBefore;

void main()
{
    Instance i = instances[inInstance];
    nearBefore = placeNear(Instance(drawValue(i, 0u), drawValue(i, 1u), drawValue(i, 2u), i.look), inPosition);
    gl_Position = viewMatrix * vec4(placeNear(i, inPosition), 1.0);
}
