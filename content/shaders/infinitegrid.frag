// The ground grid of editors: fine and coarse lines along the world's axes, about a pixel wide at any distance. Dark rims keep
// them visible on ground of the same colour.
#include "view.glsl"

in vec3 near;
flat in uvec4 look;
layout(location = 0) out vec4 outColor;

// Coverage of the pixel by a line, and by its rim. Fades out where cells are smaller than pixels.
vec2 lines(vec2 place, vec2 pixel, float cell)
{
    vec2 width = pixel / cell, off = abs(fract(place / cell - 0.5) - 0.5) / max(width, 1e-6);
    float nearest = min(off.x, off.y);
    return clamp(vec2(1.2, 2.4) - nearest, 0.0, 1.0) * (1.0 - smoothstep(0.1, 0.5, max(width.x, width.y)));
}

void main()
{
    Material m = readMaterial(look.x);
    vec2 place = near.xz + viewer.xz, pixel = fwidth(near.xz);
    vec2 cover = max(lines(place, pixel, m._FineGridSize) * m._FineAlpha, lines(place, pixel, m._CoarseGridSize) * m._CoarseAlpha);
    vec2 alpha = cover * m._GridColor.a * clamp(1.0 - length(near) / m._FadeDistance, 0.0, 1.0);
    if (alpha.y <= 0.0)
        discard;
    outColor = vec4(m._GridColor.rgb * alpha.x, alpha.y);
}
