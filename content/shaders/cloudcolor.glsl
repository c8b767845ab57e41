// Reads the cloud textures and applies the current colours.
#include "panorama.glsl"

uniform vec4 _OrvelCloudMode;    // 0 for no clouds, 1 for the panorama, 2 for marched clouds too; z: weight of the marched clouds, from 0 to 1
uniform vec4 _OrvelCloudCamera;  // how deep inside the deck the camera is; 1 if it is above
uniform sampler2D _OrvelCloudPanoramaB, _OrvelCloudPanoramaPatchB;
uniform vec4 _OrvelCloudPanoramaOriginB;
uniform sampler2D _OrvelCloudNear, _OrvelCloudNearAux;
uniform vec4 _OrvelCloudNearParams;  // 1 if there is a texture of the mist

uniform vec4 _OrvelCloudLight;          // light of sun or moon after its path through the air; w: strength of the skylight
uniform vec4 _OrvelCloudPaletteSun;     // colours of lit and of shaded clouds in the day cycle
uniform vec4 _OrvelCloudPaletteShadow;
uniform vec4 _OrvelCloudSkylight;       // light on top of the deck; w: how much of it a kilometre of cloud absorbs
uniform vec4 _OrvelCloudAerial;         // haze per km; sine of the elevation below which clouds end; light from the ground; strength of the sun
uniform vec4 _OrvelVarAtten;            // km from which this variant's clouds fade into the haze, and how much per km
uniform vec4 _OrvelLightningFlash;      // strength of the flash, and the direction to it

const vec3 flashColor = vec3(0.8, 0.86, 1.0);

float brightness(vec3 light)
{
    return dot(light, vec3(0.2126, 0.7152, 0.0722));
}

vec4 cachedClouds(vec3 direction)
{
    vec4 seer = vec4(viewer.xyz, _OrvelCloudWind.z);
    vec4 clouds = readPanorama(_OrvelCloudPanoramaA, _OrvelCloudPanoramaPatchA, _OrvelCloudPanoramaOriginA, seer, direction);
    if (_OrvelCloudPanoramaParams.x > 0.0)
        clouds = mix(clouds, readPanorama(_OrvelCloudPanoramaB, _OrvelCloudPanoramaPatchB, _OrvelCloudPanoramaOriginB, seer, direction), _OrvelCloudPanoramaParams.x);
    if (_OrvelCloudNearParams.x <= 0.0)
        return clouds;

    vec2 at = placeAround(direction, 0.5);
    vec4 mist = readAround(_OrvelCloudNear, at);
    mist.b = readAround(_OrvelCloudNearAux, at).r * (1.0 - mist.a);
    return mix(clouds, vec4(mist.rgb + clouds.rgb * mist.a, mist.a * clouds.a), _OrvelCloudCamera.x);
}

// Applies fog to something in the sky, where "a" is its transmittance. If surfaces use the renderer's own fog, the sky must fade into the
// colour of that fog too.
vec4 inFog(vec4 color, vec3 direction, float kilometres)
{
    vec3 tint = _OrvelSurfacesInAir > 0.0 ? weatherFogColor(direction) : fogColor.rgb;
    return mix(color, vec4(tint, 0.0), weatherFogShare(direction.y * kilometres * 1000.0, kilometres * 1000.0));
}

vec3 sunlitCloud()
{
    // The palette darkens as the deck closes. That is right only for the underside of the clouds, so direct light is mixed in.
    vec3 direct = _OrvelCloudLight.rgb * _OrvelCloudAerial.w;
    return mix(_OrvelCloudPaletteSun.rgb, direct, 0.25) + _OrvelCloudSkylight.rgb * overcast() * 0.8;
}

vec3 shadedCloud()
{
    vec3 shade = _OrvelCloudPaletteShadow.rgb * _OrvelCloudLight.w;
    shade = mix(shade, vec3(brightness(shade)), 0.55 * overcast());
    vec3 seeping = _OrvelCloudSkylight.rgb * exp(-_OrvelCloudSkylight.w * deckThickness() * _OrvelCloudLayer.w);
    return shade * 0.75 + seeping * 0.42 * overcast() + ambientAt(vec3(0.0, -1.0, 0.0)) * _OrvelCloudAerial.z * 0.15;
}

// Colour of clouds, premultiplied by their opacity. "Before" is the distance in km of the surface behind them.
vec4 colorClouds(vec4 clouds, vec3 direction, float before)
{
    float opacity = clamp(1.0 - clouds.a, 0.0, 1.0);
    if (opacity < 0.002)
        return vec4(0.0);

    vec3 seen = max(clouds.rgb / opacity, 0.0);
    vec3 color = seen.r * sunlitCloud() * 0.8 + seen.g * shadedCloud();
    float struck = max(dot(direction, _OrvelLightningFlash.yzw), 0.0);
    color += flashColor * _OrvelLightningFlash.x * seen.g * seen.g * (0.2 + 2.2 * pow(struck, 14.0));

    float haze = 1.0 - exp(-seen.b * _OrvelCloudAerial.x - max(seen.b - _OrvelVarAtten.x, 0.0) * _OrvelVarAtten.y);
    color = inFog(vec4(mix(color, skyColor(direction), haze), 0.0), direction, seen.b).rgb;
    return vec4(color, 1.0) * opacity * smoothstep(0.0, 1.0, (before - seen.b * 0.5 * (1.0 - _OrvelCloudCamera.x)) / (seen.b + 0.02));
}
