// Darkens the frame in the shadow of clouds, if surfaces do not sample it themselves.
#include "scenedistance.glsl"

in vec2 uv;
uniform vec4 _OrvelCloudShadowApply;  // fraction of the light that comes directly from sun or moon
layout(location = 0) out vec4 outColor;

void main()
{
    vec3 direction = directionAt(uv);
    float distance = distanceAt(uv, direction);
    outColor = vec4(distance < skyDistance ? mix(1.0, weatherCloudShadow(direction * distance), _OrvelCloudShadowApply.x) : 1.0);
}
