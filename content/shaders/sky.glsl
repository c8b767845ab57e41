// The colour of the clear sky in a direction. It also lights the scene and colours the haze.
vec3 skyColor(vec3 direction)
{
    float height = clamp(direction.y, 0.0, 1.0);
    vec2 way = direction.xz * inversesqrt(dot(direction.xz, direction.xz) + 0.0001);
    vec3 horizon = mix(skyHorizon.rgb, skySunward.rgb, dot(vec3(way, 1.0), skySide.xyz));
    float middle = skyMiddle.w;
    vec3 color = height < middle
        ? mix(horizon, skyMiddle.rgb, height / middle * (2.0 - height / middle))
        : mix(skyMiddle.rgb, skyTop.rgb, (height - middle) / (1.0 - middle));
    return color + skyHalo.rgb * pow(max(dot(direction, skySun.xyz), 0.0), skyHalo.w);
}

// Ambient light on a surface, from its spherical harmonics (see LightProbe.cs).
vec3 lightFrom(vec4 factors[9], vec3 n)
{
    vec3 squares = n * n, products = n * n.yzx;
    return max(factors[0].rgb + factors[1].rgb * n.x + factors[2].rgb * n.y + factors[3].rgb * n.z + factors[4].rgb * squares.x
        + factors[5].rgb * squares.y + factors[6].rgb * products.x + factors[7].rgb * products.y + factors[8].rgb * products.z, 0.0);
}

// Light of sky and ground on a surface with this normal.
vec3 ambientAt(vec3 n)
{
    return lightFrom(ambient, n);
}
