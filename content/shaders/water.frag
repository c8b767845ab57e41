// The level surface of a river or lake: it reflects sky and banks, and where it is shallow the ground shines through.
#define IS_GROUND
#include "light.glsl"
#include "surface.glsl"

// Two sets of waves that drift apart never show a pattern. Calm patches lie between them.
vec3 waves(vec2 place)
{
    vec2 ripples = texture(_Ripples, place * 0.13 + clock.x * vec2(0.011, 0.023)).xy - 0.5;
    vec2 swell = texture(_Ripples, place.yx * 0.031 + clock.x * vec2(0.006, -0.004)).xy - 0.5;
    vec2 slope = ripples * (0.05 + 0.25 * abs(swell.x)) + swell * 0.025;
    return normalize(vec3(slope.x, 1.0 + length(near) * 0.025, slope.y));
}

// Marches the reflected ray over the map of the banks, in growing steps, until something is higher than the ray.
vec3 mirrored(vec2 place, vec3 direction, Material m)
{
    direction.y = abs(direction.y);
    vec3 light = ambientAt(vec3(0.0, 1.0, 0.0)) + sunColor.rgb * max(sunDirection.y, 0.0) * 0.7;
    vec4 banks = vec4(0.0);
    float way = 2.5;
    for (int i = 0; i < 16 && banks.a < 0.95; i++, way *= 1.37)
    {
        // The mip level follows the length of the step, or the ray would hit single trees here and there, as blots.
        vec4 bank = textureLod(_BankMap, (place + direction.xz * way) / m._MapSize + 0.5, log2(way * 0.13));
        float share = smoothstep(0.0, 0.4 + way * 0.08, bank.a * m._HighestBank - direction.y * way) * (1.0 - banks.a);
        banks += vec4(bank.rgb * bank.rgb * light, 1.0) * share;
    }
    return banks.rgb + skyMirrored(direction, 0.1) * (1.0 - banks.a);
}

void main()
{
    Material m = readMaterial(look.x);
    vec2 place = viewer.xz + near.xz;
    // No automatic mip level here: outside of the triangle some drivers have no material values.
    float depth = textureLod(_DepthMap, place / m._MapSize + 0.5, 0.0).r * m._Deepest;
    depth = mix(depth, m._Deepest * 0.5, smoothstep(0.495, 0.5, max(abs(place.x), abs(place.y)) / m._MapSize));
    vec3 n = waves(place);
    vec3 view = toViewer(near);
    float facing = clamp(dot(n, view), 0.0, 1.0);
    float mirror = 0.09 + 0.91 * pow(1.0 - facing, 4.0);

    // The flatter the line of sight, the longer its path through the water.
    float through = exp(-depth / (m._Clearness * max(view.y, 0.25)));
    float sun = sunShadow(near, vec3(0.0, 1.0, 0.0));
    vec3 inside = m._Color.rgb * (ambientAt(vec3(0.0, 1.0, 0.0)) + sunColor.rgb * sun * max(sunDirection.y, 0.0) * 0.6);

    vec3 middle = normalize(view + sunDirection.xyz);
    vec3 glint = sunColor.rgb * sun * mirror * 40.0 * pow(max(dot(n, middle), 0.0), 600.0);
    vec3 color = mirrored(place, reflect(-view, n), m) * mirror + glint + inside * (1.0 - mirror) * (1.0 - through);

    // At the very edge even the reflection fades, or the shore would look cut out.
    float edge = smoothstep(0.0, 0.12, depth);
    float cover = 1.0 - (1.0 - mirror) * through;

    // Foam around things that stand in the water.
    float stirred = 1.0 - contactShade(near - vec3(0.0, depth, 0.0));
    if (stirred > 0.0)
    {
        float bubbles = 0.5 * noise(place * 3.0 + clock.x * 1.3) + 0.5 * noise(place * 13.0 - clock.x * 2.1);
        float foam = 0.7 * smoothstep(0.0, 0.8, sqrt(stirred) * 1.3 - bubbles);
        color = mix(color, 0.5 * (ambientAt(n) + sunColor.rgb * sun * max(sunDirection.y, 0.0)), foam);
        cover = mix(cover, 1.0, foam);
    }

    outColor = vec4(fogged(color / max(cover, 0.001), near) * cover, cover) * edge;
}
