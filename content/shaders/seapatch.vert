// Passes the sea's grid on to tessellation.
#include "mesh.glsl"

out vec3 cornerGrid;
out vec2 cornerStitch;
out vec4 cornerRing;

void main()
{
    Material m = readMaterial(instances[inInstance].look.x);
    cornerGrid = vec3(inPosition.xz, inUv.x);
    cornerStitch = round(inTangent.xz) * inUv.y;
    cornerRing = vec4(m._RingSpacing, m._RingOuterFade, m._WaveCount, m._WaveVarianceTail);
}
