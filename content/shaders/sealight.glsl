// Absorption and scattering of light in sea water. Needs light.glsl.
uniform vec4 _OrvelWaterAbsorption, _OrvelWaterScattering;  // per metre
uniform vec4 _OrvelWaterVolume;                             // forward scattering g, factors on skylight and sunlight, how far ripples bend the view

// Fraction of the scattered light that reaches the viewer.
const float scatteredShare = 0.115;

vec3 seaTransmittance(float way)
{
    return exp(-(_OrvelWaterAbsorption.rgb + _OrvelWaterScattering.rgb) * way);
}

// Colour of water that is too deep to see the ground, with the Henyey-Greenstein phase function.
vec3 deepWater(vec3 direction, float sun)
{
    float g = _OrvelWaterVolume.x, forwards = (1.0 - g * g) / pow(1.0 + g * g - 2.0 * g * dot(direction, sunDirection.xyz), 1.5);
    vec3 light = ambientAt(vec3(0.0, 1.0, 0.0)) * _OrvelWaterVolume.y + sunColor.rgb * (sun * max(sunDirection.y, 0.0) * _OrvelWaterVolume.z * (0.3 + 0.4 * forwards));
    return light * scatteredShare * _OrvelWaterScattering.rgb / (_OrvelWaterAbsorption.rgb + _OrvelWaterScattering.rgb + 1e-4);
}
