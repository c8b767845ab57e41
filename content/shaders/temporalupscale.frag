// Temporal upscaling with variance clipping: adds the few pixels of this frame to the accumulated ones. Accumulated colours are
// clipped to those that are there now, so that nothing leaves a ghost.
#include "view.glsl"
#include "cubic.glsl"

in vec2 uv;
uniform sampler2D _Source;
uniform sampler2D _History;
uniform sampler2D _SceneDepth;
uniform sampler2D _SceneMotion;
uniform vec4 _Upscale;  // xy: jitter in rendered pixels; z: 1 if there is a history; w: rendered pixels per screen pixel, along one side
layout(location = 0) out vec4 outColor;

// Bright spots must not outweigh their neighbours, and a NaN pixel would stay for ever.
vec3 tamed(vec3 light)
{
    light = any(isnan(light)) ? vec3(0.0) : clamp(light, 0.0, 200.0);
    return light / (1.0 + max(light.r, max(light.g, light.b)));
}

void main()
{
    vec2 at = uv * screen.xy + _Upscale.xy;
    ivec2 middle = ivec2(at), last = ivec2(screen.xy) - 1, nearest = min(middle, last);
    vec3 mean = vec3(0.0), squares = vec3(0.0), least = vec3(1.0), most = vec3(0.0);
    vec4 soft = vec4(0.0), sharp = vec4(0.0);
    float nearestDepth = -1.0;
    for (int i = 0; i < 9; i++)
    {
        ivec2 pixel = middle + ivec2(i % 3, i / 3) - 1, inside = clamp(pixel, ivec2(0), last);
        vec3 color = tamed(texelFetch(_Source, inside, 0).rgb);
        vec2 off = vec2(pixel) + 0.5 - at;
        soft += vec4(color, 1.0) * exp(-2.3 * dot(off, off));
        sharp += vec4(color, 1.0) * exp(-2.3 * dot(off, off) / (_Upscale.w * _Upscale.w));
        mean += color / 9.0;
        squares += color * color / 9.0;
        least = min(least, color);
        most = max(most, color);

        // Take the motion of the nearest neighbour: an edge moves with the surface in front.
        float depth = texelFetch(_SceneDepth, inside, 0).r;
        if (depth > nearestDepth)
        {
            nearestDepth = depth;
            nearest = inside;
        }
    }

    vec3 color = soft.rgb / soft.a;
    vec2 motion = texelFetch(_SceneMotion, nearest, 0).xy, before = uv - motion;
    if (_Upscale.z > 0.0 && before == clamp(before, 0.0, 1.0))
    {
        float moving = clamp(length(motion * screen.xy), 0.0, 1.0);
        vec3 spread = sqrt(max(squares - mean * mean, 0.0)) * mix(2.0, 1.1, moving);
        vec3 gathered = tamed(cubic(_History, before).rgb);
        vec3 kept = clamp(clamp(gathered, mean - spread, mean + spread), least, most);

        // Where the history was clipped much, something else has come into view.
        float doubt = clamp(length(kept - gathered) / (length(most - least) + 0.02), 0.0, 1.0);
        float share = min(sharp.a, 1.0) * mix(0.14, 0.28, moving);
        color = mix(mix(kept, sharp.rgb / max(sharp.a, 1e-6), share), color, doubt);
    }
    outColor = vec4(color / max(1.0 - max(color.r, max(color.g, color.b)), 0.004), 1.0);
}
