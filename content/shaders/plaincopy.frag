// A texture of any format as plain pixels. Colours come out of the card linear, and go back to how files keep them.
in vec2 uv;
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = textureLod(_BaseMap, uv, 0.0);
#ifdef _TO_SRGB
    vec3 c = max(outColor.rgb, 0.0);
    outColor.rgb = mix(c * 12.92, 1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c));
#endif
}
