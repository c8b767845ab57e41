using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>Helpers for drawing particles and ribbons.</summary>
internal static class EffectPacking
{
    /// <summary>A quad with sides of 1 m around its centre.</summary>
    public static readonly Mesh Quad = MakeSquare();

    /// <summary>Packs a colour into 8 bits a channel, red first.</summary>
    public static uint Pack(Vector4 color)
    {
        // SIMD, because this runs for every particle in every frame.
        Vector128<int> whole = Vector128.ConvertToInt32((color * 255 + new Vector4(0.5f)).AsVector128());
        Vector128<ushort> halves = Vector128.Narrow(Vector128.Clamp(whole, Vector128<int>.Zero, Vector128.Create(255)), Vector128<int>.Zero).AsUInt16();
        return Vector128.Narrow(halves, halves).AsUInt32().ToScalar();
    }

    private static Mesh MakeSquare()
    {
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-0.5f, -0.5f, 0), Vector3.UnitX, Vector3.UnitY);
        return builder.Build("effect square");
    }
}
