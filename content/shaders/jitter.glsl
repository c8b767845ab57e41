uniform sampler2D _OrvelBlueNoise;
uniform vec4 _OrvelBlueNoiseSize;

// Blue noise from 0 to 1. Neighbouring pixels have different values, and each pixel changes with "turn".
float jitterAt(float turn)
{
    return fract(textureLod(_OrvelBlueNoise, gl_FragCoord.xy * _OrvelBlueNoiseSize.zw, 0.0).r + mod(turn, 256.0) * 0.618034);
}

// A history must never take in NaN or infinity: these would stay there for ever.
vec4 finiteOr(vec4 value, vec4 otherwise)
{
    return any(isnan(value)) || any(isinf(value)) ? otherwise : value;
}
