// Night sight: amplified brightness in the colour of its tube.
#include "noise.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform uint materialPlace;
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = textureLod(_Source, uv, 0.0);
#ifdef PASS_EFFECT
    Material m = readMaterial(materialPlace);
    vec2 offset = vec2(m._NoiseOffsetX, m._NoiseOffsetY);
    float grain = 0.5;
#if defined(Noise_Procedural)
    grain = hash(gl_FragCoord.xy + floor(offset * 512.0));
#elif defined(Noise_Texture)
    grain = textureLod(_NoiseTex, uv * vec2(m._NoiseTileX, m._NoiseTileY) + offset, 0.0).r;
#endif

    // The noise is added to perceived brightness, so that it is as strong in the dark as on bright things.
    float brightness = sqrt(max(dot(outColor.rgb, vec3(0.2126, 0.7152, 0.0722)) * m._Power, 0.0));
    brightness = max(brightness + (grain - 0.5) * 0.14 * m._NoisePower, 0.0);
    outColor.rgb = m._Color.rgb * brightness * brightness;

#if defined(Vignette_Procedural)
    float outside = (length(uv * 2.0 - 1.0) - m._VignetteRadius) * m._VignetteSharpness + 1.0;
    outColor.rgb = mix(outColor.rgb, m._VignetteColor.rgb, clamp(outside, 0.0, 1.0) * m._VignetteColor.a);
#elif defined(Vignette_Texture)
    outColor.rgb = mix(outColor.rgb, m._VignetteColor.rgb, (1.0 - textureLod(_VignetteTex, uv, 0.0).r) * m._VignetteColor.a);
#endif
#endif
}
