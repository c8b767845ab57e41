// Draws the receiver of a decal again. DecalFeature.cs describes its values.
#include "drawvalues.glsl"

out vec3 near;
out vec3 normal;
out vec3 inBox;
flat out vec4 direction;
flat out vec2 angles;
flat out uint materialAt;

void main()
{
    Instance i = instances[inInstance];
    vec4 corner = vec4(inPosition, 1.0);
    near = placeNear(i, inPosition);
    normal = facing(i, inNormal.xyz);
    inBox = vec3(dot(drawValue(i, 0u), corner), dot(drawValue(i, 1u), corner), dot(drawValue(i, 2u), corner));
    direction = drawValue(i, 3u);
    angles = drawValue(i, 4u).xy;
    materialAt = i.look.x;

    // Move the decal slightly nearer, so that rounding never puts it behind its surface.
    gl_Position = viewMatrix * vec4(near, 1.0);
    gl_Position.z *= 1.0001;
}
