// Averages the frame along the motion vector of each pixel.
#include "noise.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform sampler2D _SceneMotion;
uniform vec4 _Shutter;  // shutter time in frames
layout(location = 0) out vec4 outColor;

const int taps = 8;
const float longest = 0.05;

void main()
{
    vec2 motion = textureLod(_SceneMotion, uv, 0.0).xy;
    vec2 way = motion * _Shutter.x;
    way *= min(1.0, longest / max(length(way), 1e-6));

    vec4 sum = textureLod(_Source, uv, 0.0);
    float weight = 1.0, start = hash(gl_FragCoord.xy);
    for (int i = 0; i < taps; i++)
    {
        // What keeps its place in the image, such as the player's own tank, is not smeared over the land that rushes by.
        vec2 at = uv + way * ((float(i) + start) / float(taps) - 0.5);
        float share = min(1.0, 2.0 * length(textureLod(_SceneMotion, at, 0.0).xy) / max(length(motion), 1e-6));
        sum += textureLod(_Source, at, 0.0) * share;
        weight += share;
    }
    outColor = sum / weight;
}
