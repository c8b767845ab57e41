// Copies a texture, or blurs it a little with a tent filter of nine samples.
in vec2 uv;
uniform sampler2D _Source;
layout(location = 0) out vec4 outColor;

void main()
{
#ifdef PASS_COPY
    outColor = textureLod(_Source, uv, 0.0);
#else
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
    outColor = vec4(0.0);
    for (int i = 0; i < 9; i++)
    {
        vec2 off = vec2(i % 3, i / 3) - 1.0;
        outColor += textureLod(_Source, uv + off * pixel, 0.0) * (2.0 - abs(off.x)) * (2.0 - abs(off.y)) / 16.0;
    }
#endif
}
