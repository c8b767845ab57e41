// Positions a mesh in this frame and in the last one. The three draw values are the rows of its last matrix.
#include "drawvalues.glsl"

out vec3 nearBefore;

void main()
{
    Instance i = instances[inInstance];
    nearBefore = placeNear(Instance(drawValue(i, 0u), drawValue(i, 1u), drawValue(i, 2u), i.look), inPosition);
    gl_Position = viewMatrix * vec4(placeNear(i, inPosition), 1.0);
}
