uniform sampler2D _OrvelBlueNoise;
uniform vec4 _OrvelBlueNoiseSize;

// From 0 to 1, unlike its neighbours, and unlike itself in the rounds before.
float jitterAt(float turn)
{
    return fract(textureLod(_OrvelBlueNoise, gl_FragCoord.xy * _OrvelBlueNoiseSize.zw, 0.0).r + mod(turn, 256.0) * 0.618034);
}

// A history must never take in what is no number: it would stay there for ever.
vec4 finiteOr(vec4 value, vec4 otherwise)
{
    return any(isnan(value)) || any(isinf(value)) ? otherwise : value;
}
