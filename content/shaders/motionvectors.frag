// Reconstructs normals from depth, and writes motion vectors in UV units, from the last frame's position to this one's.
#include "view.glsl"

uniform sampler2D _SceneDepth;
uniform mat4 _MatrixBefore;  // from a camera-relative position to the image of the last frame
uniform vec4 _Jitter;
layout(location = 0) out vec4 outColor;

#ifdef PASS_MOVING
in vec3 nearBefore;
#endif

vec3 placeAt(ivec2 pixel)
{
    return nearFromDepth((vec2(pixel) + 0.5) * screen.zw, texelFetch(_SceneDepth, clamp(pixel, ivec2(0), ivec2(screen.xy) - 1), 0).r);
}

// Direction of the surface along one axis of the image. Uses the nearer of two neighbours, because the other one may be beyond an edge.
vec3 along(ivec2 pixel, ivec2 step, vec3 place)
{
    vec3 ahead = placeAt(pixel + step) - place, behind = place - placeAt(pixel - step);
    return normalize(dot(ahead, ahead) < dot(behind, behind) ? ahead : behind);
}

vec4 motionFrom(vec3 near)
{
    vec4 before = _MatrixBefore * vec4(near, 1.0);
    vec2 way = gl_FragCoord.xy * screen.zw - _Jitter.xy - (before.xy / max(before.w, 0.001) * 0.5 + 0.5);
    return vec4(clamp(way, -2.0, 2.0), 0.0, 1.0);
}

void main()
{
    ivec2 pixel = ivec2(gl_FragCoord.xy);
#if defined(PASS_NORMALS)
    vec3 place = placeAt(pixel);
    vec3 normal = cross(along(pixel, ivec2(0, 1), place), along(pixel, ivec2(1, 0), place));
    outColor = vec4(normal * inversesqrt(dot(normal, normal) + 1e-12) * 0.5 + 0.5, 1.0);
#elif defined(PASS_STILL)
    outColor = motionFrom(placeAt(pixel));
#else
    // This part of the moving mesh is hidden behind something else.
    if (gl_FragCoord.z < texelFetch(_SceneDepth, pixel, 0).r * 0.995)
        discard;
    outColor = motionFrom(nearBefore);
#endif
}
