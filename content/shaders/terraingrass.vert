// Blades of grass around the viewer, placed by the ground's textures.
#include "mesh.glsl"
#include "noise.glsl"
#include "wind.glsl"
#include "groundview.glsl"

const float squareSize = 2.0;  // must match GrassField.cs
const float reach = 24.0;

out vec3 near;
centroid out vec3 normal;
centroid out vec3 color;

// Height on the very triangle that is drawn there, or blades would float above it.
float heightAt(vec2 ground, float cell)
{
    vec2 grid = ground / cell;
    ivec2 last = textureSize(_Heights, 0) - 1;
    ivec2 at = clamp(ivec2(grid), ivec2(0), last - 1);
    vec2 f = clamp(grid - vec2(at), 0.0, 1.0);
    float right = texelFetch(_Heights, at + ivec2(1, 0), 0).r;
    float upper = texelFetch(_Heights, at + ivec2(0, 1), 0).r;
    if (f.x + f.y <= 1.0)
    {
        float corner = texelFetch(_Heights, at, 0).r;
        return corner + (right - corner) * f.x + (upper - corner) * f.y;
    }

    float far = texelFetch(_Heights, at + ivec2(1, 1), 0).r;
    return far + (upper - far) * (1.0 - f.x) + (right - far) * (1.0 - f.y);
}

void main()
{
    Instance i = instances[inInstance];
    Material m = readMaterial(i.look.x);
    vec2 origin = vec2(i.row0.w, i.row2.w);
    vec2 square = floor((viewer.xz - origin) / squareSize) - reach + vec2(i.look.z & 0xFFFFu, i.look.z >> 16);

    // Every square has the same blades. Random turns and reflections hide that.
    vec2 foot = inPosition.xz;
    float turn = hash(square);
    foot = turn < 0.5 ? foot.yx : foot;
    foot = fract(turn * 4.0) < 0.5 ? 1.0 - foot : foot;
    vec2 ground = (square + foot) * squareSize;

    vec2 uv = ground / m._Size.xy;
    vec4 cover = textureLod(_Cover, uv, 0.0);
    vec2 state = textureLod(_State, uv, 0.0).rg;
    float away = length(ground + origin - viewer.xz) / m._GrassDistance;
    vec4 mottling = textureLod(_Mottling, ground / mottlingTile, 1.0) * 2.0 - 1.0;
    float tuft = 1.0 + cover.x * clamp(mottling.z * 2.2, -0.6, 1.2);
    float grown = dot(cover * cover, m._GrassHeights) * tuft * (0.5 + 0.9 * inColor.r);
    float height = grown * (1.0 - smoothstep(0.6, 1.0, away));
    if (any(lessThan(uv, vec2(0.0))) || any(greaterThan(uv, vec2(1.0))) || height < 0.03 || state.r > 0.3 || state.g > 0.1)
    {
        // No blade grows here: make a triangle without area.
        gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
        return;
    }

    vec2 slope = textureLod(_Normals, uv, 0.0).rg * 2.0 - 1.0;
    normal = vec3(slope.x, sqrt(max(1.0 - dot(slope, slope), 0.05)), slope.y);
    vec2 reachOut = inPosition.y > 0.5 ? inUv * height : inUv;
    vec3 local = vec3(ground.x + reachOut.x, heightAt(ground, m._Size.z) + inPosition.y * height, ground.y + reachOut.y);
    // The blade sways as if it had its full height, or it would tremble as the viewer comes nearer.
    near = placeNear(i, local) + swaying(vec3(ground.x, 0.0, ground.y), inPosition.y * grown, grown) * (8.0 * height / grown);

    // A blade has the ground's colour at its foot, and is lighter towards the tip.
    vec3 below = textureLod(_Colors, uv, 0.0).rgb * (1.0 + cover.x * (mottling.z * 0.4 + mottling.w * vec3(0.3, 0.1, 0.2)));
    color = below * mix(0.45, 1.2 + 0.9 * inColor.g, inPosition.y) * mix(vec3(1.0), vec3(1.5, 1.15, 1.0), inColor.b * inColor.b * inPosition.y);
    gl_Position = viewMatrix * vec4(near, 1.0);
}
