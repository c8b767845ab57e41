namespace Vantrel.Engine;

/// <summary>What culling reads of an item. Small and in one array, because culling runs over thousands of them.</summary>
internal struct CullEntry
{
    public Vector3 Center;

    /// <summary>Negative for hidden or empty items.</summary>
    public float Radius;

    /// <summary>Index of the <see cref="InstanceBatch"/>.</summary>
    public int Group;

    /// <summary>Index of the item's first record in the frame.</summary>
    public int FirstRecord;
    public int Records;
    public ShadowMode Shadows;
    public bool IsMirrored;

    /// <summary>Whether the item has a <see cref="RenderItem.Source"/>.</summary>
    public bool HasSource;

    /// <summary>Whether the item has a source, or has moved while shown since it was added.</summary>
    public bool IsDynamic;
}

/// <summary>The render items of one scene layer. Layers that no camera draws are not refreshed.</summary>
internal sealed class LayerItems(int layer)
{
    private int[] _versions = new int[16];

    /// <summary>For each item the only transform that can change its record; null while the item itself has to be checked.</summary>
    private Transform?[] _changers = new Transform?[16];

    /// <summary>
    /// Bounding sphere of each mesh, with radius -1 for hidden or empty items. Cached, because hundreds of parts of vehicles move in every
    /// frame.
    /// </summary>
    private Vector4[] _boxes = new Vector4[16];

    public int Layer => layer;
    public int Count { get; private set; }

    /// <summary>Version of the static shadow casters. Smoke and tracers, which come and go all the time, never change it.</summary>
    public int Changes { get; private set; }
    public RenderItem[] Items { get; private set; } = new RenderItem[16];
    public CullEntry[] Entries { get; private set; } = new CullEntry[16];

    /// <summary>
    /// One record for each item. Not used for items with a <see cref="RenderItem.Source"/>, which writes its own records each frame.
    /// </summary>
    public InstanceRecord[] Records { get; private set; } = new InstanceRecord[16];

    /// <summary>False if the item has to be checked for changes. Most things never move, and this is quicker than asking the item.</summary>
    public bool IsClean(int i) => _changers[i] is { } transform && transform.Version == _versions[i];

    /// <summary>To be called when something else than the transform has changed an item.</summary>
    public void Changed(int i) => _changers[i] = null;

    public void Add(RenderItem item)
    {
        if (Count == Items.Length)
            Grow();

        item.Container = this;
        item.Index = Count++;
        item.Changed();
        Items[item.Index] = item;
        Entries[item.Index] = new CullEntry { Radius = -1, HasSource = item.Source is not null, IsDynamic = item.Source is not null };
    }

    /// <summary>Sets whether an item throws shadows, and whether it is visible itself.</summary>
    public void SetShadows(int i, ShadowMode shadows)
    {
        if (Entries[i].Shadows == shadows)
            return;

        Entries[i].Shadows = shadows;
        Changes += Entries[i].IsDynamic ? 0 : 1;
    }

    public void Remove(RenderItem item)
    {
        SetShadows(item.Index, ShadowMode.Off);
        int last = --Count;
        int at = item.Index;
        Items[at] = Items[last];
        Items[at].Index = at;
        Entries[at] = Entries[last];
        Records[at] = Records[last];
        _versions[at] = _versions[last];
        _changers[at] = _changers[last];
        _boxes[at] = _boxes[last];
        Items[last] = null!;
        _changers[last] = null;
        item.Container = null;
    }

    /// <summary>Brings the entry and record of an item up to date.</summary>
    public void Refresh(int i, Transform transform, bool everything, int frame)
    {
        RenderItem item = Items[i];
        int version = transform.Version;
        _changers[i] = item.Overrides is null ? transform : null;
        if (version == _versions[i] && !item.IsDirty && !everything)
            return;

        // New items, and items that were hidden, have no previous transform, and so no motion vector.
        if (version != _versions[i] && Entries[i].Radius >= 0 && item.MovedIn != frame)
        {
            (item.MovedIn, item.PreviousRecord) = (frame, Records[i]);
            Changes += Entries[i].IsDynamic || Entries[i].Shadows == ShadowMode.Off ? 0 : 1;
            Entries[i].IsDynamic = true;
        }

        _versions[i] = version;
        ref CullEntry entry = ref Entries[i];
        if (item.IsDirty || everything)
        {
            item.IsDirty = false;
            Bounds box = item.Mesh.Bounds;
            _boxes[i] = new Vector4(box.Center, item.IsHidden || box.IsEmpty ? -1 : box.Extents.Length());
            Records[i].Look = LookOf(item);
            entry.Group = item.Group;
            entry.Records = 1;
            SetShadows(i, item.Shadows);
        }

        ref readonly Matrix4x4 matrix = ref transform.Matrix;
        Records[i] = new InstanceRecord(matrix, Records[i].Look);
        entry.Center = Vector3.Transform(_boxes[i].AsVector3(), matrix);
        entry.Radius = _boxes[i].W < 0 ? -1 : _boxes[i].W * LargestScale(matrix);
        entry.IsMirrored = Records[i].IsMirrored;
    }

    public static InstanceLook LookOf(RenderItem item) =>
        new((item.OverrideBinding ?? item.Binding!).Offset, item.RenderingLayers, item.Custom, item.Tint);

    private static float LargestScale(in Matrix4x4 m)
    {
        float x = new Vector3(m.M11, m.M12, m.M13).LengthSquared();
        float y = new Vector3(m.M21, m.M22, m.M23).LengthSquared();
        float z = new Vector3(m.M31, m.M32, m.M33).LengthSquared();
        return MathF.Sqrt(MathF.Max(x, MathF.Max(y, z)));
    }

    private void Grow()
    {
        int size = Items.Length * 2;
        RenderItem[] items = Items;
        CullEntry[] entries = Entries;
        InstanceRecord[] records = Records;
        Array.Resize(ref items, size);
        Array.Resize(ref entries, size);
        Array.Resize(ref records, size);
        Array.Resize(ref _versions, size);
        Array.Resize(ref _changers, size);
        Array.Resize(ref _boxes, size);
        (Items, Entries, Records) = (items, entries, records);
    }
}
