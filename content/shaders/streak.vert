// The path of a fragment, which grows from its start, stands and fades. FragmentMeshBuilder.cs describes the vertices.
#include "mesh.glsl"

out vec2 corner;
out vec4 tint;

// Colours for blast, shot, jet of a shaped charge and pressure: those of the legend, in linear light.
const vec3 kinds[4] = vec3[](vec3(1.0, 0.15, 0.013), vec3(1.0, 0.79, 0.07), vec3(0.07, 0.75, 1.0), vec3(0.57, 0.2, 1.0));

void main()
{
    Instance i = instanceOfCorner();
    Material m = readMaterial(i.look.x);
    float age = m._ReplayTime - inUv.y, growth = max(inUv.x / 2.5, 0.2);
    corner = inTangent.xy;

    vec3 near = placeNear(i, inPosition + inNormal.xyz * inUv.x * clamp(age / growth, 0.0, 1.0) * corner.x);
    vec3 aside = cross(turned(i, inNormal.xyz), near);
    near += aside / max(length(aside), 1e-5) * corner.y * m._Width * (0.6 + 0.6 * inColor.r + 0.3 * inColor.b);
    float left = 1.0 - clamp((age - growth - m._HoldTime) / m._FadeTime, 0.0, 1.0);
    tint = vec4(kinds[int(inColor.g * 3.0 + 0.5)], step(0.0, age) * left * inColor.r);
    gl_Position = viewMatrix * vec4(near, 1.0);
}
