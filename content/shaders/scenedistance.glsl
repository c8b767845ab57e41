// Distance of the finished scene in each pixel, for fullscreen passes.
#include "weather.glsl"

uniform sampler2D _SceneDepth;
uniform vec4 _OrvelWaterPlane;  // 1 if there is a sea, and its level

const float skyDistance = 1e9;

vec3 directionAt(vec2 at)
{
    return normalize(nearFromDepth(at, 0.5));
}

// In metres. The sea is drawn after the depth is copied, so it is found by its level.
float distanceAt(vec2 at, vec3 direction)
{
    float depth = textureLod(_SceneDepth, at, 0.0).r, above = viewer.y - _OrvelWaterPlane.y;
    float distance = depth > 0.0 ? length(nearFromDepth(at, depth)) : skyDistance;
    return _OrvelWaterPlane.x > 0.0 && above * direction.y < 0.0 ? min(distance, -above / direction.y) : distance;
}
