in vec2 uv;
uniform sampler2D _Source;
layout(location = 0) out vec4 outColor;

// A film's response: soft shoulders instead of cut-off highlights.
vec3 filmic(vec3 x)
{
    return clamp(x * (2.51 * x + 0.03) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0);
}

void main()
{
    vec3 color = filmic(texture(_Source, uv).rgb * 0.8);
    outColor = vec4(pow(color, vec3(1.0 / 2.2)), 1.0);
}
