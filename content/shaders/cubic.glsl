// Catmull-Rom filter in five samples, sharper than the GPU's bilinear one.
vec4 cubic(sampler2D map, vec2 at)
{
    vec2 size = vec2(textureSize(map, 0));
    vec2 first = floor(at * size - 0.5) + 0.5;
    vec2 f = at * size - first;
    vec2 before = f * (f * (1.0 - 0.5 * f) - 0.5), beyond = f * f * (0.5 * f - 0.5);
    vec2 inner = 1.0 - before - beyond;
    vec2 middle = (first + f * (0.5 + f * (2.0 - 1.5 * f)) / inner) / size;
    vec2 low = (first - 1.0) / size, high = (first + 2.0) / size;

    mat4 around = mat4(textureLod(map, vec2(low.x, middle.y), 0.0), textureLod(map, vec2(high.x, middle.y), 0.0),
        textureLod(map, vec2(middle.x, low.y), 0.0), textureLod(map, vec2(middle.x, high.y), 0.0));
    vec4 shares = vec4(before.x * inner.y, beyond.x * inner.y, inner.x * before.y, inner.x * beyond.y);
    return (textureLod(map, middle, 0.0) * inner.x * inner.y + around * shares) / (inner.x * inner.y + dot(shares, vec4(1.0)));
}
