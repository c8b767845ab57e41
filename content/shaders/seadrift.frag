// Bubbles and light shafts. They are drawn after the water's fog, which knows only the distance of opaque things and would bury
// them.
#include "light.glsl"
#include "seawaves.glsl"
#include "sealight.glsl"

in vec3 near;
in vec2 uv;
in vec4 tint;
layout(location = 0) out vec4 outColor;

void main()
{
    float depth = _OrvelWaterWaveParams.y - viewer.y - near.y;
    vec3 light = (ambientAt(vec3(0.0, 1.0, 0.0)) + sunColor.rgb * max(sunDirection.y, 0.0)) * seaTransmittance(length(near) * 0.3 + max(depth, 0.0) * 0.5);
    outColor = vec4(tint.rgb * light * texture(_BaseMap, uv).a * tint.a * smoothstep(0.0, 1.0, depth), 0.0);
}
