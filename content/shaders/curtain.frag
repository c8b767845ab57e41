// An upright band that glows where it meets the ground and fades above, to mark an area without hiding anything.
#include "view.glsl"
#include "surface.glsl"

uniform sampler2D _SceneDepth;

void main()
{
    Material m = readMaterial(look.x);
    float depth = texelFetch(_SceneDepth, ivec2(gl_FragCoord.xy), 0).r;
    vec3 seen = nearFromDepth(gl_FragCoord.xy * screen.zw, depth), behind = seen - near;

    // The height above level ground. In the distance the glow is higher, or it would be thinner than a pixel.
    float height = max(abs(behind.y), 0.05 * length(behind)) / (0.07 + 0.003 * length(near));

    // Only level surfaces glow: tanks and trunks in the band have upright sides, and would light up as a whole. So would decks,
    // which a low camera sees over a long distance.
    vec3 face = cross(dFdx(seen), dFdy(seen));
    float level = smoothstep(0.6, 0.8, abs(face.y) / max(length(face), 1e-15));
    float away = length(near), beyond = length(behind.xz) / (away * (0.06 + 0.0008 * away));
    outColor = vec4(m._BaseColor.rgb, m._BaseColor.a * (exp(-height) * level * (1.0 - smoothstep(0.5, 1.0, beyond)) + 0.02));
}
