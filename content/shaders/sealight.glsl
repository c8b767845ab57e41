// What sea water does to light. Needs light.glsl.
uniform vec4 _OrvelWaterAbsorption, _OrvelWaterScattering;  // of a metre
uniform vec4 _OrvelWaterVolume;                             // how much is scattered forwards, shares of sky and sun, how far ripples bend the view

// Of the light that is scattered in the water, only so much finds its way to the viewer.
const float scatteredShare = 0.115;

vec3 seaTransmittance(float way)
{
    return exp(-(_OrvelWaterAbsorption.rgb + _OrvelWaterScattering.rgb) * way);
}

// The colour of water too deep to see the ground, for one who looks along a direction.
vec3 deepWater(vec3 direction, float sun)
{
    float g = _OrvelWaterVolume.x, forwards = (1.0 - g * g) / pow(1.0 + g * g - 2.0 * g * dot(direction, sunDirection.xyz), 1.5);
    vec3 light = ambientAt(vec3(0.0, 1.0, 0.0)) * _OrvelWaterVolume.y + sunColor.rgb * (sun * max(sunDirection.y, 0.0) * _OrvelWaterVolume.z * (0.3 + 0.4 * forwards));
    return light * scatteredShare * _OrvelWaterScattering.rgb / (_OrvelWaterAbsorption.rgb + _OrvelWaterScattering.rgb + 1e-4);
}
