// The ordinary way to place a mesh.
#include "mesh.glsl"

#ifdef PASS_DEPTH
out vec2 uv;
flat out uint materialAt;

void main()
{
    Instance i = instanceOfCorner();
    uv = inUv;
    materialAt = i.look.x;
    gl_Position = viewMatrix * vec4(placeNear(i, inPosition), 1.0);
}
#else
out vec3 near;
out vec3 normal;
out vec4 tangent;
out vec2 uv;
out vec4 vertexColor;
out vec3 local;
flat out uvec4 look;

void main()
{
    Instance i = instanceOfCorner();
    near = placeNear(i, inPosition);
    normal = facing(i, inNormal.xyz);
    tangent = vec4(turned(i, inTangent.xyz), inTangent.w * handOf(i));
    uv = inUv;
    vertexColor = inColor;
    local = inPosition;
    look = i.look;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
#endif
