// Adds hulls, splashes and wakes to a window on the sea.
in vec2 place;
in vec2 uv;
in vec4 tint;
flat in vec4 body;
flat in vec4 motion;
layout(location = 0) out vec4 outColor;

uniform vec4 _OrvelWaterDynSim;       // x: seconds of this step
uniform vec4 _OrvelWaterStampRing;    // x, z, radius, height
uniform vec4 _OrvelWaterStampParams;  // height and foam of a wake; z: the fraction of a ring that the splash itself has covered
uniform sampler2D _OrvelWaterStampTex;

void main()
{
#if defined(PASS_SIMINJECT)
    // Water that a hull presses down rises around it. A moving hull piles it up ahead and leaves a hollow behind.
    vec2 off = (place - body.xy) / body.z;
    float d2 = dot(off, off), displaced = motion.w * (exp(-2.0 * d2) - 0.25 * exp(-0.5 * d2));
    float push = displaced * (0.5 * motion.y - 0.07 * length(motion.xz)) + 0.22 * dot(motion.xz, off) * exp(-d2);
    outColor = vec4(0.0, push * body.w * _OrvelWaterDynSim.x, 0.0, 0.0);
#elif defined(PASS_FOAMINJECT)
    outColor = vec4(body.w * _OrvelWaterDynSim.x * (1.0 - smoothstep(0.2, 1.0, distance(place, body.xy) / body.z)));
#elif defined(PASS_RING)
    float share = distance(place, _OrvelWaterStampRing.xy) / _OrvelWaterStampRing.z, behind = (0.74 - share) / 0.16;
    float crest = exp(-behind * behind) * (1.0 - smoothstep(0.9, 1.0, share)), churned = 1.0 - smoothstep(0.2, 0.9, share / _OrvelWaterStampParams.z);
    outColor = vec4(_OrvelWaterStampRing.w * 0.7 * crest * cos(behind * 2.2), abs(_OrvelWaterStampRing.w) * (2.0 * crest + 1.8 * churned), 0.0, 0.0);
#else
    // The texture holds height in red and foam in green, and the vertex colour scales both.
    outColor = vec4(texture(_OrvelWaterStampTex, uv).rg * tint.rg * _OrvelWaterStampParams.xy * tint.a, 0.0, 0.0);
#endif
}
