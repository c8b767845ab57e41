// Rain and snow on the lens. The centre of the image stays nearly free, because that is where players aim.
#include "view.glsl"
#include "noise.glsl"

in vec2 uv;
uniform vec4 _OrvelLensParams;  // rain, snow, wind across the image, 1 if the copy has mip levels
uniform vec4 _OrvelLensField;   // z: aspect ratio
uniform sampler2D _OrvelLensSource;
uniform sampler2D _OrvelLensDrops;  // xy: refraction offset; z: amount of water
layout(location = 0) out vec4 outColor;

float awayFromMiddle(vec2 at)
{
    return smoothstep(0.12, 0.5, length(at - vec2(0.5 * _OrvelLensField.z, 0.5)));
}

vec3 drop(vec2 off, float radius)
{
    off /= max(radius, 1e-4);
    return vec3(off, 1.0) * smoothstep(1.0, 0.75, length(off));
}

// Drops in some cells of a grid. Each lands, stays, and dries.
vec3 settled(vec2 at, float cells, float amount, float seconds)
{
    vec2 cell = floor(at * cells);
    float time = clock.x / seconds + hash(cell), age = fract(time);
    vec2 seed = cell + mod(floor(time), 97.0) * 13.0;
    vec2 middle = (cell + 0.3 + 0.4 * vec2(hash(seed + 1.0), hash(seed + 2.0))) / cells;
    float isThere = step(hash(seed + 3.0), amount * awayFromMiddle(middle) - 0.0001);
    return drop(at - middle, (0.1 + 0.19 * hash(seed + 4.0)) / cells * (1.0 - 0.4 * age)) * isThere * smoothstep(1.0, 0.6, age);
}

// Drops in some columns. Each runs down in jerks, and leaves a thin trail.
vec3 running(vec2 at, float amount)
{
    const float columns = 9.0;
    float slant = _OrvelLensParams.z * 12.0, across = at.x + (at.y - 0.5) * slant, column = floor(across * columns);
    float time = clock.x * (0.2 + 0.15 * hash(vec2(column, 7.0))) + hash(vec2(column, 3.0)), age = fract(time);
    vec2 seed = vec2(column, mod(floor(time), 97.0));
    float path = (column + 0.5 + 0.5 * (noise(vec2(at.y * 7.0, hash(seed) * 50.0)) - 0.5)) / columns;
    float y = 1.1 - 1.5 * (age + 0.025 * sin(age * 31.0)), behind = at.y - y;
    float isThere = step(hash(seed + 5.0), amount * smoothstep(0.15, 0.5, abs(path - 0.5 * _OrvelLensField.z)) - 0.0001);
    vec3 head = drop(vec2(across - path, behind * (behind > 0.0 ? 0.6 : 1.0)), 0.013);
    vec3 trail = drop(vec2(across - path, 0.0), 0.005) * step(0.0, behind) * smoothstep(0.28, 0.0, behind) * 0.6;
    return (head + trail * (1.0 - head.z)) * isThere;
}

void main()
{
    vec2 at = uv * vec2(_OrvelLensField.z, 1.0);
#if defined(PASS_DROPS)
    // Water that clings to glass is never quite round.
    at += 0.016 * vec2(noise(at * 45.0), noise(at * 45.0 + 9.0));
    outColor = vec4(running(at, _OrvelLensParams.x * 0.8) + settled(at, 13.0, _OrvelLensParams.x * 0.2, 3.5), 1.0);
#elif defined(PASS_COPY)
    outColor = textureLod(_OrvelLensSource, uv, 0.0);
#else
    vec3 water = _OrvelLensParams.x > 0.002 ? textureLod(_OrvelLensDrops, uv, 0.0).xyz : vec3(0.0);
    vec3 snow = _OrvelLensParams.y > 0.0 ? settled(at + noise(at * 60.0) * 0.008, 7.0, _OrvelLensParams.y * 0.3, 2.5) : vec3(0.0);
    float flake = snow.z * max(1.0 - length(snow.xy) / max(snow.z, 0.001), 0.0);
    if (water.z + flake < 0.01)
        discard;

    // A drop shows what is around it upside down, and is a little darker at its rim.
    vec3 seen = textureLod(_OrvelLensSource, uv - water.xy * 0.045, max(1.5 * water.z + 3.0 * flake - 1.0, 0.0) * _OrvelLensParams.w).rgb;
    seen *= 1.0 + 0.1 * water.y - 0.12 * dot(water.xy, water.xy);

    // Flakes are half as bright again as the fog, and white: at dawn the fog is orange.
    outColor = vec4(mix(seen, vec3(1.5 * dot(fogColor.rgb, vec3(0.2126, 0.7152, 0.0722))), flake * 0.8), 1.0);
#endif
}
