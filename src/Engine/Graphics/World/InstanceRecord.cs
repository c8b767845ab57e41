using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>What an instance has besides its transform.</summary>
/// <param name="Material">Index of its material's values; the renderer sets it.</param>
/// <param name="Flags">Rendering layers in the lowest byte; the rest is free for the shader.</param>
/// <param name="Custom">Free for the shader.</param>
/// <param name="Tint">Mostly a colour of 8 bits a channel, red first.</param>
public readonly record struct InstanceLook(uint Material, uint Flags = 1, uint Custom = 0, uint Tint = uint.MaxValue);

/// <summary>One instance as shaders read it, 64 bytes: the rows of its matrix, then its look.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct InstanceRecord
{
    public Vector4 Row0;
    public Vector4 Row1;
    public Vector4 Row2;
    public InstanceLook Look;

    public InstanceRecord(in Matrix4x4 matrix, in InstanceLook look)
    {
        Row0 = new Vector4(matrix.M11, matrix.M21, matrix.M31, matrix.M41);
        Row1 = new Vector4(matrix.M12, matrix.M22, matrix.M32, matrix.M42);
        Row2 = new Vector4(matrix.M13, matrix.M23, matrix.M33, matrix.M43);
        Look = look;
    }

    /// <summary>Whether the matrix mirrors the mesh, which reverses the winding of its triangles.</summary>
    public readonly bool IsMirrored => Vector3.Dot(Vector3.Cross(Row0.AsVector3(), Row1.AsVector3()), Row2.AsVector3()) < 0;
}

/// <summary>
/// Instances of a mesh that may move every frame: track links, particles, the pieces of a trail. Instead of objects they are records,
/// which their owner writes straight into GPU memory.
/// </summary>
public interface IInstanceSource
{
    /// <summary>
    /// Returns the number of records, 0 for none. Called before <see cref="Write"/>; jobs of this frame are completed here.
    /// </summary>
    int PrepareInstances();

    /// <summary>Bounds of all instances, in the world.</summary>
    Bounds InstanceBounds { get; }

    /// <summary>Whether the instances are mirror images of the mesh.</summary>
    bool IsMirrored => false;

    /// <summary>Fills the records, from first to last and without reading them.</summary>
    void Write(Span<InstanceRecord> records, in InstanceLook look);
}
