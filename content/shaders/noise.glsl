// Hash without Sine (Hoskins), from 0 to 1.
float hash(vec2 p)
{
    vec3 q = fract(vec3(p.xyx) * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}

#ifndef WITHOUT_NOISE_TEXTURES
uniform sampler2D _Noise;  // hashes of the cells around the origin; see NoiseTextures.cs
#endif

// Value noise, from 0 to 1.
float noise(vec2 p)
{
    vec2 cell = floor(p), f = p - cell;
    f = f * f * (3.0 - 2.0 * f);
#ifdef WITHOUT_NOISE_TEXTURES
    vec4 corners = vec4(hash(cell + vec2(0, 1)), hash(cell + 1.0), hash(cell + vec2(1, 0)), hash(cell));
#else
    vec4 corners = textureGather(_Noise, (cell + 1.0) / 256.0);
#endif
    vec2 across = mix(corners.wx, corners.zy, f.x);
    return mix(across.x, across.y, f.y);
}
