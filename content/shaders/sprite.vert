// A picture in the scene. A record holds:
// rows 0 and 1: its edges to the right and upwards, the first one zero if it faces the viewer; row 2: its size, 1 if that is a share of the view.
#include "mesh.glsl"

out vec2 uv;
out vec4 tint;

void main()
{
    Instance i = instances[inInstance];
    Material m = readMaterial(i.look.x);
    vec4 color = unpackUnorm4x8(i.look.w);
    vec3 center = vec3(i.row0.w, i.row1.w, i.row2.w) - viewer.xyz;
    vec3 right = i.row0.xyz;
    vec3 up = i.row1.xyz;
    if (dot(right, right) == 0.0)
    {
        // Upright in the picture, whichever way the viewer leans.
        vec2 size = i.row2.xy;
        if (i.row2.z > 0.5)
            size *= 2.0 * (viewForward.w > 0.5 ? 1.0 : dot(center, viewForward.xyz)) / length(vec3(viewMatrix[0][1], viewMatrix[1][1], viewMatrix[2][1]));
        up = normalize(vec3(viewMatrix[0][1], viewMatrix[1][1], viewMatrix[2][1]));
        right = cross(up, viewForward.xyz) * size.x;
        up *= size.y;
    }

    uv = inUv;
    tint = vec4(color.rgb * color.rgb, color.a) * m._BaseColor;
    gl_Position = viewMatrix * vec4(center + right * inPosition.x + up * inPosition.y, 1.0);
}
