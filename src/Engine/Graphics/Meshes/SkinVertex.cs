using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Skinning data of a vertex, besides its <see cref="MeshVertex"/>: four bones, and their weights in a byte each.</summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly record struct SkinVertex(BoneNumbers Bones, uint Weights)
{
    public const int Bytes = 12;

    public static SkinVertex[] Of(Mesh mesh) =>
        [.. mesh.BoneNumbers.Zip(mesh.BoneWeights, static (bones, w) => new SkinVertex(bones, MeshVertex.PackColor(new Color(w.X, w.Y, w.Z, w.W))))];
}
