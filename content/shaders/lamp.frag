// The glass of a vehicle's lamp: dark and glossy, or glowing. Brightest where it faces the viewer.
#include "light.glsl"
#include "surface.glsl"

void main()
{
    Material m = readMaterial(look.x);
    float glow = m._IsLightOn;
#ifdef _ISBLINKER
    // Each blink starts with the lamp on.
    glow *= step(m._BlinkerStep, 1.0 - fract((clock.x - m._StartTime) * m._BlinkerFrequent));
#endif

    vec3 n = normalize(normal);
    float facing = max(dot(n, toViewer(near)), 0.0);
    // By day the mirror behind the glass is visible.
    vec3 glass = lit(Surface(near, n, m._BaseColor.rgb * 0.5, 0.2, 0.9, 1.0));
    outColor = vec4(fogged(glass + m._Emission.rgb * glow * (0.3 + 0.7 * facing * facing), near), 1.0);
}
