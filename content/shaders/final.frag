// From light to what the screen shows.
#include "gradingtable.glsl"
#include "noise.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform sampler2D _Bloom;
uniform sampler2D _Grading;
uniform vec4 _Vignette;       // intensity, softness; strength of bloom; 1 if the picture may be translucent
uniform vec4 _VignetteColor;
uniform vec4 _VignettePlace;  // its centre; how much wider than high the picture counts
uniform vec4 _Sharpness;
layout(location = 0) out vec4 outColor;

// Lifts a pixel away from the mean of its neighbours, but never far beyond them: that would draw halos.
vec3 sharpened(vec3 light)
{
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
    vec3 left = texture(_Source, uv - vec2(pixel.x, 0.0)).rgb, right = texture(_Source, uv + vec2(pixel.x, 0.0)).rgb;
    vec3 below = texture(_Source, uv - vec2(0.0, pixel.y)).rgb, above = texture(_Source, uv + vec2(0.0, pixel.y)).rgb;
    vec3 least = min(light, min(min(left, right), min(below, above)));
    vec3 most = max(light, max(max(left, right), max(below, above)));
    vec3 mean = (left + right + below + above) * 0.25;
    return clamp(light + (light - mean) * _Sharpness.x, least * 0.9, most * 1.1);
}

void main()
{
    vec4 source = texture(_Source, uv);
    vec3 light = _Sharpness.x > 0.0 ? sharpened(source.rgb) : source.rgb;
    if (_Vignette.z > 0.0)
        light += texture(_Bloom, uv).rgb * _Vignette.z;
    if (_Vignette.x > 0.0)
    {
        float corner = smoothstep(0.9 - _Vignette.y, 0.9, length((uv - _VignettePlace.xy) * _VignettePlace.zw) * 1.2);
        light = mix(light, _VignetteColor.rgb, corner * _Vignette.x);
    }

    vec3 color = readStrip(_Grading, tablePlace(light));
    // Half a step of noise hides the bands of wide, soft gradients.
    color += (hash(gl_FragCoord.xy) - 0.5) / 255.0;
    outColor = vec4(color, _Vignette.w > 0.5 ? source.a : 1.0);
}
