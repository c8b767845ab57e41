// Draws an outline around the mask that outlineshape.frag has drawn. The outline's colour is a display colour, not linear light.
in vec2 uv;
uniform uint materialPlace;
layout(location = 0) out vec4 outColor;
uniform sampler2D _OutlineShape;

void main()
{
    Material m = readMaterial(materialPlace);
    float around = 0.0;
    for (int i = 0; i < 8; i++)
    {
        float angle = float(i) * 0.785398;
        around += textureLod(_OutlineShape, uv + vec2(cos(angle), sin(angle)) * m._Reach.xy, 0.0).r;
    }

    float share = min(around, 1.0) * (1.0 - textureLod(_OutlineShape, uv, 0.0).r);
    if (share <= 0.0)
        discard;
    outColor = vec4(m._LineColor.rgb, m._LineColor.a * share);
}
