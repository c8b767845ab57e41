// Positions the vertices made by tessellation.
#include "seaplace.glsl"

layout(triangles, fractional_odd_spacing, ccw) in;

in vec3 patchGrid[];
in vec2 patchStitch[];
in vec4 patchRing[];

void main()
{
    // Precise, or two triangles would round a shared corner differently, and the sky would show through the gaps.
    precise vec3 at = patchGrid[0] * gl_TessCoord.x + patchGrid[1] * gl_TessCoord.y + patchGrid[2] * gl_TessCoord.z;
    vec3 isCorner = step(1.0, gl_TessCoord);
    place(at.xy, at.z, patchStitch[0] * isCorner.x + patchStitch[1] * isCorner.y + patchStitch[2] * isCorner.z, patchRing[0]);
}
