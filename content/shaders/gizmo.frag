// Draws the handles of editors, each in one flat colour.
flat in vec4 color;
in float nearness;
layout(location = 0) out vec4 outColor;

void main()
{
    if (nearness < -0.05)
        discard;
    outColor = vec4(color.rgb * color.a, color.a);
}
