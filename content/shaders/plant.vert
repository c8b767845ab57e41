// Trees, bushes and weeds, which sway in the wind. An impostor (_CARD) turns towards the viewer.
#include "mesh.glsl"
#include "noise.glsl"
#include "wind.glsl"

out vec3 near;
out vec3 normal;
out vec2 uv;
centroid out vec3 tint;
flat out vec3 traits;  // height of the plant; the range of pixel chances, from 0 to 1, that belongs to this LOD
flat out uint materialAt;

// Progress of the cross-fade from a coarser to a finer LOD, whose minimum height in the image is given.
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
    // An impostor leans back for viewers above it, or woods would be thin lines to them.
    normal = normalize(view * vec3(1.0, 0.8, 1.0) + vec3(0.0, 0.0, -0.001));
    vec3 right = normalize(cross(normal, vec3(0.0, 1.0, 0.0)));
    near = middle + (right * inPosition.x + cross(right, normal) * (inPosition.y - 0.5)) * height;
#else
    near = placeNear(i, inPosition);
    normal = turned(i, inNormal.xyz);
#endif
    near += swaying(foot, inPosition.y * height, height);

    // No two plants have quite the same green.
    float warm = hash(foot.xz) - 0.5, bright = hash(foot.zx + 17.0) - 0.5;
    tint = inColor.rgb * (1.0 + warm * vec3(0.32, 0.1, 0.0)) * (1.0 + 0.35 * bright);

    float inPicture = height * viewDetail.x / (viewForward.w > 0.5 ? 1.0 : max(length(middle), 0.1));
    traits = vec3(height, shareOfPixels(readMaterial(i.look.x)._Changes, inPicture));
    uv = inUv;
    materialAt = i.look.x;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
