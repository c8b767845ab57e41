using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>A vertex as shaders read it, 32 bytes.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct MeshVertex
{
    public Vector3 Position;
    public uint Normal;
    public uint Tangent;
    public Vector2 Uv;
    public uint Color;

    /// <summary>Packs a direction into 10 bits an axis. The last two bits are the handedness of a tangent.</summary>
    public static uint PackDirection(Vector3 direction, float side = 0) =>
        Part(direction.X) | Part(direction.Y) << 10 | Part(direction.Z) << 20 | (side < 0 ? 3u : side > 0 ? 1u : 0u) << 30;

    public static uint PackColor(Color color) =>
        Channel(color.R) | Channel(color.G) << 8 | Channel(color.B) << 16 | Channel(color.A) << 24;

    private static uint Part(float value) => (uint)(int)MathF.Round(Math.Clamp(value, -1, 1) * 511) & 1023;
    private static uint Channel(float value) => (uint)MathF.Round(Math.Clamp(value, 0, 1) * 255);
}
