// Leaves let some of the sun through, and a crown is lit as a whole, not card by card.
#include "light.glsl"
#include "noise.glsl"
#include "thermal.glsl"

in vec3 near;
in vec3 normal;
in vec2 uv;
in float light;
flat in uint materialAt;
layout(location = 0) out vec4 outColor;

void main()
{
    // In a small picture leaves and gaps have run together. Chance then decides for each texel, so that far trees
    // keep as many leaves as near ones.
    float blur = max(textureQueryLod(_BaseMap, uv).x, 0.0);
    vec2 texel = floor(uv * vec2(textureSize(_BaseMap, int(blur))));
    vec4 base = texture(_BaseMap, uv);
    Material m = readMaterial(materialAt);
    if (base.a < mix(m._Cutoff, 0.05 + 0.6 * hash(texel), min(blur, 1.0)))
        discard;

#if defined(PASS_THERMAL)
    outColor = warmth(0.16, normalize(normal), near);
#elif !defined(PASS_DEPTH)
    vec3 n = normalize(normal);
    vec3 color = base.rgb * m._BaseColor.rgb * light;
    float facing = dot(n, sunDirection.xyz);
    float sun = shadowEnds.x > 0.0 ? sunShadow(near, n) : 1.0;
    vec3 through = vec3(0.9, 1.0, 0.5) * max(0.2 - 0.35 * facing, 0.0);
    vec3 sunlight = sunColor.rgb * sun * (max(facing * 0.8 + 0.2, 0.0) + through);

    Surface s = Surface(near, n, color, 0.9, 0.0, 1.0);
    vec3 view = toViewer(near);
    outColor = vec4(fogged(color * sunlight + ambientLight(s, view, vec3(0.02)) + lampLight(s, view, vec3(0.02)), near), 1.0);
#endif
}
