// The figure once more, a little larger. Only its inside is drawn, and shows as an edge.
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
