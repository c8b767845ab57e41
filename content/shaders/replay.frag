// Plates and modules, lit from the viewer so that their colours can be read from every side. Until _StartTime they are _Before
// times as dense as afterwards. _Rim makes what is seen edge on denser and brighter, as on an x-ray picture.
#include "view.glsl"
#include "surface.glsl"

uniform float _ReplayLead;  // time of the replay minus game time

void main()
{
    Material m = readMaterial(look.x);
    vec3 n = normalize(normal);
    float facing = abs(dot(n, toViewer(near)));
    float rim = m._Rim * (1.0 - facing) * (1.0 - facing);
    float shade = 0.3 + 0.5 * facing + 0.3 * max(n.y, 0.0) + rim;
    float density = mix(m._Before, 1.0, smoothstep(0.0, max(m._FadeDuration, 0.001), clock.x + _ReplayLead - m._StartTime));
    outColor = vec4(m._BaseColor.rgb * shade, min(m._BaseColor.a * density * (1.0 + 2.0 * rim), 1.0));
}
