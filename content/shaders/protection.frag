// How likely a shell penetrates: red for never, cyan for always, since colour-blind players cannot tell green from red. The map is
// projected onto the plates from the camera's position when it was made. Plates that faced away then are grey.
#include "view.glsl"
#include "surface.glsl"

const vec3 unknown = vec3(0.16, 0.2, 0.26), never = vec3(0.6, 0.045, 0.025), perhaps = vec3(0.85, 0.62, 0.05), always = vec3(0.03, 0.45, 0.6);

void main()
{
    Material m = readMaterial(look.x);
    vec4 place = vec4(near + viewer.xyz, 1.0);
    float depth = max(dot(m._MapCaptureW, place), 0.001);
    vec2 seen = vec2(dot(m._MapCaptureX, place), dot(m._MapCaptureY, place)) / depth * 0.5 + 0.5;
    vec2 at = (seen - m._MapRect.xy) / m._MapRect.zw;
    float chance = texture(_ProtectionMap, at).r;
    vec3 verdict = mix(mix(never, perhaps, min(2.0 * chance, 1.0)), always, max(2.0 * chance - 1.0, 0.0));

    // Plates turned slightly away were still hit: the map's rays diverge by some degrees.
    vec3 n = normalize(normal);
    float known = m._MapReady * smoothstep(-0.3, -0.15, -dot(n, m._MapCaptureDir.xyz)) * float(at == clamp(at, 0.0, 1.0));
    float shade = 0.4 + 0.45 * abs(dot(n, toViewer(near))) + 0.2 * max(n.y, 0.0);
    outColor = vec4(mix(unknown, verdict, known) * shade, 0.9);
}
