// Bakes the grading table: the colour on the screen for each colour of light.
#include "gradingtable.glsl"

in vec2 uv;
uniform sampler2D _LookUp;
uniform vec4 _Adjust;  // exposure, contrast, saturation, hue
uniform vec4 _Filter;
uniform vec4 _Tone;    // tone curve: 0 none, 1 neutral, 2 filmic; then the weight of the lookup texture
layout(location = 0) out vec4 outColor;

float brightness(vec3 color)
{
    return dot(color, vec3(0.2126, 0.7152, 0.0722));
}

// Rotates the hue around the grey axis.
vec3 turnHue(vec3 color, float angle)
{
    const vec3 grey = vec3(0.57735);
    return color * cos(angle) + cross(grey, color) * sin(angle) + grey * dot(grey, color) * (1.0 - cos(angle));
}

// Neutral tone curve: nearly straight up to the shoulder, then softly to white. A slight toe keeps shadows from looking milky.
vec3 neutral(vec3 x)
{
    x *= (x + 0.02) / (x + 0.05);
    const float shoulder = 0.7;
    vec3 over = max(x - shoulder, 0.0);
    return min(x, shoulder) + (1.0 - shoulder) * (over / (over + 1.0 - shoulder));
}

// Film response, after Narkowicz's fit of the ACES curve. Greys and shadows are about as bright as with the neutral curve, so that the same
// light suits both curves.
vec3 filmic(vec3 x)
{
    x *= 0.64;
    return clamp(x * (2.51 * x + 0.09) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0);
}

vec3 toDisplay(vec3 c)
{
    return mix(c * 12.92, 1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c));
}

void main()
{
    vec2 pixel = floor(gl_FragCoord.xy);
    float slice = floor(pixel.x / tableSize);
    vec3 light = lightAt(vec3(pixel.x - slice * tableSize, pixel.y, slice) / (tableSize - 1.0));

    light *= _Adjust.x * _Filter.rgb;
    light = max(turnHue(light, _Adjust.w), 0.0);
    light = 0.18 * pow(light / 0.18 + 0.00001, vec3(_Adjust.y));
    light = max(mix(vec3(brightness(light)), light, _Adjust.z), 0.0);

    vec3 color = _Tone.x > 1.5 ? filmic(light) : _Tone.x > 0.5 ? neutral(light) : min(light, 1.0);
    color = toDisplay(color);
    if (_Tone.y > 0.0)
        color = mix(color, readStrip(_LookUp, color), _Tone.y);
    outColor = vec4(color, 1.0);
}
