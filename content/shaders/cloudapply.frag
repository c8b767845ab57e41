// The clouds of the panorama in front of things, for a camera inside or above them. The sky has drawn those in front of itself.
#include "cloudcolor.glsl"
#include "scenedistance.glsl"

in vec2 uv;
layout(location = 0) out vec4 outColor;

void main()
{
    vec3 direction = directionAt(uv);
    float distance = distanceAt(uv, direction);
    outColor = distance < skyDistance ? colorClouds(cachedClouds(direction), direction, distance * 0.001) : vec4(0.0);
}
