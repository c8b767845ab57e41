// Hole of a shell in a plate: dark, with a torn lip that cools from white to red, cracks around it, and a ring that runs away
// over the plate. The hole has a radius of 1.5 in the space of the mesh, which reaches to 10.
#include "view.glsl"
#include "surface.glsl"

uniform float _ReplayLead;  // time of the replay minus game time

void main()
{
    Material m = readMaterial(look.x);
    float age = clock.x + _ReplayLead - m._StartTime, radius = length(local.xy), around = atan(local.y, local.x) + m._Seed;
    float edge = 1.5 + 0.16 * sin(5.0 * around) + 0.1 * sin(9.0 * around + m._Seed * 3.0);
    float hole = 1.0 - smoothstep(edge - 0.15, edge, radius);
    float lip = exp(-abs(radius - edge) * 3.0);
    float cracks = pow(max(sin(7.0 * around + 0.3 * sin(radius * 2.0)), 0.0), 24.0) * (1.0 - smoothstep(edge, edge + 1.5 + m._Strength, radius));
    float ring = exp(-abs(radius - age * 22.0) * 1.5) * (1.0 - smoothstep(4.0, 10.0, radius));

    vec3 heat = mix(vec3(1.0, 0.18, 0.03), vec3(1.6, 1.3, 0.8), exp(-age * 1.6 / m._Strength));
    float glow = min((lip + cracks) * (1.0 - 0.7 * hole) + ring * 0.7, 1.0);
    outColor = vec4(heat * glow, max(hole * 0.9, glow * 0.6)) * (1.0 - smoothstep(2.4, 3.0, age));
}
