// Sets into how many pieces each edge of the sea's grid is split. Two triangles always agree on their common edge.
#include "view.glsl"
#include "seawaves.glsl"

layout(vertices = 3) out;

uniform vec4 _OrvelWaterTess;  // length of a piece for each metre of distance, its minimum length, most pieces, distance at which tessellation ends

in vec3 cornerGrid[];
in vec2 cornerStitch[];
in vec4 cornerRing[];
out vec3 patchGrid[];
out vec2 patchStitch[];
out vec4 patchRing[];

float pieces(vec3 a, vec3 b)
{
    // Do not split an edge between two rings: the corners of both rings already meet there.
    if (min(a.z, b.z) >= 1.0 || max(a.z, b.z) <= 0.0)
        return 1.0;

    vec2 middle = 0.5 * (a.xy + b.xy) + _OrvelWaterOrigin.xy - viewer.xz;
    float away = length(vec3(middle, _OrvelWaterWaveParams.y - viewer.y));
    float wanted = distance(a.xy, b.xy) / max(away * _OrvelWaterTess.x, _OrvelWaterTess.y);
    return clamp(mix(wanted, 1.0, smoothstep(0.7, 1.0, away / _OrvelWaterTess.w)), 1.0, _OrvelWaterTess.z);
}

void main()
{
    patchGrid[gl_InvocationID] = cornerGrid[gl_InvocationID];
    patchStitch[gl_InvocationID] = cornerStitch[gl_InvocationID];
    patchRing[gl_InvocationID] = cornerRing[gl_InvocationID];
    if (gl_InvocationID == 0)
    {
        vec3 edges = vec3(pieces(cornerGrid[1], cornerGrid[2]), pieces(cornerGrid[2], cornerGrid[0]), pieces(cornerGrid[0], cornerGrid[1]));
        gl_TessLevelOuter[0] = edges.x;
        gl_TessLevelOuter[1] = edges.y;
        gl_TessLevelOuter[2] = edges.z;
        gl_TessLevelInner[0] = (edges.x + edges.y + edges.z) / 3.0;
    }
}
