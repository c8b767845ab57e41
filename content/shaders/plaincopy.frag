// Copies a texture of any format to plain pixels. Sampling converts colours to linear, so they are converted back to sRGB as in
// files.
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
