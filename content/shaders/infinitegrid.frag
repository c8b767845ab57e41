// The ground grid of editors: fine and coarse lines along the world's axes, about a pixel wide at any distance.
#include "view.glsl"

in vec3 near;
flat in uvec4 look;
layout(location = 0) out vec4 outColor;

// How much of the pixel a line covers. Where cells are smaller than pixels, all that is left is their mean.
float lines(vec2 place, vec2 pixel, float cell)
{
    vec2 width = pixel / cell, off = abs(fract(place / cell - 0.5) - 0.5);
    vec2 cover = clamp(1.2 - off / max(width, 1e-6), 0.0, 1.0);
    return max(cover.x, cover.y) * (1.0 - smoothstep(0.1, 0.5, max(width.x, width.y)));
}

void main()
{
    Material m = readMaterial(look.x);
    vec2 place = near.xz + viewer.xz, pixel = fwidth(near.xz);
    float cover = max(lines(place, pixel, m._FineGridSize) * m._FineAlpha, lines(place, pixel, m._CoarseGridSize) * m._CoarseAlpha);
    float alpha = cover * m._GridColor.a * clamp(1.0 - length(near) / m._FadeDistance, 0.0, 1.0);
    if (alpha <= 0.0)
        discard;
    outColor = vec4(m._GridColor.rgb * alpha, alpha);
}
