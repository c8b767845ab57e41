// Distances of leaves, nets and fences: what the texture leaves out throws no shadow.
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
