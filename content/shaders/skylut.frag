// Lookup tables of the atmosphere after Hillaire 2020: transmittance, multiple scattering, sky view. In the first two, X is the
// elevation of the light and Y the altitude of the viewer.
#include "air.glsl"

in vec2 uv;
uniform sampler2D _OrvelTransmittanceLut;
uniform sampler2D _OrvelMultiScatLut;
uniform vec4 _OrvelSkyLight;  // direction towards the light; w: strength of the light
layout(location = 0) out vec4 outColor;

vec2 tablePlace(float height, float sine)
{
    return vec2(rowOfSine(sine), sqrt(clamp(height / (_OrvelPlanet.y - _OrvelPlanet.x), 0.0, 1.0)));
}

// Distance along a ray to the ground, or to the end of the atmosphere if the ray misses the ground.
float wayThrough(float radius, float sine, out bool meetsGround)
{
    float half_ = radius * sine, ground = half_ * half_ - (radius - _OrvelPlanet.x) * (radius + _OrvelPlanet.x);
    meetsGround = sine < 0.0 && ground >= 0.0;
    return meetsGround ? -half_ - sqrt(ground) : -half_ + sqrt(max(half_ * half_ + (_OrvelPlanet.y - radius) * (_OrvelPlanet.y + radius), 0.0));
}

// Light that the air along a ray scatters towards its start. The steps grow, because the air thins out.
vec3 scattered(float height, vec3 direction, vec3 light, int steps, out vec3 through)
{
    bool meetsGround;
    float way = wayThrough(_OrvelPlanet.x + height, direction.y, meetsGround), mu = dot(direction, light);
    float airPhase = 0.0596831 * (1.0 + mu * mu), hazePhase = 0.0429718 * (1.0 + mu * mu) / (2.64 * pow(abs(1.64 - 1.6 * mu), 1.5));
    vec3 sum = vec3(0.0);
    through = vec3(1.0);
    for (int i = 0; i < steps; i++)
    {
        float share = (float(i) + 0.5) / float(steps);
        vec3 place = vec3(0.0, _OrvelPlanet.x + height, 0.0) + direction * way * share * share;
        float radius = length(place);
        Medium medium = mediumAt(radius - _OrvelPlanet.x);
        vec3 passes = exp(-medium.extinction * way * 2.0 * share / float(steps));
#ifndef PASS_TRANSMITTANCE
        vec2 at = tablePlace(radius - _OrvelPlanet.x, dot(place, light) / radius);
        vec3 source = (medium.air * airPhase + medium.haze * hazePhase) * textureLod(_OrvelTransmittanceLut, at, 0.0).rgb;
#ifdef PASS_SKYVIEW
        source += (medium.air + medium.haze) * textureLod(_OrvelMultiScatLut, at, 0.0).rgb;
#endif
        sum += through * source * (1.0 - passes) / max(medium.extinction, 1e-7);
#endif
        through *= passes;
    }

    through *= meetsGround ? 0.0 : 1.0;
    return sum;
}

vec3 leaning(float sine, float turn)
{
    float cosine = sqrt(max(1.0 - sine * sine, 0.0));
    return vec3(cosine * cos(turn), sine, cosine * sin(turn));
}

void main()
{
    vec3 through;
    float height = max(uv.y * uv.y * (_OrvelPlanet.y - _OrvelPlanet.x), 0.02);
#if defined(PASS_TRANSMITTANCE)
    scattered(height, leaning(sineOfRow(uv.x), 0.0), vec3(0.0, 1.0, 0.0), 32, through);
    outColor = vec4(through, 1.0);
#elif defined(PASS_MULTISCATTER)
    // Mean over 16 directions. Each further scattering leaves about a third of the light, which adds up to a factor of 1.5.
    vec3 sum = vec3(0.0);
    for (int i = 0; i < 16; i++)
        sum += scattered(height, leaning(1.0 - (float(i) + 0.5) / 8.0, float(i) * 2.39996), leaning(sineOfRow(uv.x), 0.0), 8, through);
    outColor = vec4(sum / 16.0 * 1.5, 1.0);
#else
    outColor = vec4(scattered(_OrvelPlanet.w, leaning(sineOfRow(uv.y), uv.x * pi), leaning(_OrvelSkyLight.y, 0.0), 8, through) * _OrvelSkyLight.w, 1.0);
#endif
}
