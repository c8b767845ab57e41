// Fog of war over the finished scene: explored land is dim and grey, unexplored land is dark.
#include "scenedistance.glsl"
#include "rtssight.glsl"

in vec2 uv;
uniform sampler2D _FogScene;
uniform uint materialPlace;
layout(location = 0) out vec4 outColor;

const vec3 exploredTint = vec3(0.36, 0.39, 0.45), unexploredTint = vec3(0.045, 0.055, 0.08);

// Where a line of sight crosses the level of the ground in the centre of the view.
vec2 onLevel(Material m, vec3 direction)
{
    return viewer.xz + direction.xz * clamp((m._FogGroundHeight - viewer.y) / min(direction.y, -1e-3), 0.0, 2e4);
}

vec2 maskAt(Material m, vec2 place)
{
    // The fine mask follows the view in jumps. So its weight falls with the distance from the centre of the view, which moves smoothly, and
    // reaches 0 before the mask ends.
    vec4 nearRect = m._FogNearWorldRect, farRect = m._FogFarWorldRect;  // smallest x and z, 1 / size
    vec2 at = (place - nearRect.xy) * nearRect.zw, fromMiddle = abs(place - onLevel(m, viewForward.xyz)) * nearRect.zw, fromCentre = abs(at - 0.5);
    float fine = min(1.0 - smoothstep(0.32, 0.39, max(fromMiddle.x, fromMiddle.y)), 1.0 - smoothstep(0.47, 0.5, max(fromCentre.x, fromCentre.y)));
    vec2 near = textureLod(_FogNearTex, at, 0.0).rg;
    if (fine >= 1.0)
        return near;

    // Sight is computed here, not read from the coarse mask, so that its edge is equally sharp everywhere.
    vec2 far = vec2(sightAt(place), textureLod(_FogFarTex, (place - farRect.xy) * farRect.zw, 0.0).g);
    return mix(far, near, fine);
}

void main()
{
    Material m = readMaterial(materialPlace);
    vec3 direction = directionAt(uv);
    float way = distanceAt(uv, direction);
    bool isSky = way >= skyDistance;
    vec2 mask = maskAt(m, isSky ? onLevel(m, direction) : viewer.xz + direction.xz * way);
    float cover = (1.0 - mask.r) * (isSky ? 1.0 - smoothstep(0.0, 0.12, direction.y) : 1.0);
    if (cover <= 0.0)
        discard;

    vec3 scene = textureLod(_FogScene, uv, 0.0).rgb;
    float grey = min(dot(scene, vec3(0.2126, 0.7152, 0.0722)), 1.5);
    outColor = vec4(mix(vec3(grey), min(scene, 1.5), 0.15) * mix(unexploredTint, exploredTint, mask.g), 1.0) * cover;
}
