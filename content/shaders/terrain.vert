// A chunk of the ground: its grid counts cells, the heights come from a texture.
#include "mesh.glsl"

out vec3 near;
out vec2 ground;  // metres from the ground's first corner
out vec2 uv;      // UV in the textures that cover the whole ground
flat out vec4 tiles;  // repetitions of each layer per metre
flat out uint materialAt;

void main()
{
    Instance i = instances[inInstance];
    Material m = readMaterial(i.look.x);
    ivec2 first = ivec2(i.look.z & 0xFFFFu, i.look.z >> 16);
    ivec2 at = min(first + ivec2(inPosition.xz), textureSize(_Heights, 0) - 1);
    float skirt = inPosition.y * uintBitsToFloat(i.look.w);

    ground = vec2(at) * m._Size.z;
    uv = ground / m._Size.xy;
    near = placeNear(i, vec3(ground.x, texelFetch(_Heights, at, 0).r + skirt, ground.y));
    tiles = 1.0 / m._TileSizes;
    materialAt = i.look.x;
    gl_Position = viewMatrix * vec4(near, 1.0);
}
