// Smoke, fire, dust, spray. Pictures hold: R how light it is, G how hot, A how dense.
#include "view.glsl"

in vec3 near;
in vec2 uv;
in vec2 uvNext;
flat in float blend;
in vec4 tint;
in float aboveFoot;
in vec3 shine;
in vec4 haze;
flat in uint materialAt;
layout(location = 0) out vec4 outColor;

#ifdef _SOFT_PARTICLES
uniform sampler2D _SceneDepth;
#endif

// Dark red, orange, yellow, nearly white.
vec3 fire(float heat)
{
    return vec3(heat, pow(heat, 2.2) * 0.68, pow(heat, 4.5) * 0.42);
}

void main()
{
    Material m = readMaterial(materialAt);
    vec4 picture = texture(_BaseMap, uv);
    if (blend > 0.0)
        picture = mix(picture, texture(_BaseMap, uvNext), blend);

    float cover = picture.a * tint.a * smoothstep(0.0, max(m._Softness, 0.01), aboveFoot);
#ifdef _SOFT_PARTICLES
    // It ends softly where it meets something.
    vec3 behind = nearFromDepth(gl_FragCoord.xy * screen.zw, texelFetch(_SceneDepth, ivec2(gl_FragCoord.xy), 0).r);
    cover *= clamp((length(behind) - length(near)) / max(m._Softness, 0.01), 0.0, 1.0);
#endif
    if (cover < 0.004)
        discard;

    // Colours are multiplied by their cover here, so that light may be added where hardly any smoke is.
#ifdef PASS_THERMAL
    outColor = vec4(vec3(picture.g * cover + 0.14 * cover * 0.3), cover * max(picture.g, 0.3));
#else
    vec3 color = tint.rgb * picture.r * shine;
    vec3 glow = fire(picture.g) * m._Glow * picture.g;
    outColor = vec4(((color + glow) * (1.0 - haze.w) + haze.rgb) * cover, cover);
#endif
}
