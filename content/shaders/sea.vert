// The sea's grid without tessellation.
#include "mesh.glsl"
#include "seaplace.glsl"

void main()
{
    Material m = readMaterial(instances[inInstance].look.x);
    place(inPosition.xz, inUv.x, round(inTangent.xz) * inUv.y, vec4(m._RingSpacing, m._RingOuterFade, m._WaveCount, m._WaveVarianceTail));
}
