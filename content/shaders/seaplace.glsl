// Displaces a vertex of the sea's grid, in the vertex program or after tessellation.
#include "view.glsl"
#include "seawaves.glsl"

out vec3 near;
out vec3 grid;       // xy: position at rest, from the centre of the rings; z: from 0 at the inner edge of its ring to 1 at the outer one
flat out vec4 ring;  // spacing of the grid, 1 if waves fade out across the ring, number of waves, roughness for the waves that are left out

vec3 movedAt(vec2 local, float across, vec4 ringValues)
{
    float spacing = ringValues.x * (1.0 + across);
    vec3 moved = wavesAt(local, spacing, 1.0 - across * ringValues.y, int(ringValues.z)).moved;
    vec2 place = local + _OrvelWaterOrigin.xy;
    if (_OrvelWaterDynMode.x > 0.0)
    {
        vec3 at = inWindow(place, _OrvelWaterDynParams);
        vec2 aside = slopeOf(_OrvelWaterDynNormalTex, at.xy) * _OrvelWaterDynMode.y * 0.1;
        float most = _OrvelWaterDynMode.z / _OrvelWaterDynMode.w;
        moved += vec3(clamp(aside, -most, most), textureLod(_OrvelWaterDynTex, at.xy, 0.0).r).xzy * at.z * (1.0 - smoothstep(4.0, 8.0, spacing));
    }
    if (_OrvelWaterWakeMode.x > 0.0)
    {
        vec3 at = inWindow(place, _OrvelWaterWakeParams);
        moved.y += textureLod(_OrvelWaterWakeTex, at.xy, log2(spacing * _OrvelWaterWakeMode.w)).r * at.z * (1.0 - smoothstep(0.5, 1.0, spacing / _OrvelWaterWakeMode.y));
    }
    return moved;
}

// stitch: for a vertex that the next, coarser ring lacks, the offset to its neighbours. The vertex must lie on the line between these.
void place(vec2 local, float across, vec2 stitch, vec4 ringValues)
{
    vec3 moved = movedAt(local + stitch * ringValues.x, across, ringValues);
    if (stitch != vec2(0.0))
        moved = 0.5 * (moved + movedAt(local - stitch * ringValues.x, across, ringValues));

    near = vec3(_OrvelWaterOrigin.x, _OrvelWaterWaveParams.y, _OrvelWaterOrigin.y) - viewer.xyz + vec3(local.x, 0.0, local.y) + moved;
    grid = vec3(local, across);
    ring = ringValues;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
