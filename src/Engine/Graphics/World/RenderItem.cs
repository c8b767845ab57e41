namespace Vantrel.Engine;

public enum ShadowMode { Off, On, Only }

/// <summary>
/// One thing that the renderer draws: a part of a mesh with a material, either at one place or many times over.
/// Components make these and add them to the <see cref="RenderWorld"/>.
/// </summary>
public sealed class RenderItem(Mesh mesh, Material material, int subMesh = 0)
{
    public Mesh Mesh => mesh;
    public Material Material => material;
    public int SubMesh => subMesh;

    /// <summary>Where it stands, and on which layer. With a <see cref="Source"/> it only tells the layer.</summary>
    public Transform? Transform { get; init; }

    /// <summary>Writes many instances each frame.</summary>
    public IInstanceSource? Source { get; init; }

    /// <summary>What its <see cref="Source"/> writes is one instance: a record for each bone of the mesh, the look with the first.</summary>
    public bool IsSkinned { get; init; }

    public int Layer { get; set; }
    public ShadowMode Shadows { get; set; } = ShadowMode.On;

    /// <summary>Values that differ from the material's, for this thing alone.</summary>
    public ShaderValues? Overrides
    {
        get;
        set { field = value; Changed(); }
    }

    /// <summary>Lights and decals pick what they fall on by these bits, of which there are 8.</summary>
    public byte RenderingLayers { get; set; } = 1;

    /// <summary>A colour that the shader may multiply with, 8 bits a channel, red first.</summary>
    public uint Tint { get; set; } = uint.MaxValue;

    /// <summary>Free for the shader.</summary>
    public uint Custom { get; set; }

    /// <summary>Moves a transparent thing nearer (negative) or further when they are sorted, in metres.</summary>
    public float SortingOffset { get; set; }

    /// <summary>Stays in the world, but nobody sees it.</summary>
    public bool IsHidden { get; set; }

    /// <summary>The set that chooses by size in the picture whether it is drawn, and the levels at which it is, a bit each.</summary>
    public LodSelector? Lod { get; init; }
    public byte LodMask { get; init; } = byte.MaxValue;

    /// <summary>The last frame in which a camera saw it.</summary>
    public int LastSeen { get; internal set; } = -1;

    /// <summary>Say so after changing anything but the place; the renderer looks for moves by itself.</summary>
    public void Changed()
    {
        IsDirty = true;
        Container?.Changed(Index);
    }

    /// <summary>The last frame in which it moved, and its record before that.</summary>
    internal int MovedIn { get; set; } = -1;
    internal InstanceRecord PreviousRecord;

    internal bool IsDirty { get; set; } = true;
    internal MaterialBinding? Binding { get; set; }

    /// <summary>Where the numbers of <see cref="Overrides"/> lie.</summary>
    internal MaterialBinding? OverrideBinding { get; set; }
    internal LayerItems? Container { get; set; }
    internal int Index { get; set; }
    internal int Group { get; set; }
}

/// <summary>
/// Chooses between levels of detail by the size that a thing has in the picture, for each camera anew.
/// The items of all levels name the same set.
/// </summary>
public sealed class LodSelector
{
    /// <summary>Down to which share of the picture's height each level is shown. Below the last one nothing is.</summary>
    public float[] Heights { get; set; } = [0];

    /// <summary>What <see cref="Center"/> moves with; null if it is a place in the world.</summary>
    public Transform? Transform { get; set; }
    public Vector3 Center { get; set; }

    /// <summary>Height of the thing in metres.</summary>
    public float Size { get; set; } = 1;

    /// <summary>Always this level, or -1 to let the size decide.</summary>
    public int Forced { get; set; } = -1;

    private int _view;
    private byte _level;

    /// <summary>The level for this view as a single bit, or 0 if it is too small to be seen. Worked out once for each view.</summary>
    internal byte LevelFor(int view, Vector3 eye, float magnification, bool isOrthographic)
    {
        if (_view == view)
            return _level;

        _view = view;
        int level = SelectLevel(eye, magnification, isOrthographic);
        return _level = level < 0 ? (byte)0 : (byte)(1 << level);
    }

    /// <summary>The number of the level, or -1 if the thing is too small to be seen.</summary>
    internal int SelectLevel(Vector3 eye, float magnification, bool isOrthographic)
    {
        if (Forced >= 0)
            return Forced;

        Vector3 center = Transform is null ? Center : Transform.ToWorld(Center);
        float distance = isOrthographic ? 1 : MathF.Max(0.1f, Vector3.Distance(eye, center));
        float height = Size * magnification / distance;
        for (int level = 0; level < Heights.Length; level++)
        {
            if (height >= Heights[level])
                return level;
        }

        return -1;
    }
}
