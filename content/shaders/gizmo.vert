// Handle of an editor. A ring has a normal, and only the half that is nearer to the viewer is drawn.
#include "mesh.glsl"

flat out vec4 color;
out float nearness;

void main()
{
    Instance i = instanceOfCorner();
    Material m = readMaterial(i.look.x);
    vec3 near = placeNear(i, inPosition), middle = placeNear(i, vec3(0.0)), axis = m._RingNormal.xyz;
    vec3 sight = viewForward.w > 0.5 ? viewForward.xyz * 1e4 : middle, toEye = axis * dot(sight, axis) - sight;
    bool isHalved = axis != vec3(0.0) && length(toEye) > distance(near, middle);
    nearness = isHalved ? dot(normalize(toEye), normalize(near - middle)) : 1.0;
    color = m._Color;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
