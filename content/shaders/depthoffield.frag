// Depth of field. Radii of the circle of confusion are fractions of the image's height, negative for what is nearer than the sharp
// distance.
#include "view.glsl"
#include "noise.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform sampler2D _Blurred;
uniform sampler2D _SceneDepth;
uniform vec4 _Focus;  // distance in focus; distance of the full blur, or 0 to blur like a lens; radius far away; largest radius
layout(location = 0) out vec4 outColor;

const int taps = 40;

float radiusAt(vec2 at)
{
    float distance = dot(nearFromDepth(at, textureLod(_SceneDepth, at, 0.0).r), viewForward.xyz);
    float share = _Focus.y > 0.0 ? smoothstep(_Focus.x, _Focus.y, distance) : 1.0 - _Focus.x / max(distance, 0.01);
    return clamp(share * _Focus.z, -_Focus.w, _Focus.w);
}

void main()
{
    vec4 own = textureLod(_Source, uv, 0.0);
#if defined(PASS_MEASURE)
    // Four pixels become one with the radius of the sharpest, or the edges of what is in focus would bleed.
    float radius = _Focus.w;
    for (int i = 0; i < 4; i++)
    {
        float other = radiusAt(uv + (vec2(i & 1, i >> 1) - 0.5) / vec2(textureSize(_Source, 0)));
        radius = abs(other) < abs(radius) ? other : radius;
    }
    outColor = vec4(min(own.rgb, 30.0), radius);
#elif defined(PASS_GATHER)
    // Gathers on a golden-angle spiral (Gustafsson). A sample counts if its own disc reaches this pixel. The background must not
    // spill over what is sharper.
    float pixel = 1.0 / float(textureSize(_Source, 0).y), turn = hash(gl_FragCoord.xy) * 6.283;
    float reach = min(_Focus.w, max(abs(own.a), _Focus.z * 2.0));
    vec4 sum = vec4(own.rgb, abs(own.a));
    for (int i = 1; i < taps; i++)
    {
        float off = reach * sqrt(float(i) / float(taps)), angle = float(i) * 2.39996 + turn;
        vec4 other = textureLod(_Source, uv + vec2(cos(angle) * screen.y * screen.z, sin(angle)) * off, 0.0);
        float radius = other.a > own.a ? min(abs(other.a), 2.0 * abs(own.a)) : abs(other.a);
        sum += mix(sum / float(i), vec4(other.rgb, radius), smoothstep(off - pixel, off + pixel, radius));
    }
    outColor = sum / float(taps);
#else
    vec4 blurred = textureLod(_Blurred, uv, 0.0);
    float pixels = mix(abs(radiusAt(uv)), blurred.a, 0.8) * float(textureSize(_Source, 0).y);
    outColor = vec4(mix(own.rgb, blurred.rgb, smoothstep(0.3, 1.6, pixels)), own.a);
#endif
}
