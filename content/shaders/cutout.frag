// Depth of leaves, nets and fences: transparent parts of the texture throw no shadow.
in vec2 uv;
flat in uint materialAt;

void main()
{
#ifdef _ALPHATEST_ON
    Material m = readMaterial(materialAt);
    if (texture(_BaseMap, uv).a * m._BaseColor.a < m._Cutoff)
        discard;
#endif
}
