/*
 * Turns the records that Gather has placed into the draw commands of one view. Cull first lets
 * FindVisible test the entries; Show notes each hit as a range in _seen and adds it to the totals
 * of its pile. SortVisible then picks a pass for each batch and builds the sort keys, and
 * WriteCommands gives each command a stretch of _visible, filled with record indices. Views share
 * these arrays, and the Pass and IsSorted of the batches, so one Cull must end before the next
 * begins. Gather has to run earlier in the frame.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

// Culling and sorting. This runs for every camera and every shadow map: plain loops over small records, no allocation.
public sealed partial class RenderWorld
{
    // A mirrored instance has the opposite winding, and cannot be drawn in one call with the rest of its batch. So each batch has two
    // piles, the second for mirrored instances. For each pile: the number of visible instances, and the distance of the nearest.
    private int[] _counts = [];
    private float[] _nearest = [];
    /// <summary>
    /// For each pile that is drawn as a whole: where in _visible its next instance goes.
    /// </summary>
    private int[] _next = [];

    private readonly List<int> _seenPiles = [];
    private readonly List<VisibleRange> _seen = [];

    // Sorted together: a 64-bit sort key, and what it stands for. Opaque piles come first, then single transparent ranges.
    private readonly List<ulong> _order = [];
    /// <summary>
    /// A pile if not negative, otherwise ~i for the range _seen[i]: -1 is range 0, -3 is range 2.
    /// </summary>
    private readonly List<int> _sorted = [];

    private int[] _visible = new int[4096];
    private int _view;

    /// <summary>Consecutive records that are visible together. Transparent ranges are sorted by distance.</summary>
    private readonly record struct VisibleRange(int Pile, int FirstRecord, int Records, float Distance);

    /// <summary>Culls the world for a view and fills the list with what is visible.</summary>
    public void Cull(in CullQuery query, DrawList list)
    {
        long start = Stopwatch.GetTimestamp();
        list.Clear();
        // Counted up before culling, so the first view is 1. A new LodSelector holds view 0 and
        // would otherwise return a level it has not computed.
        _view++;
        FindVisible(query);
        SortVisible(query);
        if (_sorted.Count > 0)
            Write(list);

        Stats.Views++;
        Stats.Instances += list.InstanceCount;
        Stats.Commands += list.CommandCount;
        Stats.Triangles += list.TriangleCount;
        Stats.CullTime += Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    /// <summary>Copies the commands and the indices of their instances into the frame's ring buffer.</summary>
    private void Write(DrawList list)
    {
        // Comes first, because it sets the counts that size both allocations and may replace
        // _visible with a longer array.
        WriteCommands(list);
        list.Records = _records;
        _visible.AsSpan(0, list.InstanceCount).CopyTo(_device.Allocate<int>(list.InstanceCount, out BufferRange visible));
        list.Visible = visible;
        list.Commands.AsSpan(0, list.CommandCount).CopyTo(_device.Allocate<DrawCommand>(list.CommandCount, out BufferRange commands));
        list.SentCommands = commands;
    }

    private void FindVisible(in CullQuery query)
    {
        // Only piles that the last view touched have a count to clear. _nearest needs no reset, as
        // Show sets it with a pile's first range.
        foreach (int pile in _seenPiles)
            _counts[pile] = 0;
        _seen.Clear();
        _seenPiles.Clear();
        // Two piles for each batch, with room for twice as many batches: 100 batches need 200
        // slots and get 400. The old contents can go, since the counts have just been cleared.
        if (_counts.Length < _groups.Count * 2)
        {
            _counts = new int[_groups.Count * 4];
            _nearest = new float[_groups.Count * 4];
            _next = new int[_groups.Count * 4];
        }

        var frustum = new Frustum(query.Matrix);
        ShadowMode unwanted = query.ForShadows ? ShadowMode.Off : ShadowMode.Only;
        // Null if the query takes both kinds, and then it equals no entry's IsDynamic.
        bool? unwantedMotion = !query.IsDynamic;
        // The frustum test takes centres relative to query.Position. This is the eye in the same
        // terms, so distances count from the eye even where the two differ.
        Vector3 toEye = query.Eye - query.Position;
        // Smallest radius at distance 1. A MinScreenHeight of 0.01 and a Magnification of 2 give
        // 0.0025, so at distance 100 spheres with a radius below 0.25 are dropped.
        float smallest = query.MinScreenHeight / MathF.Max(query.Magnification * 2, 1e-6f);
        foreach (LayerItems layer in _layers)
        {
            if (!query.Layers.Has(layer.Layer) || !_gathered.Has(layer.Layer))
                continue;

            // A layer's own limit counts only above 0, and can shorten the view's range but not
            // extend it.
            float far = query.LayerFars?[layer.Layer] is > 0 and var limit ? MathF.Min(limit, query.Far) : query.Far;
            ReadOnlySpan<CullEntry> entries = layer.Entries.AsSpan(0, layer.Count);
            for (int i = 0; i < entries.Length; i++)
            {
                ref readonly CullEntry entry = ref entries[i];
                Vector3 center = entry.Center - query.Position;
                if (entry.Radius < 0 || entry.Shadows == unwanted || entry.IsDynamic == unwantedMotion || !frustum.Intersects(center, entry.Radius))
                    continue;

                float distance = (center - toEye).Length();
                float scale = query.IsOrthographic ? 1 : distance;
                if (entry.Radius < smallest * scale || distance - entry.Radius > far)
                    continue;

                RenderItem item = layer.Items[i];
                if (query.Only is { } only && (item.Transform is null || !only.Contains(item.Transform)))
                    continue;
                // Level 2 comes back as bit 4, so a LodMask of 6 shows the item at levels 1 and 2.
                if (item.Lod is { } detail && (detail.LevelFor(_view, query.Eye, query.Magnification, query.IsOrthographic) & item.LodMask) == 0)
                    continue;

                // FindMoved looks for items that a camera saw, so shadow views must leave this
                // alone.
                if (!query.ForShadows)
                    item.LastSeen = FrameNumber;
                // A skinned item has a record for each bone but is one instance, which points at
                // the first of them.
                Show(entry.Group, entry.FirstRecord, item.IsSkinned ? 1 : entry.Records, distance, item.SortingOffset, entry.IsMirrored);
            }
        }

        // Scenery is static and has no transform that query.Only could contain.
        if (query.Only is null && query.IsDynamic != true)
            FindScenery(query, frustum, unwanted);
    }

    internal void Show(int group, int firstRecord, int records, float distance, float sortingOffset = 0, bool isMirrored = false)
    {
        // Batch 3 has pile 6, and pile 7 for mirrored instances; GroupOf reverses this.
        int pile = group * 2 + (isMirrored ? 1 : 0);
        // The offset affects only the sorting of single transparent ranges. Piles are sorted by
        // _nearest, which leaves it out.
        _seen.Add(new VisibleRange(pile, firstRecord, records, distance + sortingOffset));
        if (_counts[pile] == 0)
        {
            _seenPiles.Add(pile);
            _nearest[pile] = distance;
        }

        _counts[pile] += records;
        _nearest[pile] = MathF.Min(_nearest[pile], distance);
    }

    private InstanceBatch GroupOf(int pile) => _groups[pile / 2]!;

    /// <summary>
    /// Sorts opaque batches by queue, then by state, so that more can be drawn together, then front to back, which spares hidden pixels.
    /// Transparent ranges go by queue, then back to front.
    /// </summary>
    private void SortVisible(in CullQuery query)
    {
        _order.Clear();
        _sorted.Clear();
        bool hasTransparent = false;
        MaterialBinding? standIn = query.ReplacementMaterial is { } material ? _device.Materials.Bind(material) : null;
        foreach (int pile in _seenPiles)
        {
            InstanceBatch group = GroupOf(pile);
            group.Binding.Refresh();
            int queue = group.Binding.Material.Queue;
            PassBinding? pass = null;
            // Without a pass the batch is left out of this view: its mesh is not ready, or no
            // material has a pass for the tag. The replacement material steps in for opaque queues
            // only.
            if (_device.Meshes.Find(group.Mesh).IsReady)
                pass = group.Binding.For(query.Tag, group.IsSkinned) ?? (queue < OpaquePass.FirstTransparentQueue ? standIn?.For(query.Tag, group.IsSkinned) : null);
            group.Pass = pass;
            if (pass is null)
                continue;

            // In shadow views transparent batches stay whole too, which takes fewer draw calls.
            group.IsSorted = queue >= OpaquePass.FirstTransparentQueue && !query.ForShadows;
            hasTransparent |= group.IsSorted;
            // Below the queue's 16 bits come 32 bits of pass order, whose lowest bit gives way to
            // the mirror flag, then the upper half of the distance's bits. Distance 1 is
            // 0x3F800000 and leaves 0x3F80.
            if (!group.IsSorted)
                Enqueue(queue, (ulong)(pass.Order & ~1u | (uint)pile % 2) << 16 | Nearness(_nearest[pile]) >> 16, pile);
        }

        if (hasTransparent)
        {
            for (int i = 0; i < _seen.Count; i++)
            {
                InstanceBatch group = GroupOf(_seen[i].Pile);
                // The complement puts the furthest first: 2 m gives 0xBFFFFFFF, which sorts before
                // 0xC07FFFFF for 1 m.
                if (group is { IsSorted: true, Pass: not null })
                    Enqueue(group.Binding.Material.Queue, (ulong)~Nearness(_seen[i].Distance) << 16, ~i);
            }
        }

        CollectionsMarshal.AsSpan(_order).Sort(CollectionsMarshal.AsSpan(_sorted));

        void Enqueue(int queue, ulong order, int what)
        {
            // Clamped so that the queue fits the top 16 bits of the key.
            _order.Add((ulong)Math.Clamp(queue, 0, 0xFFFF) << 48 | order);
            _sorted.Add(what);
        }

        // Positive floats sort like their bits.
        static uint Nearness(float distance) => BitConverter.SingleToUInt32Bits(MathF.Max(0, distance));
    }

    private void WriteCommands(DrawList list)
    {
        int offset = 0;
        foreach (int what in _sorted)
        {
            int pile = what >= 0 ? what : _seen[~what].Pile;
            int instances = what >= 0 ? _counts[pile] : _seen[~what].Records;
            // The ranges of a pile lie scattered in _seen, so only its start is fixed here. Piles
            // of 3 and 5 instances start at 0 and 3.
            if (what >= 0)
                _next[pile] = offset;
            else
                WriteVisible(_seen[~what], offset);

            AddCommand(list, GroupOf(pile), pile % 2 == 1, instances, offset);
            offset += instances;
        }

        // Write the instances of opaque batches, each into the range of its batch.
        foreach (VisibleRange run in _seen)
        {
            // Sorted ranges are written already, and batches without a pass have no valid start in
            // _next.
            if (GroupOf(run.Pile) is not { IsSorted: false, Pass: not null })
                continue;

            WriteVisible(run, _next[run.Pile]);
            _next[run.Pile] += run.Records;
        }

        list.InstanceCount = offset;
    }

    private void WriteVisible(in VisibleRange run, int offset)
    {
        // Resizing keeps the indices written so far, and the longer array serves later views as
        // well.
        if (offset + run.Records > _visible.Length)
            Array.Resize(ref _visible, Math.Max(_visible.Length * 2, offset + run.Records));

        for (int i = 0; i < run.Records; i++)
            _visible[offset + i] = run.FirstRecord + i;
    }

    private void AddCommand(DrawList list, InstanceBatch group, bool isMirrored, int instances, int firstVisible)
    {
        MeshResource mesh = _device.Meshes.Find(group.Mesh);
        SubMesh part = group.Mesh.SubMeshes[group.SubMesh];
        if (list.CommandCount == list.Commands.Length)
            list.Commands = [.. list.Commands, .. new DrawCommand[list.CommandCount]];

        list.Commands[list.CommandCount] = new DrawCommand
        {
            Indices = part.Count,
            Instances = instances,
            FirstIndex = mesh.FirstIndex + part.Start,
            FirstVertex = mesh.FirstVertex,
            FirstVisible = firstVisible
        };
        // Three indices make a triangle. The cast comes before the product, which could overflow
        // an int.
        list.TriangleCount += (long)part.Count / 3 * instances;

        int queue = group.Binding.Material.Queue;
        // Only neighbours can share a run, which is why the sort key groups commands by state. A
        // change of queue, pass, mesh page or winding starts a new one.
        if (list.Runs.Count > 0 && list.Runs[^1] is { } last && last.Queue == queue && last.Page == mesh.Page && last.IsMirrored == isMirrored && last.Binding.Equals(group.Pass!))
            list.Runs[^1] = last with { Commands = last.Commands + 1 };
        else
        {
            list.Runs.Add(new DrawRun(group.Pass!, mesh.Page, queue, isMirrored, list.CommandCount, 1));
            list.Reads |= group.Pass!.Program.Reads;
        }

        list.CommandCount++;
    }
}
