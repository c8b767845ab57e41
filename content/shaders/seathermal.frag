// Thermal image of the sea: cold, and hiding what is in it.
#include "seawaves.glsl"
#include "view.glsl"
#include "thermal.glsl"

in vec3 near;
in vec3 grid;
flat in vec4 ring;
layout(location = 0) out vec4 outColor;

void main()
{
    vec2 slope = wavesAt(grid.xy, ring.x * (1.0 + grid.z), 1.0 - grid.z * ring.y, int(ring.z)).slope;
    outColor = warmth(0.03, normalize(vec3(-slope.x, 0.4, -slope.y)), near);
}
