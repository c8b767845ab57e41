// A ribbon that glows by itself: beams, and lines that are drawn into the world. _Core: whiteness of its centre. _Dash: fraction
// of each tile that is drawn. _Cover: 0 only adds light, 1 hides what is behind.
#include "view.glsl"

in vec2 uv;
in vec4 tint;
flat in uint materialAt;

layout(location = 0) out vec4 outColor;

void main()
{
    Material m = readMaterial(materialAt);
    float aside = abs(uv.y * 2.0 - 1.0);
    float cover = tint.a * smoothstep(0.0, max(m._Softness, 0.01), 1.0 - aside) * step(fract(uv.x), m._Dash);
    vec3 color = tint.rgb + m._Core * (1.0 - smoothstep(0.05, 0.35, aside));
    outColor = vec4(color * m._Glow * cover, cover * m._Cover);
}
