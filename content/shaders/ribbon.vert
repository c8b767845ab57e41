// Segment of a ribbon, from one record to the next. A record holds: row 0: direction; row 1: normal of a flat ribbon; row 2:
// width, texture coordinate, 1 for the last point.
#include "particle.glsl"

void main()
{
    Instance i = instances[inInstance];
    bool isFurther = inPosition.x > 0.0 && i.row2.z < 0.5;
    Instance at = i;
    if (isFurther)
        at = instances[inInstance + 1u];

    vec3 place = vec3(at.row0.w, at.row1.w, at.row2.w) - viewer.xyz;
    bool isFlat = dot(at.row1.xyz, at.row1.xyz) > 0.5;
    vec3 facing = isFlat ? at.row1.xyz : toViewer(place);
    vec3 side = cross(facing, at.row0.xyz);
    side = length(side) > 0.001 ? normalize(side) : vec3(0.0);

    uv = vec2(at.row2.y, inUv.y);
    uvNext = uv;
    blend = 0.0;
    vec3 normal = normalize(facing + side * inPosition.y);
    finish(at, place + side * (inPosition.y * at.row2.x), normal, 1.0);
}
