// Debug images for developers.
#include "view.glsl"

in vec2 uv;
uniform sampler2D _SceneDepth;
layout(location = 0) out vec4 outColor;

void main()
{
    float depth = texture(_SceneDepth, uv).r;
    vec3 place = nearFromDepth(uv, depth);
    float distance = dot(place, viewForward.xyz);
#if defined(PASS_NORMALS)
    vec3 normal = normalize(cross(dFdy(place), dFdx(place)));
    outColor = vec4(depth > 0.0 ? normal * 0.5 + 0.5 : vec3(0.0), 1.0);
#elif defined(PASS_CASCADES)
    vec3 color = distance < shadowEnds.x ? vec3(1.0, 0.4, 0.3) : distance < shadowEnds.y ? vec3(0.4, 1.0, 0.3)
        : distance < shadowEnds.z ? vec3(0.3, 0.5, 1.0) : distance < shadowEnds.w ? vec3(1.0, 0.9, 0.3) : vec3(0.5);
    outColor = vec4(color * (0.4 + 0.6 * fract(distance * 0.1)), 1.0);
#else
    // Ten metres are a fifth of the way to white, a kilometre three fifths.
    outColor = vec4(vec3(depth > 0.0 ? log2(1.0 + distance) / 16.6 : 1.0), 1.0);
#endif
}
