// Values that CommandList.DrawInstanced gives each instance besides its transform. For vertex programs.
#include "mesh.glsl"

layout(std430, binding = 5) readonly buffer DrawValues { vec4 drawValues[]; };

vec4 drawValue(Instance i, uint number)
{
    return drawValues[i.look.z + number];
}
