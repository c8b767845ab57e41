// Vertices of meshes, and the instances that they belong to. For vertex programs.
#include "view.glsl"

struct Instance
{
    vec4 row0, row1, row2;
    uvec4 look;  // material, flags, custom, tint
};

layout(std430, binding = 1) readonly buffer Instances { Instance instances[]; };

layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec4 inNormal;
layout(location = 2) in vec4 inTangent;
layout(location = 3) in vec2 inUv;
layout(location = 4) in vec4 inColor;
layout(location = 5) in uint inInstance;

#ifdef _SKINNED
layout(location = 6) in uvec2 inBones;  // four indices, two in each component
layout(location = 7) in vec4 inWeights;
#endif

// The vertex's instance. Of a skinned mesh it is blended from the bones (linear blend skinning), whose records begin with the
// instance's own.
Instance instanceOfCorner()
{
    Instance i = instances[inInstance];
#ifdef _SKINNED
    // Blend differences from the first bone: the weights are rounded, which would show with the large positions on a map.
    uvec4 bones = uvec4(inBones.x & 0xFFFFu, inBones.x >> 16, inBones.y & 0xFFFFu, inBones.y >> 16);
    Instance first = instances[inInstance + bones.x];
    i = Instance(first.row0, first.row1, first.row2, i.look);
    for (int k = 1; k < 4; k++)
    {
        Instance bone = instances[inInstance + bones[k]];
        i.row0 += (bone.row0 - first.row0) * inWeights[k];
        i.row1 += (bone.row1 - first.row1) * inWeights[k];
        i.row2 += (bone.row2 - first.row2) * inWeights[k];
    }
#endif
    return i;
}

// Camera-relative position. The viewer is subtracted first, or floats are too coarse far from the origin.
vec3 placeNear(Instance i, vec3 p)
{
    vec3 offset = vec3(i.row0.w, i.row1.w, i.row2.w) - viewer.xyz;
    return vec3(dot(i.row0.xyz, p), dot(i.row1.xyz, p), dot(i.row2.xyz, p)) + offset;
}

vec3 turned(Instance i, vec3 direction)
{
    return vec3(dot(i.row0.xyz, direction), dot(i.row1.xyz, direction), dot(i.row2.xyz, direction));
}

// Returns -1 for a mirrored instance, 1 for all others.
float handOf(Instance i)
{
    return dot(cross(i.row0.xyz, i.row1.xyz), i.row2.xyz) < 0.0 ? -1.0 : 1.0;
}

// Transforms a normal by the cofactor matrix, which is right for stretched instances too. The result has length 1, even if the
// instance was scaled to nothing.
vec3 facing(Instance i, vec3 normal)
{
    vec3 n = vec3(dot(cross(i.row1.xyz, i.row2.xyz), normal), dot(cross(i.row2.xyz, i.row0.xyz), normal), dot(cross(i.row0.xyz, i.row1.xyz), normal));
    float size = dot(n, n);
    return size > 1e-24 ? n * (handOf(i) * inversesqrt(size)) : vec3(0.0, 1.0, 0.0);
}
