using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// Holds the render items of the scene in plain arrays. Each frame, it updates what has moved. Then each view culls the items, and gets the
/// visible items in as few draw calls as possible.
/// </summary>
public sealed partial class RenderWorld
{
    private readonly GraphicsDevice _device;
    private readonly LayerItems[] _layers = new LayerItems[32];
    private readonly Dictionary<(MaterialBinding, Mesh, int, bool), int> _groupNumbers = [];
    private readonly List<InstanceBatch?> _groups = [];
    private readonly Stack<int> _freeGroups = new();

    /// <summary>Passes whose shader variants are compiled as soon as an item is added.</summary>
    private readonly List<PassTag> _expected = [PassTag.Depth, PassTag.Forward];
    private readonly List<RenderItem> _moving = [];
    private readonly List<RenderItem> _sourced = [];
    private BufferRange _records;
    private LayerMask _gathered;
    private int _seenPlaces;
    private int _seenLayerChanges;

    internal RenderWorld(GraphicsDevice device)
    {
        _device = device;
        _sceneryView = new SceneryView(this);
        for (int i = 0; i < _layers.Length; i++)
            _layers[i] = new LayerItems(i);
    }

    /// <summary>False where nothing is drawn: components need not add items then.</summary>
    public bool IsDrawn => _device.Api != GraphicsApi.None;

    /// <summary>Number of the current frame.</summary>
    internal int FrameNumber { get; set; }

    /// <summary>Statistics of the frame, as far as the world knows them.</summary>
    internal RenderStats Stats;

    /// <summary>Starts to compile a profile's shader variants of all items, now and for every item that is added later.</summary>
    internal void Prewarm(RenderProfile profile)
    {
        if (!IsDrawn || _expected.Contains(profile.Tag))
            return;

        _expected.Add(profile.Tag);
        foreach (InstanceBatch? group in _groups)
        {
            if (group is not null)
                _device.PrecompileVariant(group.Binding.Material, group.IsSkinned, profile.Tag);
        }

        if (profile.ReplacementMaterial is not { } standIn)
            return;

        _device.PrecompileVariant(standIn, isSkinned: false, profile.Tag);
        _device.PrecompileVariant(standIn, isSkinned: true, profile.Tag);
    }

    /// <summary>Starts to compile the unskinned variants of a material with a keyword that it does not have yet.</summary>
    internal void Prewarm(Material material, string keyword)
    {
        foreach (PassTag tag in _expected)
            _device.PrecompileVariant(material, isSkinned: false, tag, keyword);
    }

    public void Add(RenderItem item)
    {
        if (!IsDrawn)
            return;
        if (item.Container is not null)
            throw new InvalidOperationException($"'{item.Mesh.Name}' is in the world already.");

        if (item.Transform is { } transform)
            item.Layer = transform.Object.Layer;
        item.Binding = _device.Materials.Bind(item.Material);
        item.Group = JoinGroup(item);
        _layers[item.Layer].Add(item);
    }

    public void Remove(RenderItem item)
    {
        if (item.Container is null)
            return;

        item.Container.Remove(item);
        LeaveGroup(item.Group);
        item.OverrideBinding?.Dispose();
        item.OverrideBinding = null;
    }

