// Smoke, fire, dust, spray. Textures hold: R brightness, G heat, A density.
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

// Colour of fire, from dark red over orange and yellow to nearly white.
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
    // Soft particles: they fade out where they meet a surface.
    vec3 behind = nearFromDepth(gl_FragCoord.xy * screen.zw, texelFetch(_SceneDepth, ivec2(gl_FragCoord.xy), 0).r);
    cover *= clamp((length(behind) - length(near)) / max(m._Softness, 0.01), 0.0, 1.0);
#endif
    if (cover < 0.004)
        discard;

    // Colours are premultiplied by their opacity, so that light can be added where there is hardly any smoke.
#ifdef PASS_THERMAL
    outColor = vec4(vec3(picture.g * cover + 0.14 * cover * 0.3), cover * max(picture.g, 0.3));
#else
    vec3 color = tint.rgb * picture.r * shine;
    vec3 glow = fire(picture.g) * m._Glow * picture.g;
    outColor = vec4(((color + glow) * (1.0 - haze.w) + haze.rgb) * cover, cover);
#endif
}
