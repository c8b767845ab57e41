// Renders the cloud panorama and its patch, and the tiny panorama of the mist around a camera inside the clouds.
#include "cloudshape.glsl"
#include "panorama.glsl"
#include "jitter.glsl"

in vec2 uv;
uniform vec4 _OrvelCloudPanoramaGenOrigin;  // position from which the panorama is rendered; w: drift of the clouds
uniform vec4 _OrvelCloudPanoramaGen;        // y: number of the panorama, for the jitter
uniform sampler2D _OrvelPanoramaBlurSrc;
uniform vec4 _OrvelPanoramaBlurParams;      // one pixel along the axis of the blur
uniform vec4 _OrvelPanoramaAccum;           // x: weight of the last panorama in the new one
uniform sampler2D _OrvelCloudNearPrev, _OrvelCloudNearAuxPrev;
uniform vec4 _OrvelCloudNearGen;            // x: weight of the last image in the new one
layout(location = 0) out vec4 outColor;

#ifdef PASS_NEAR
layout(location = 1) out vec4 outAux;
#endif

const float nearWay = 0.3;
const float fewSteps = 20.0;

// Jitter that differs between a pixel and its eight neighbours, so that the blur evens it out and hides single slices.
float ninth()
{
    ivec2 cell = ivec2(gl_FragCoord.xy) % 3;
    return (float(cell.x * 3 + (cell.y + cell.x) % 3) + 0.5) / 9.0;
}

void main()
{
    vec4 origin = _OrvelCloudPanoramaGenOrigin;
    vec3 from = skyPlace(origin.xyz);
#ifdef _ORVEL_PANORAMA_PATCH
    vec3 direction = directionInPatch(uv);
#else
    vec3 direction = directionAround(uv, splitFor(origin.y));
#endif

#if defined(PASS_LAYERED)
    // A camera inside the clouds would see slices edge on, so march there.
    bool isInside = from.y > deckBase() && from.y < deckBase() + deckThickness();
    outColor = finiteOr(isInside ? marchClouds(from, direction, origin.w, ninth(), 0.008, 20.0, fewSteps) : sliceClouds(from, direction, origin.w, ninth()), noClouds);
#elif defined(PASS_VOLUMETRIC)
    outColor = finiteOr(marchClouds(from, direction, origin.w, jitterAt(_OrvelCloudPanoramaGen.y), 0.004, 1e3, _OrvelCloudMarch.x), noClouds);
#elif defined(PASS_BLUR)
    // The strips at the seam are rendered first and last, so the blur must not reach across it. Quality tiers with few steps do not accumulate
    // over time: they blur by whole pixels, so that each becomes the mean of exactly nine.
    vec2 step = _OrvelPanoramaBlurParams.xy * (_OrvelCloudMarch.x < fewSteps ? 1.0 : 0.55);
    outColor = (textureLod(_OrvelPanoramaBlurSrc, uv - step, 0.0) + textureLod(_OrvelPanoramaBlurSrc, uv, 0.0) + textureLod(_OrvelPanoramaBlurSrc, uv + step, 0.0)) / 3.0;
#elif defined(PASS_ACCUMULATE)
    // If the old and the new panorama differ by more than the march's noise, the weather has changed, and the old panorama is dropped at
    // once.
    vec4 now = textureLod(_OrvelPanoramaBlurSrc, uv, 0.0);
    vec4 before = readPanorama(_OrvelCloudPanoramaA, _OrvelCloudPanoramaPatchA, _OrvelCloudPanoramaOriginA, origin, direction);
    float change = length((now - before).rga), moved = distance(origin.xyz, _OrvelCloudPanoramaOriginA.xyz);
    outColor = mix(now, before, _OrvelPanoramaAccum.x * smoothstep(0.3, 0.06, change) * smoothstep(80.0, 5.0, moved));
#else
    vec4 mist = finiteOr(marchClouds(skyPlace(viewer.xyz), directionAround(uv, 0.5), _OrvelCloudWind.z, jitterAt(floor(clock.y * 60.0)), 0.05, nearWay, fewSteps), noClouds);
    outColor = mix(mist, textureLod(_OrvelCloudNearPrev, uv, 0.0), _OrvelCloudNearGen.x);

    // Visible distance in the mist, in kilometres.
    outAux = mix(vec4(mist.b + mist.a * nearWay), textureLod(_OrvelCloudNearAuxPrev, uv, 0.0), _OrvelCloudNearGen.x);
#endif
}
