// The colour of the clear sky in a direction. It also lights the scene and colours the haze.
vec3 skyColor(vec3 direction)
{
    float height = clamp(direction.y, 0.0, 1.0);
    vec2 way = direction.xz * inversesqrt(dot(direction.xz, direction.xz) + 0.0001);
    vec2 sunWay = skySun.xz * inversesqrt(dot(skySun.xz, skySun.xz) + 0.0001);

    // Only a low sun colours the horizon below it.
    float sunward = (dot(way, sunWay) * 0.5 + 0.5) * clamp(1.0 - skySun.y / 0.4, 0.0, 1.0);
    vec3 horizon = mix(skyHorizon.rgb, skySunward.rgb, sunward);
    float middle = skyMiddle.w;
    vec3 color = height < middle
        ? mix(horizon, skyMiddle.rgb, height / middle * (2.0 - height / middle))
        : mix(skyMiddle.rgb, skyTop.rgb, (height - middle) / (1.0 - middle));
    return color + skyHalo.rgb * pow(max(dot(direction, skySun.xyz), 0.0), skyHalo.w);
}

// The light of sky and ground on a surface that faces this way.
vec3 ambientAt(vec3 n)
{
    vec3 squares = n * n, products = n * n.yzx;
    return max(ambient[0].rgb + ambient[1].rgb * n.x + ambient[2].rgb * n.y + ambient[3].rgb * n.z
        + ambient[4].rgb * squares.x + ambient[5].rgb * squares.y + ambient[6].rgb * squares.z
        + ambient[7].rgb * products.x + ambient[8].rgb * products.y + ambient[9].rgb * products.z, 0.0);
}
