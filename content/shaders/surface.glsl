// Outputs of the vertex program of meshes, and normal mapping. For fragment programs.
in vec3 near;
in vec3 normal;
in vec4 tangent;
in vec2 uv;
in vec4 vertexColor;
in vec3 local;
flat in uvec4 look;
layout(location = 0) out vec4 outColor;

// Applies a normal map with two channels; the third follows from them.
vec3 bumped(sampler2D map, vec2 at)
{
    vec3 n = normalize(normal);
    vec2 slope = texture(map, at).xy * 2.0 - 1.0;
    vec3 t = tangent.xyz - n * dot(n, tangent.xyz);
    if (dot(t, t) < 0.0001)
        return n;

    t = normalize(t);
    vec3 side = cross(n, t) * (tangent.w < 0.0 ? -1.0 : 1.0);
    return normalize(t * slope.x + side * slope.y + n * sqrt(max(1.0 - dot(slope, slope), 0.0)));
}
