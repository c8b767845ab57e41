namespace Vantrel.Engine;

public enum ShadowMode { Off, On, Only }

/// <summary>
/// One drawable of the renderer: a part of a mesh with a material, drawn once or many times. Add it to the <see cref="RenderWorld"/>
/// to show it.
/// </summary>
public sealed class RenderItem(Mesh mesh, Material material, int subMesh = 0)
{
    public Mesh Mesh => mesh;
    public Material Material => material;
    public int SubMesh => subMesh;

    /// <summary>Gives the scene layer and, without a <see cref="Source"/>, the position.</summary>
    public Transform? Transform { get; init; }

    /// <summary>Writes the item's instance records each frame.</summary>
    public IInstanceSource? Source { get; init; }

    /// <summary>
    /// Whether the <see cref="Source"/> writes a single skinned instance: a record for each bone of the mesh, of which the first one has
    /// the look.
    /// </summary>
    public bool IsSkinned { get; init; }

    public int Layer { get; set; }
    public ShadowMode Shadows { get; set; } = ShadowMode.On;

    /// <summary>Values that replace the material's for this item.</summary>
    public ShaderValues? Overrides
    {
        get;
        set { field = value; Changed(); }
    }

    /// <summary>Eight bits for the shader; see <see cref="InstanceLook.Flags"/>.</summary>
    public byte RenderingLayers { get; set; } = 1;

    /// <summary>A colour that the shader may multiply with, 8 bits a channel, red first.</summary>
    public uint Tint { get; set; } = uint.MaxValue;

    /// <summary>A number for the shader, which alone decides what it means.</summary>
    public uint Custom { get; set; }

    /// <summary>Moves a transparent item nearer (negative) or further in the sorting order, in metres.</summary>
    public float SortingOffset { get; set; }

    /// <summary>Whether the item stays in the world without being drawn.</summary>
    public bool IsHidden { get; set; }

    /// <summary>Chooses the LOD by size in the image. <see cref="LodMask"/> has a bit for each LOD that shows this item.</summary>
    public LodSelector? Lod { get; init; }
    public byte LodMask { get; init; } = byte.MaxValue;

    /// <summary>The last frame in which a camera saw the item.</summary>
    public int LastSeen { get; internal set; } = -1;

    /// <summary>Must be called after changing the item's settings. The renderer checks the transform by itself.</summary>
    public void Changed()
    {
        IsDirty = true;
        Container?.Changed(Index);
    }

    /// <summary>Without a source: the last frame in which the item moved, and its record before that.</summary>
    internal int MovedIn { get; set; } = -1;
    internal InstanceRecord PreviousRecord;

    internal bool IsDirty { get; set; } = true;
    internal MaterialBinding? Binding { get; set; }

    /// <summary>Values of <see cref="Overrides"/> on the GPU.</summary>
    internal MaterialBinding? OverrideBinding { get; set; }
    internal LayerItems? Container { get; set; }
    internal int Index { get; set; }
    internal int Group { get; set; }
}

/// <summary>Chooses a LOD by the size of a thing in the image, for each view anew. The items of all LODs share one selector.</summary>
public sealed class LodSelector
{
    /// <summary>Lowest height of each LOD, as a fraction of the image's height. Below the last one nothing is shown.</summary>
    public float[] Heights { get; set; } = [0];

    /// <summary>The transform that <see cref="Center"/> is relative to; null for the world.</summary>
    public Transform? Transform { get; set; }
    public Vector3 Center { get; set; }

    /// <summary>Size of the thing in metres, which counts as its height.</summary>
    public float Size { get; set; } = 1;

    /// <summary>Always uses this LOD; -1 lets the size decide.</summary>
    public int Forced { get; set; } = -1;

    private int _view;
    private byte _level;

    /// <summary>The LOD for this view as a single bit, or 0 if the thing is too small to be shown. Computed once for each view.</summary>
    internal byte LevelFor(int view, Vector3 eye, float magnification, bool isOrthographic)
    {
        if (_view == view)
            return _level;

        _view = view;
        int level = SelectLevel(eye, magnification, isOrthographic);
        return _level = level < 0 ? (byte)0 : (byte)(1 << level);
    }

    /// <summary>Index of the LOD, or -1 if the thing is too small to be shown.</summary>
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
