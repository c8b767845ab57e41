// Surface of plants. Leaves let some of the sun through, and a crown is lit as a whole, not card by card.
#include "light.glsl"
#include "dissolve.glsl"
#include "snowcover.glsl"
#include "thermal.glsl"

in vec3 near;
in vec3 normal;
in vec2 uv;
centroid in vec3 tint;
flat in vec3 traits;
flat in uint materialAt;
layout(location = 0) out vec4 outColor;

// Snow lies on the lighter, outer ends of twigs. From afar light and dark needles have run together, and so has the snow on them.
vec3 snowed(vec3 color, float green, float bearing)
{
    vec3 close = underSnow(color, bearing, 0.4), far = mix(color, underSnow(color, green, 0.0), 0.4 * smoothstep(0.2, 0.9, bearing));
    return mix(close, far, smoothstep(15.0, 70.0, length(near) / viewDetail.x));
}

void main()
{
    // Mipmaps average leaves with gaps, and so push alpha below the cutoff: raise it again with the mip level. Otherwise far
    // trees would be bald.
    vec2 texels = fwidth(uv) * vec2(textureSize(_BaseMap, 0));
    vec4 base = texture(_BaseMap, uv, -0.6);
    float leaf = base.a * (1.0 + 0.11 * clamp(log2(max(texels.x, texels.y)) - 2.0, 0.0, 4.0));
    Material m = readMaterial(materialAt);

#ifdef PASS_DEPTH
    if (leaf < m._Cutoff)
        discard;
#else
    float cover = clamp((leaf - m._Cutoff) / max(fwidth(leaf), 0.001) + 0.5, 0.0, 1.0);

#ifdef _CARD
    // Sample the normal map before any pixel is discarded: neighbouring pixels need it to choose a mip level.
    vec2 slope = texture(_BumpMap, uv).xy * 2.0 - 1.0;
#endif

    float chance = chanceOfPixel();
    float seen = min(traits.z, leftBeforeLens(near, traits.x * 1.5));
    if (cover < (gl_NumSamples > 1 ? 0.13 : 0.5) || chance < traits.y || chance >= seen)
        discard;

    vec3 n = normalize(normal), inShadow = near;
#ifdef _CARD
    vec3 right = normalize(cross(n, vec3(0.0, 1.0, 0.0)));
    n = normalize(right * slope.x + cross(right, n) * slope.y + n * sqrt(max(1.0 - dot(slope, slope), 0.0)));

    // Sample the shadow map beyond the impostor, or it would lie in its own shadow.
    inShadow += sunDirection.xyz * traits.x * 0.45;
#endif

#ifdef PASS_THERMAL
    outColor = warmth(0.16, n, near);
#else
    // The season colours what is green, and leaves the bark alone.
    float green = smoothstep(1.0, 1.2, base.g / (base.r + 0.001));
    vec3 color = base.rgb * mix(vec3(1.0), m._LeafColor.rgb, green);
    if (_SnowCover > 0.0)
        color = snowed(color, green, green * (n.y * 0.35 + base.g * 4.6));
    color *= m._BaseColor.rgb * tint;
#ifdef _ORVEL_SURFACE_WEATHER
    color = weatheredLeaves(near, n, color);
#endif
    vec3 view = toViewer(near);
    float facing = dot(n, sunDirection.xyz);
    vec3 through = vec3(0.9, 1.0, 0.35) * (0.06 + 0.5 * pow(max(-dot(view, sunDirection.xyz), 0.0), 3.0));
    vec3 sunlight = sunColor.rgb * sunShadow(inShadow, n) * (max(facing * 0.8 + 0.2, 0.0) + through);
    vec3 lamps = lampLight(Surface(near, n, color, 0.9, 0.0, 1.0), view, vec3(0.02));
    outColor = vec4(fogged(color * (sunlight + shadeLight(n) * 0.9) + lamps, near), cover);
#endif
#endif
}
