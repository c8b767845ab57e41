// Depth of the ground, without its holes.
in vec2 ground;
flat in uint materialAt;

void main()
{
    Material m = readMaterial(materialAt);
    if (texelFetch(_State, ivec2(ground / m._Size.z), 0).g > 0.5)
        discard;
}
