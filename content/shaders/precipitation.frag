// Raindrops and snowflakes. Their texture holds the light that they pass on in red, and their shape in alpha.
#include "view.glsl"

in vec3 near;
in vec2 uv;
in vec4 tint;
in vec3 shine;
in vec4 haze;
uniform sampler2D _SceneDepth;
layout(location = 0) out vec4 outColor;

void main()
{
    // Fade out drops close to the lens: they would be smears over half the image.
    vec4 picture = texture(_BaseMap, uv);
    float distance = length(near), cover = picture.a * tint.a * smoothstep(0.6, 2.5, distance);
#ifdef _SOFTPARTICLES_ON
    cover *= clamp((length(nearFromDepth(gl_FragCoord.xy * screen.zw, texelFetch(_SceneDepth, ivec2(gl_FragCoord.xy), 0).r)) - distance) * 4.0, 0.0, 1.0);
#endif
    if (cover < 0.004)
        discard;
    outColor = vec4(tint.rgb * picture.r * shine * (1.0 - haze.w) + haze.rgb, cover);
}
