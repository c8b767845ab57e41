// The colour of the clear sky in a direction. It also lights the scene and colours the haze.
vec3 skyColor(vec3 direction)
{
    float height = max(direction.y, 0.0);
    vec3 color = mix(skyHorizon.rgb, skyTop.rgb, pow(height, 0.5));
    float towardsSun = max(dot(direction, sunDirection.xyz), 0.0);
    float glow = 0.12 * pow(towardsSun, 8.0) + 0.25 * pow(towardsSun, 180.0);
    return color + sunColor.rgb * glow * 0.4;
}
