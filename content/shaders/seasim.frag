// Wave simulation in square windows on the sea; see InteractionPass.cs. A window is its corner, 1 / its size, and its texel.
in vec2 uv;
layout(location = 0) out vec4 outColor;

uniform vec4 _OrvelWaterDynWindow, _OrvelWaterDynWindowPrev;
uniform vec4 _OrvelWaterDynSim;      // seconds, damping, the most texels that a wave may cross in a step, gravity
uniform vec4 _OrvelWaterDynFoamSim;  // foam: decay, growth, how far the slope at which waves break is lowered

// UV of this texel before the window moved.
vec2 before()
{
    return uv + (_OrvelWaterDynWindow.xy - _OrvelWaterDynWindowPrev.xy) * _OrvelWaterDynWindow.z;
}

// 1 within a window. Waves are damped towards its edge, or they would be reflected there.
float within(vec2 at)
{
    return 1.0 - smoothstep(0.46, 0.5, max(abs(at.x - 0.5), abs(at.y - 0.5)));
}

// Samples the four neighbours of a texel: red is the left one, green the right, blue the one below, alpha the one above.
vec4 around(sampler2D map, vec2 at)
{
    vec2 texel = vec2(_OrvelWaterDynWindow.w * _OrvelWaterDynWindow.z, 0.0);
    return vec4(textureLod(map, at - texel, 0.0).r, textureLod(map, at + texel, 0.0).r, textureLod(map, at - texel.yx, 0.0).r, textureLod(map, at + texel.yx, 0.0).r);
}

vec2 slopeAt(sampler2D map)
{
    vec4 heights = around(map, uv);
    return (heights.yw - heights.xz) / (2.0 * _OrvelWaterDynWindow.w);
}

#if defined(PASS_SIMSTEP)
uniform sampler2D _OrvelWaterSimPrev;  // height, and vertical speed

// The wave equation. In deep water long waves are faster: each window uses the speed of waves that are about twelve of its texels
// long.
void main()
{
    float step = _OrvelWaterDynSim.x, texel = _OrvelWaterDynWindow.w;
    float speed = min(sqrt(_OrvelWaterDynSim.w * texel * 12.0 / 6.2832), _OrvelWaterDynSim.z * texel / max(step, 1e-4));
    vec2 at = before(), water = textureLod(_OrvelWaterSimPrev, at, 0.0).rg;
    water.y += speed * speed * (dot(around(_OrvelWaterSimPrev, at), vec4(1.0)) - 4.0 * water.x) / (texel * texel) * step;
    water *= exp(-(_OrvelWaterDynSim.y * 7.0 + 20.0 * (1.0 - within(uv))) * step) * sign(within(at));
    outColor = vec4(clamp(water + vec2(water.y * step, 0.0), vec2(-1.5, -8.0), vec2(1.5, 8.0)), 0.0, 0.0);
}

#elif defined(PASS_COMBINE)
uniform sampler2D _OrvelWaterSim0, _OrvelWaterSim1, _OrvelWaterSim2, _OrvelWaterSim3;
uniform vec4 _OrvelWaterDynCascade[4];
uniform int _OrvelWaterDynCascadeCount;

float heightIn(sampler2D waves, int cascade)
{
    vec4 window = _OrvelWaterDynCascade[cascade];
    vec2 at = (_OrvelWaterDynWindow.xy - window.xy + uv / _OrvelWaterDynWindow.z) * window.z;
    return cascade < _OrvelWaterDynCascadeCount ? textureLod(waves, at, 0.0).r / (1.0 + float(cascade)) : 0.0;
}

void main()
{
    outColor = vec4(heightIn(_OrvelWaterSim0, 0) + heightIn(_OrvelWaterSim1, 1) + heightIn(_OrvelWaterSim2, 2) + heightIn(_OrvelWaterSim3, 3));
}

#elif defined(PASS_FOAMSTEP)
uniform sampler2D _OrvelWaterFoamPrev, _OrvelWaterDynHeightTex;

// Steep waves foam. Half floats would round away a decay of a thousandth, so a little is always subtracted.
void main()
{
    float seconds = _OrvelWaterDynSim.x, foam = textureLod(_OrvelWaterFoamPrev, before(), 0.0).r * sign(within(before()));
    float breaking = max(length(slopeAt(_OrvelWaterDynHeightTex)) - 0.45 * (1.0 - _OrvelWaterDynFoamSim.z), 0.0);
    outColor = vec4(clamp(foam + seconds * (breaking * _OrvelWaterDynFoamSim.y - _OrvelWaterDynFoamSim.x * (0.4 + 3.0 * foam)), 0.0, 1.0));
}

#elif defined(PASS_PACK)
uniform sampler2D _OrvelWaterDynHeightTex, _OrvelWaterFoamSim;

void main()
{
    outColor = vec4(textureLod(_OrvelWaterDynHeightTex, uv, 0.0).r, textureLod(_OrvelWaterFoamSim, uv, 0.0).r, 0.0, 0.0);
}

#else
uniform sampler2D _OrvelWaterDynSrc;
uniform float _OrvelWaterDynNormalGen;

void main()
{
    outColor = vec4((128.0 - slopeAt(_OrvelWaterDynSrc) * _OrvelWaterDynNormalGen * 127.0) / 255.0, 0.0, 1.0);
}
#endif
