// A mask of the fog of war: red is what is visible now, green what has been explored.
#include "rtssight.glsl"

in vec2 uv;
uniform sampler2D _FogExploredTex;
uniform vec4 _FogWorldRect;  // smallest x and z, 1 / size
layout(location = 0) out vec4 outColor;

void main()
{
    // Explored land is stored in cells. The blur hides their steps.
    vec2 texel = 1.0 / vec2(textureSize(_FogExploredTex, 0));
    float reach = clamp(12.0 * _FogWorldRect.z / texel.x, 0.4, 1.5), explored = 0.0, weights = 0.0;
    for (int y = -3; y <= 3; y++)
    {
        for (int x = -3; x <= 3; x++)
        {
            float weight = exp(-float(x * x + y * y) / 6.0);
            explored += weight * textureLod(_FogExploredTex, uv + vec2(x, y) * texel * reach, 0.0).r;
            weights += weight;
        }
    }

    outColor = vec4(sightAt(_FogWorldRect.xy + uv / _FogWorldRect.zw), smoothstep(0.15, 1.0, explored / weights), 0.0, 1.0);
}
