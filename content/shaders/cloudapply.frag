// Draws the panorama's clouds in front of the scene, for a camera inside or above them. The sky pass has already drawn them in
// front of the sky.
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
