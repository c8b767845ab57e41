// Gerstner waves of the sea; must match WaterGerstner.cs. "Local" positions are (x, z) from the centre of the rings.
uniform vec4 _OrvelWaveA[32];        // direction, wavenumber, phase
uniform vec4 _OrvelWaveB[32];        // vertical and horizontal amplitude, wavelength, angular frequency
uniform vec4 _OrvelWaterWaveParams;  // number of waves, sea level, how pinched a crest must be to break, how much the wind breaks them
uniform vec4 _OrvelWaterOrigin;      // xy: centre of the rings; w: seconds

struct Waves
{
    vec3 moved;
    vec2 slope;
    float jacobian;  // below 1 where the water is compressed
};

// spacing: that of the grid's vertices. Waves that are too short for it are left out.
Waves wavesAt(vec2 local, float spacing, float fade, int count)
{
    vec3 moved = vec3(0.0), pinch = vec3(1.0, 1.0, 0.0);
    vec2 rise = vec2(0.0);
    for (int i = 0; i < count; i++)
    {
        vec4 a = _OrvelWaveA[i];
        vec2 size = _OrvelWaveB[i].xy * smoothstep(1.5, 3.0, _OrvelWaveB[i].z / spacing) * fade;
        float phase = a.w + a.z * dot(a.xy, local), s = sin(phase), c = cos(phase);
        moved += vec3(a.x * size.y * c, size.x * s, a.y * size.y * c);
        pinch -= a.xyx * a.xyy * (a.z * size.y * s);
        rise += a.xy * (a.z * size.x * c);
    }

    float jacobian = pinch.x * pinch.y - pinch.z * pinch.z;
    return Waves(moved, (rise * pinch.yx - rise.yx * pinch.z) / max(jacobian, 0.05), jacobian);
}

// window: its corner, 1 / its size, and the width in metres over which it fades out at its edge. Returns the UV in it, and its
// weight there.
vec3 inWindow(vec2 place, vec4 window)
{
    vec2 uv = (place - window.xy) * window.z;
    return vec3(uv, clamp((0.5 - max(abs(uv.x - 0.5), abs(uv.y - 0.5))) / (window.z * window.w + 1e-6), 0.0, 1.0));
}

// Waves of hulls and shells nearby, and the wakes further out. Both hold height and foam, with their slopes in a second texture.
uniform vec4 _OrvelWaterDynParams, _OrvelWaterWakeParams;  // windows, as for inWindow
uniform vec4 _OrvelWaterDynMode;                           // 0 if off; how far slopes push the water sideways, and at most in texels; 1 / texel
uniform vec4 _OrvelWaterWakeMode;                          // x: 1 if on; y: spacing of the coarsest grid that wakes still move; w: 1 / texel
uniform sampler2D _OrvelWaterDynTex, _OrvelWaterDynNormalTex, _OrvelWaterWakeTex, _OrvelWaterWakeNormalTex;

vec2 slopeOf(sampler2D normals, vec2 uv)
{
    return (128.0 - textureLod(normals, uv, 0.0).rg * 255.0) / 127.0;
}
