// Smooths jagged edges: where brightness jumps, it blurs along the edge. The source has its brightness in alpha.
in vec2 uv;
uniform sampler2D _Source;
layout(location = 0) out vec4 outColor;

void main()
{
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
    vec4 here = texture(_Source, uv);
    float nw = textureOffset(_Source, uv, ivec2(-1, 1)).a;
    float ne = textureOffset(_Source, uv, ivec2(1, 1)).a;
    float sw = textureOffset(_Source, uv, ivec2(-1, -1)).a;
    float se = textureOffset(_Source, uv, ivec2(1, -1)).a;
    float least = min(here.a, min(min(nw, ne), min(sw, se)));
    float most = max(here.a, max(max(nw, ne), max(sw, se)));
    outColor = vec4(here.rgb, 1.0);
    if (most - least < max(0.05, most * 0.125))
        return;

    vec2 along = vec2((sw + se) - (nw + ne), (nw + sw) - (ne + se));
    float weakest = min(abs(along.x), abs(along.y)) + max((nw + ne + sw + se) * 0.03, 0.008);
    along = clamp(along / weakest, -8.0, 8.0) * pixel;

    vec4 near = 0.5 * (texture(_Source, uv - along / 6.0) + texture(_Source, uv + along / 6.0));
    vec4 far = near * 0.5 + 0.25 * (texture(_Source, uv - along * 0.5) + texture(_Source, uv + along * 0.5));
    outColor.rgb = far.a < least || far.a > most ? near.rgb : far.rgb;
}
