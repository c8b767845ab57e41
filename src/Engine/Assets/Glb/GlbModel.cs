namespace Vantrel.Engine;

/// <summary>Contents of a GLB file, in this game's space: X right, Y up, Z forward, front faces clockwise, V upwards.</summary>
public sealed class GlbModel
{
    public List<GlbNode> Roots { get; init; } = [];

    /// <summary>Animations. The paths of their tracks begin with the name of a root.</summary>
    public List<AnimationClip> Clips { get; init; } = [];

    /// <summary>Names of the materials, in the file's own order.</summary>
    public List<string> Materials { get; init; } = [];
}

/// <summary>A node in the tree of a <see cref="GlbModel"/>, with the mesh that it shows.</summary>
public sealed class GlbNode(string name)
{
    /// <summary>Unique among its siblings.</summary>
    public string Name { get; set; } = name;

    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public Vector3 Scale { get; set; } = Vector3.One;
    public List<GlbNode> Children { get; } = [];
    public Mesh? Mesh { get; set; }

    /// <summary>For each submesh the number of its material in the file, or -1. May be empty.</summary>
    public int[] Materials { get; set; } = [];

    /// <summary>The bones of a skinned mesh, in the order of <see cref="Mesh.Bones"/>.</summary>
    public GlbNode[] Bones { get; set; } = [];
}
