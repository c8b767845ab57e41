// The default vertex program of meshes.
#include "mesh.glsl"

#ifdef _THREAD
const float threadRadius = 0.011, threadReach = 180.0;

// About a third of a pixel's width at this distance.
float leastRadius(vec3 near)
{
    return 0.35 * length(near) / (viewDetail.x * screen.y);
}
#endif

// A wire is never much thinner than a pixel, or it would break into dots. In the distance it is not drawn.
vec3 placeInPicture(Instance i)
{
    vec3 near = placeNear(i, inPosition);
#ifdef _THREAD
    near += facing(i, inNormal.xyz) * (length(near) < threadReach ? max(leastRadius(near) - threadRadius, 0.0) : -threadRadius);
#endif
    return near;
}

#ifdef PASS_DEPTH
out vec2 uv;
flat out uint materialAt;

void main()
{
    Instance i = instanceOfCorner();
    uv = inUv;
    materialAt = i.look.x;
    gl_Position = viewMatrix * vec4(placeInPicture(i), 1.0);
}
#else
out vec3 near;
out vec3 normal;
out vec4 tangent;
out vec2 uv;
out vec4 vertexColor;
out vec3 local;
flat out uvec4 look;

void main()
{
    Instance i = instanceOfCorner();
    near = placeInPicture(i);
    normal = facing(i, inNormal.xyz);
    tangent = vec4(turned(i, inTangent.xyz), inTangent.w * handOf(i));
    uv = inUv;
    vertexColor = inColor;
#ifdef _THREAD
    // A wire that is drawn wider than it is becomes paler in return.
    vertexColor.rgb = mix(vec3(0.16), inColor.rgb, min(threadRadius / leastRadius(near), 1.0));
#endif
    local = inPosition;
    look = i.look;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
#endif
