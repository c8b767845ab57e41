// Trees, bushes and grass: they stand on their foot and sway in the wind.
#include "mesh.glsl"
#include "wind.glsl"

out vec3 near;
out vec3 normal;
out vec2 uv;
out float light;
flat out uint materialAt;

void main()
{
    Instance i = instances[inInstance];
    vec3 foot = vec3(i.row0.w, i.row1.w, i.row2.w);
    float height = length(vec3(i.row0.y, i.row1.y, i.row2.y));
    near = placeNear(i, inPosition) + swaying(foot, inPosition.y * height, height);
    normal = turned(i, inNormal.xyz);
    uv = inUv;
    light = inColor.r;
    materialAt = i.look.x;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
