in vec2 uv;
uniform sampler2D _Source;
uniform vec4 _BloomValues;  // threshold, spread
layout(location = 0) out vec4 outColor;

vec3 corners(vec2 reach)
{
    return (texture(_Source, uv + reach).rgb + texture(_Source, uv - reach).rgb
        + texture(_Source, uv + vec2(reach.x, -reach.y)).rgb + texture(_Source, uv + vec2(-reach.x, reach.y)).rgb) * 0.25;
}

void main()
{
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
#if defined(PASS_BRIGHT)
    // A single NaN pixel would glow as a large white square.
    vec3 seen = corners(pixel);
    vec3 color = any(isnan(seen)) ? vec3(0.0) : min(seen, vec3(60.0));
    float brightest = max(color.r, max(color.g, color.b));
    outColor = vec4(color * max(brightest - _BloomValues.x, 0.0) / max(brightest, 0.0001), 1.0);
#elif defined(PASS_SHRINK)
    outColor = vec4(corners(pixel) * 0.6 + texture(_Source, uv).rgb * 0.4, 1.0);
#else
    outColor = vec4((corners(pixel * 0.75) * 0.7 + corners(pixel * 1.5) * 0.3) * _BloomValues.y, 1.0);
#endif
}
