// A picture that no light changes.
in vec2 uv;
in vec4 tint;
layout(location = 0) out vec4 outColor;

void main()
{
    outColor = texture(_BaseMap, uv) * tint;
#ifdef PASS_THERMAL
    // It is no warmer than what is behind it.
    outColor = vec4(vec3(dot(outColor.rgb, vec3(0.3, 0.59, 0.11)) * 0.3), outColor.a);
#endif
}
