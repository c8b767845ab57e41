// Shows warmth instead of colours. Surfaces that face the viewer look a little warmer, which gives them their shape.
vec4 warmth(float heat, vec3 normal, vec3 near)
{
    float shape = 0.65 + 0.35 * abs(dot(normal, toViewer(near)));
    float haze = 1.0 - exp(-length(near) * fog.x);
    return vec4(vec3(mix((0.06 + 0.94 * heat) * shape, 0.08, haze)), 1.0);
}
