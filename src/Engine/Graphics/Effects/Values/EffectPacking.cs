namespace Vantrel.Engine;

internal static class EffectPacking
{
    /// <summary>The square that every picture is drawn on, 1 metre each way around its middle.</summary>
    public static readonly Mesh Square = MakeSquare();

    /// <summary>A colour as records hold it: 8 bits a channel, red first.</summary>
    public static uint Pack(Vector4 color)
    {
        color = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return (uint)color.X | (uint)color.Y << 8 | (uint)color.Z << 16 | (uint)color.W << 24;
    }

    private static Mesh MakeSquare()
    {
        var builder = new MeshBuilder();
        builder.AddQuad(new Vector3(-0.5f, -0.5f, 0), Vector3.UnitX, Vector3.UnitY);
        return builder.Build("effect square");
    }
}
