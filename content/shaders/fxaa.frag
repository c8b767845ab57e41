// FXAA (Lottes): finds edges by their contrast, and blurs along them.
in vec2 uv;
uniform sampler2D _Source;
layout(location = 0) out vec4 outColor;

float brightness(vec4 color)
{
    return dot(color.rgb, vec3(0.299, 0.587, 0.114));
}

void main()
{
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
    vec4 here = texture(_Source, uv);
    float center = brightness(here);
    float nw = brightness(textureOffset(_Source, uv, ivec2(-1, 1)));
    float ne = brightness(textureOffset(_Source, uv, ivec2(1, 1)));
    float sw = brightness(textureOffset(_Source, uv, ivec2(-1, -1)));
    float se = brightness(textureOffset(_Source, uv, ivec2(1, -1)));
    float least = min(center, min(min(nw, ne), min(sw, se)));
    float most = max(center, max(max(nw, ne), max(sw, se)));
    outColor = here;
    if (most - least < max(0.05, most * 0.125))
        return;

    vec2 along = vec2((sw + se) - (nw + ne), (nw + sw) - (ne + se));
    float weakest = min(abs(along.x), abs(along.y)) + max((nw + ne + sw + se) * 0.03, 0.008);
    along = clamp(along / weakest, -8.0, 8.0) * pixel;

    vec4 near = 0.5 * (texture(_Source, uv - along / 6.0) + texture(_Source, uv + along / 6.0));
    vec4 far = near * 0.5 + 0.25 * (texture(_Source, uv - along * 0.5) + texture(_Source, uv + along * 0.5));
    float reached = brightness(far);
    outColor = reached < least || reached > most ? near : far;
}
