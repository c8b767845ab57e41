// Sharpening upscaler: Catmull-Rom in five samples. Lower weights of the outer four sharpen, and clamping avoids halos.
in vec2 uv;
uniform sampler2D _Source;
uniform vec4 _Sharpness;
layout(location = 0) out vec4 outColor;

void main()
{
    vec2 size = vec2(textureSize(_Source, 0));
    vec2 first = floor(uv * size - 0.5) + 0.5;
    vec2 f = uv * size - first;
    vec2 before = f * (f * (1.0 - 0.5 * f) - 0.5), beyond = f * f * (0.5 * f - 0.5);
    vec2 inner = 1.0 - before - beyond;
    vec2 middle = (first + f * (0.5 + f * (2.0 - 1.5 * f)) / inner) / size;
    vec2 low = (first - 1.0) / size, high = (first + 2.0) / size;

    vec4 center = texture(_Source, middle);
    vec4 left = texture(_Source, vec2(low.x, middle.y)), right = texture(_Source, vec2(high.x, middle.y));
    vec4 below = texture(_Source, vec2(middle.x, low.y)), above = texture(_Source, vec2(middle.x, high.y));
    vec4 shares = vec4(before.x * inner.y, beyond.x * inner.y, inner.x * before.y, inner.x * beyond.y) - 0.12 * _Sharpness.x;
    vec4 color = (center * inner.x * inner.y + mat4(left, right, below, above) * shares) / (inner.x * inner.y + dot(shares, vec4(1.0)));

    vec4 least = min(center, min(min(left, right), min(below, above)));
    vec4 most = max(center, max(max(left, right), max(below, above)));
    outColor = clamp(color, least - 0.02, most + 0.02);
}
