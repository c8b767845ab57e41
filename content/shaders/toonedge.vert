// Inverted hull outline: the figure is drawn again, a little larger. Only its back faces are visible, and show as an edge.
#include "mesh.glsl"

out vec3 near;
flat out uint materialAt;

void main()
{
    Instance i = instanceOfCorner();
    materialAt = i.look.x;
    near = placeNear(i, inPosition) + facing(i, inNormal.xyz) * readMaterial(materialAt)._OutlineWidth;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
