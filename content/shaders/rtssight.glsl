// Sight of a commander's units.
uniform vec4 _FogVisions[32];  // x, z, radius
uniform float _FogVisionCount, _FogSoftness;

// 1 where a unit sees the position, fading out over the last metres of its sight.
float sightAt(vec2 place)
{
    float inside = 0.0;
    for (int i = 0; i < int(_FogVisionCount) && inside < _FogSoftness; i++)
        inside = max(inside, _FogVisions[i].z - distance(place, _FogVisions[i].xy));
    return smoothstep(0.0, _FogSoftness, inside);
}
