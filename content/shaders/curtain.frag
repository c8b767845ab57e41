// An upright band that glows where it meets the ground and fades above, so that it marks a place and hides nothing.
#include "view.glsl"
#include "surface.glsl"

uniform sampler2D _SceneDepth;

void main()
{
    Material m = readMaterial(look.x);
    float depth = texelFetch(_SceneDepth, ivec2(gl_FragCoord.xy), 0).r;
    vec3 behind = nearFromDepth(gl_FragCoord.xy * screen.zw, depth) - near;

    // On level ground this is its height above it. From afar the glow is higher, or it would be thinner than a pixel.
    float height = max(abs(behind.y), 0.05 * length(behind)) / (0.07 + 0.003 * length(near));
    outColor = vec4(m._BaseColor.rgb, m._BaseColor.a * (exp(-height) + 0.02));
}
