// Trees, bushes and weeds: they stand on their foot and sway in the wind. A card turns to whoever looks at it.
#include "mesh.glsl"
#include "noise.glsl"
#include "wind.glsl"

out vec3 near;
out vec3 normal;
out vec2 uv;
centroid out vec3 tint;
flat out vec3 traits;  // the plant's height; between which two chances, from 0 to 1, a pixel belongs to this form
flat out uint materialAt;

// How far the plant has come from a coarser form to a finer one, whose least height in the picture is given.
float grownInto(float least, float inPicture, float blend)
{
    return clamp((inPicture / least - 1.0) / (blend - 1.0), 0.0, 1.0);
}

vec2 shareOfPixels(vec4 changes, float inPicture)
{
#if defined(_HAS_FINER) && defined(_HAS_COARSER)
    return vec2(grownInto(changes.x, inPicture, changes.w), grownInto(changes.y, inPicture, changes.w));
#elif defined(_HAS_FINER)
    return vec2(grownInto(changes.y, inPicture, changes.w), grownInto(changes.z, inPicture, changes.w));
#elif defined(_HAS_COARSER)
    return vec2(0.0, grownInto(changes.x, inPicture, changes.w));
#else
    return vec2(0.0, 1.0);
#endif
}

void main()
{
    Instance i = instances[inInstance];
    vec3 foot = vec3(i.row0.w, i.row1.w, i.row2.w);
    float height = length(vec3(i.row0.y, i.row1.y, i.row2.y));
    vec3 middle = placeNear(i, vec3(0.0, 0.5, 0.0));

#ifdef _CARD
#ifdef PASS_DEPTH
    vec3 view = sunDirection.xyz;
#else
    vec3 view = toViewer(middle);
#endif
    // It leans back for those who look from above, or woods would be thin lines to them.
    normal = normalize(view * vec3(1.0, 0.8, 1.0) + vec3(0.0, 0.0, -0.001));
    vec3 right = normalize(cross(normal, vec3(0.0, 1.0, 0.0)));
    near = middle + (right * inPosition.x + cross(right, normal) * (inPosition.y - 0.5)) * height;
#else
    near = placeNear(i, inPosition);
    normal = turned(i, inNormal.xyz);
#endif
    near += swaying(foot, inPosition.y * height, height);

    // No two are quite the same green.
    float warm = hash(foot.xz) - 0.5, bright = hash(foot.zx + 17.0) - 0.5;
    tint = inColor.rgb * (1.0 + warm * vec3(0.32, 0.1, 0.0)) * (1.0 + 0.35 * bright);

    float inPicture = height * viewDetail.x / (viewForward.w > 0.5 ? 1.0 : max(length(middle), 0.1));
    traits = vec3(height, shareOfPixels(readMaterial(i.look.x)._Changes, inPicture));
    uv = inUv;
    materialAt = i.look.x;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
