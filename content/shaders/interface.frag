in vec2 uv;
uniform sampler2D _Picture;
layout(location = 0) out vec4 outColor;

void main()
{
#ifdef _TOP_FIRST
    outColor = texture(_Picture, vec2(uv.x, 1.0 - uv.y));
#else
    outColor = texture(_Picture, uv);
#endif

    // Discard empty pixels: in a battle most are, and blending them would cost as much as blending others.
    if (outColor == vec4(0.0))
        discard;
}
