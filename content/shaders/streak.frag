// Path of a fragment, brightest at its tip.
in vec2 corner;
in vec4 tint;

layout(location = 0) out vec4 outColor;

void main()
{
    float cover = tint.a * (1.0 - corner.y * corner.y) * mix(0.35, 1.0, corner.x);
    outColor = vec4(tint.rgb * 1.2 * cover, 0.6 * cover);
}