    /// <summary>
    /// Updates what has moved, and writes the records of all instances into the frame's ring buffer. Layers that no view will show are left
    /// as they are.
    /// </summary>
    /// <param name="layerChanges">See <see cref="SceneHost.LayerChanges"/>.</param>
    internal void Gather(LayerMask layers, int layerChanges)
    {
        long start = Stopwatch.GetTimestamp();
        if (_seenLayerChanges != layerChanges)
            MoveBetweenLayers();
        _seenLayerChanges = layerChanges;

        bool everything = _seenPlaces != _device.Materials.PlaceVersion;
        _seenPlaces = _device.Materials.PlaceVersion;

        _gathered = layers;
        int count = 0;
        _sourced.Clear();
        foreach (LayerItems layer in _layers)
        {
            if (!layers.Has(layer.Layer) || layer.Count == 0)
                continue;

            Refresh(layer, everything);
            count += layer.Count;
        }

        // Sources come last, because other threads still work on particles.
        int sourced = 0;
        foreach (RenderItem item in _sourced)
            sourced += RefreshSource(ref item.Container!.Entries[item.Index], item, item.Source!);

        Span<InstanceRecord> records = _device.Allocate<InstanceRecord>(Math.Max(1, count + sourced + CountScenery(layers)), out _records);
        int next = 0;
        foreach (LayerItems layer in _layers)
        {
            if (layers.Has(layer.Layer) && layer.Count > 0)
                next = Place(layer, records, next);
        }

        next = PlaceScenery(layers, records, next);
        Stats.Records = next;
        Stats.GatherTime += Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    /// <summary>Finds opaque items without a source that a camera saw in this frame and that moved since the last.</summary>
    internal void FindMoved(LayerMask layers, List<RenderItem> into)
    {
        into.Clear();
        foreach (LayerItems layer in _layers)
        {
            for (int i = 0; layers.Has(layer.Layer) && i < layer.Count; i++)
            {
                RenderItem item = layer.Items[i];
                if (item.MovedIn == FrameNumber && item.LastSeen == FrameNumber && item.Material.Queue < OpaquePass.FirstTransparentQueue)
                    into.Add(item);
            }
        }
    }

    private void Refresh(LayerItems layer, bool everything)
    {
        for (int i = 0; i < layer.Count; i++)
        {
            if (!everything && layer.IsClean(i))
                continue;

            RenderItem item = layer.Items[i];
            if (item.Overrides is { } overrides)
                RefreshOverrides(item, overrides);

            if (item.Source is not null)
            {
                layer.SetShadows(i, item.Shadows);
                _sourced.Add(item);
            }
            else if (item.Transform is { } transform)
                layer.Refresh(i, transform, everything, FrameNumber);
        }
    }

    private static int RefreshSource(ref CullEntry entry, RenderItem item, IInstanceSource source)
    {
        entry.Group = item.Group;
        entry.Records = 0;
        entry.Radius = -1;
        if (item.IsHidden)
            return 0;

        try
        {
            int records = source.PrepareInstances();
            Bounds box = source.InstanceBounds;
            if (records <= 0 || box.IsEmpty)
                return 0;

            entry.IsMirrored = source.IsMirrored;
            entry.Center = box.Center;
            entry.Radius = box.Extents.Length();
            return entry.Records = records;
        }
        catch (Exception e)
        {
            Hide(item, e);
            return 0;
        }
    }

    /// <summary>Hides an item that has failed: one broken effect must not spoil the whole frame.</summary>
    private static void Hide(RenderItem item, Exception reason)
    {
        item.IsHidden = true;
        EngineLog.Error($"{item.Source!.GetType().Name} failed to place its instances and is hidden from now on: {reason.Message}", reason);
    }

    private void RefreshOverrides(RenderItem item, ShaderValues overrides)
    {
        if (overrides.IsEmpty && item.OverrideBinding is null)
            return;

        if (item.OverrideBinding is null)
        {
            item.OverrideBinding = new MaterialBinding(_device.Materials, item.Material, overrides);
            item.IsDirty = true;
        }

        item.OverrideBinding.Refresh();

        // Overriding numbers costs no draw call. Items that override textures cannot be drawn in one call with their batch, so they get another
        // batch.
        MaterialBinding wanted = overrides.HasTextures ? item.OverrideBinding : item.Binding!;
        if (_groups[item.Group]!.Binding == wanted)
            return;

        LeaveGroup(item.Group);
        item.Group = JoinGroup(item);
        item.IsDirty = true;
    }

    /// <summary>Copies the layer's records, followed by those of its sources.</summary>
    private static int Place(LayerItems layer, Span<InstanceRecord> records, int next)
    {
        layer.Records.AsSpan(0, layer.Count).CopyTo(records[next..]);
        int after = next + layer.Count;
        for (int i = 0; i < layer.Count; i++)
        {
            ref CullEntry entry = ref layer.Entries[i];
            if (!entry.HasSource)
            {
                entry.FirstRecord = next + i;
                continue;
            }

            entry.FirstRecord = after;
            if (entry.Records == 0)
                continue;

            RenderItem item = layer.Items[i];
            try
            {
                item.Source!.Write(records.Slice(after, entry.Records), LayerItems.LookOf(item));
            }
            catch (Exception e)
            {
                entry.Radius = -1;
                Hide(item, e);
            }

            after += entry.Records;
        }

        return after;
    }

    private void MoveBetweenLayers()
    {
        foreach (LayerItems layer in _layers)
        {
            for (int i = 0; i < layer.Count; i++)
            {
                if (layer.Items[i].Transform is { } transform && transform.Object.Layer != layer.Layer)
                    _moving.Add(layer.Items[i]);
            }
        }

        foreach (RenderItem item in _moving)
        {
            item.Container!.Remove(item);
            item.Layer = item.Transform!.Object.Layer;
            _layers[item.Layer].Add(item);
        }

        _moving.Clear();
    }

    private int JoinGroup(RenderItem item)
    {
        MaterialBinding binding = item.Overrides is { HasTextures: true } && item.OverrideBinding is { } own ? own : item.Binding!;
        var key = (binding, item.Mesh, item.SubMesh, item.IsSkinned);
        if (!_groupNumbers.TryGetValue(key, out int number))
        {
            if (!_freeGroups.TryPop(out number))
            {
                number = _groups.Count;
                _groups.Add(null);
            }

            _groups[number] = new InstanceBatch(binding, item.Mesh, item.SubMesh, item.IsSkinned);
            _groupNumbers.Add(key, number);

            // Compiles the variants now, because most items are added some time before they are seen.
            foreach (PassTag tag in _expected)
                _device.PrecompileVariant(binding.Material, item.IsSkinned, tag);
        }

        _groups[number]!.Users++;
        return number;
    }

    private void LeaveGroup(int number)
    {
        InstanceBatch group = _groups[number]!;
        if (--group.Users > 0)
            return;

        _groupNumbers.Remove((group.Binding, group.Mesh, group.SubMesh, group.IsSkinned));
        _groups[number] = null;
        _freeGroups.Push(number);
    }
}
