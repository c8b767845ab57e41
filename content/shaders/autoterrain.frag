// Ground that players shape: what grows on it, sand where it lies low, and rock where it is steep.
#include "light.glsl"
#include "snowcover.glsl"
#include "surface.glsl"

const float steep = 0.78, steeper = 0.62;
const float sandBelow = -0.2;
const float patchSize = 41.0;

struct Layer
{
    vec3 color;
    vec2 slope;
};

// Twice the same texture, turned and of another size, in patches: its repeats do not line up.
Layer layerAt(sampler2D colors, sampler2D normals, vec2 at, float patches)
{
    vec2 other = vec2(at.y, -at.x) * 0.43 + 0.37;
    vec2 one = texture(normals, at).xy * 2.0 - 1.0;
    vec2 two = texture(normals, other).xy * 2.0 - 1.0;
    return Layer(mix(texture(colors, at).rgb, texture(colors, other).rgb, patches), mix(one, vec2(-two.y, two.x), patches));
}

void main()
{
    Material m = readMaterial(look.x);
    vec3 up = normalize(normal);
    vec2 perMetre = 1.0 / m._Size.xy;
    float patches = smoothstep(0.35, 0.65, noise(local.xz / patchSize));
    float fray = noise(local.xz * 0.35) - 0.5;

    Layer ground = layerAt(_Ground, _GroundNormal, local.xz * perMetre * m._GroundTiling.xy, patches);
    Layer sand = layerAt(_Sand, _SandNormal, local.xz * perMetre * m._SandTiling.xy, patches);

    // Rock is laid on from both sides, so that nothing is drawn out on a wall.
    vec2 rockSize = perMetre * m._CliffTiling.xy;
    vec2 sides = up.xz * up.xz + 0.001;
    sides /= sides.x + sides.y;
    Layer east = layerAt(_Cliff, _CliffNormal, local.zy * rockSize.yx, patches);
    Layer north = layerAt(_Cliff, _CliffNormal, local.xy * rockSize, patches);
    vec3 rock = east.color * sides.x + north.color * sides.y;
    vec3 rockSlope = vec3(north.slope.x * sides.y, east.slope.y * sides.x + north.slope.y * sides.y, east.slope.x * sides.x);

    float isLow = 1.0 - smoothstep(sandBelow - 0.6, sandBelow, local.y + fray * 0.8);
    float isSteep = 1.0 - smoothstep(steeper, steep, up.y + fray * 0.12);
    vec3 color = mix(mix(ground.color, sand.color, isLow), rock, isSteep);
    vec2 slope = mix(ground.slope, sand.slope, isLow);
    vec3 bump = mix(vec3(slope.x, 0.0, slope.y), rockSlope, isSteep);

    // Wide differences in light and colour, as meadows have them.
    color *= 0.88 + 0.24 * noise(local.xz / 23.0) + 0.1 * (patches - 0.5);

    Surface s = Surface(near, normalize(up + bump * 0.8), color, mix(0.95, 0.85, isSteep), 0.0, contactShade(near));
    if (_SnowCover > 0.0)
        s.color = underSnow(s.color, 0.75 * up.y + 0.25 * s.normal.y, noise((viewer.xz + near.xz) * 0.6));
    outColor = vec4(fogged(lit(s), near), 1.0);
}
