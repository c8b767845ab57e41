// Blends premultiplied linear light over the finished frame.
in vec2 uv;
uniform sampler2D _Source;
layout(location = 0) out vec4 outColor;

void main()
{
    vec4 layers = texture(_Source, uv);
    float cover = min(layers.a, 1.0);
    outColor = vec4(pow(clamp(layers.rgb / max(cover, 0.001), 0.0, 1.0), vec3(1.0 / 2.2)) * cover, cover);
}
