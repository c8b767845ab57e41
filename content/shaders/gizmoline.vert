// Line of an editor's handle, _Width pixels wide. The normal is its direction, U the side of the vertex.
#include "mesh.glsl"

flat out vec4 color;
out float nearness;

void main()
{
    Instance i = instanceOfCorner();
    Material m = readMaterial(i.look.x);
    vec4 here = viewMatrix * vec4(placeNear(i, inPosition), 1.0), onward = viewMatrix * vec4(placeNear(i, inPosition + inNormal.xyz * 0.1), 1.0);
    vec2 along = normalize((onward.xy / onward.w - here.xy / here.w) * screen.xy + 1e-6);
    nearness = 1.0;
    color = m._Color;
    gl_Position = here + vec4(vec2(-along.y, along.x) * inUv.x * m._Width * screen.zw * here.w, 0.0, 0.0);
}
