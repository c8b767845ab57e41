// The level surface of a river or lake: it mirrors the sky, and where it is shallow the ground shines through.
#define IS_GROUND
#include "light.glsl"
#include "surface.glsl"

// Two sets of waves that drift apart never show a pattern. Calm patches lie between them.
vec3 waves(vec2 place)
{
    vec2 ripples = texture(_Ripples, place * 0.13 + clock.x * vec2(0.011, 0.023)).xy - 0.5;
    vec2 swell = texture(_Ripples, place.yx * 0.031 + clock.x * vec2(0.006, -0.004)).xy - 0.5;
    vec2 slope = ripples * (0.05 + 0.25 * abs(swell.x)) + swell * 0.07;
    return normalize(vec3(slope.x, 1.0, slope.y));
}

// What stands on the far bank is mirrored as a dark edge below the sky.
vec3 mirrored(vec3 direction)
{
    direction.y = abs(direction.y);
    vec3 bank = ambientAt(vec3(0.0, 1.0, 0.0)) * vec3(0.10, 0.12, 0.07);
    return mix(bank, skyColor(normalize(direction)), smoothstep(-0.02, 0.14, direction.y));
}

void main()
{
    Material m = readMaterial(look.x);
    vec2 place = viewer.xz + near.xz;
    // No choice of mipmaps here: beyond a triangle's edge some drivers read no material.
    float depth = textureLod(_DepthMap, place / m._MapSize + 0.5, 0.0).r * m._Deepest;
    vec3 n = waves(place);
    vec3 view = toViewer(near);
    float facing = max(dot(n, view), 0.0);
    float mirror = 0.02 + 0.98 * pow(1.0 - facing, 5.0);

    // The flatter one looks into it, the longer is the way through the water.
    float through = exp(-depth / (m._Clearness * max(view.y, 0.25)));
    float sun = shadowEnds.x > 0.0 ? sunShadow(near, vec3(0.0, 1.0, 0.0)) : 1.0;
    vec3 inside = m._Color.rgb * (ambientAt(vec3(0.0, 1.0, 0.0)) + sunColor.rgb * sun * max(sunDirection.y, 0.0) * 0.6);

    vec3 middle = normalize(view + sunDirection.xyz);
    vec3 glint = sunColor.rgb * sun * mirror * 40.0 * pow(max(dot(n, middle), 0.0), 600.0);
    vec3 color = mirrored(reflect(-view, n)) * mirror + glint + inside * (1.0 - mirror) * (1.0 - through);

    // At the very edge even the mirror fades, or the shore would look cut out.
    float edge = smoothstep(0.0, 0.12, depth);
    float cover = 1.0 - (1.0 - mirror) * through;
    outColor = vec4(fogged(color / max(cover, 0.001), near) * cover, cover) * edge;
}
