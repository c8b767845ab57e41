// Converts linear light to the colours of the screen, with bloom, vignette and grading.
#include "gradingtable.glsl"
#include "dissolve.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform sampler2D _Bloom;
uniform sampler2D _Grading;
uniform vec4 _Vignette;       // intensity, softness; strength of bloom; 1 if the frame may be translucent
uniform vec4 _VignetteColor;
uniform vec4 _VignettePlace;  // xy: centre; zw: scale that makes it round
layout(location = 0) out vec4 outColor;

void main()
{
    vec4 source = texture(_Source, uv);
    vec3 light = source.rgb;
    if (_Vignette.z > 0.0)
        light += texture(_Bloom, uv).rgb * _Vignette.z;
    if (_Vignette.x > 0.0)
    {
        float corner = smoothstep(0.9 - _Vignette.y, 0.9, length((uv - _VignettePlace.xy) * _VignettePlace.zw) * 1.2);
        light = mix(light, _VignetteColor.rgb, corner * _Vignette.x);
    }

    vec3 color = readStrip(_Grading, tablePlace(light));
    // Half a step of noise hides banding in wide, soft gradients.
    color += (chanceOfPixel() - 0.5) / 255.0;
    outColor = vec4(color, _Vignette.w > 0.5 ? source.a : 1.0);
}
