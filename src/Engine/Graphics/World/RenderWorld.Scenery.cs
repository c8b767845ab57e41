/*
 * Puts scenery into the same batches and record buffer as the render items, without a cull entry
 * for each instance. Add makes one RenderItem for each LOD form, just to bind its material and
 * join a batch. In a frame, Gather sizes the buffer with CountScenery and fills it with
 * PlaceScenery, which sets the FirstRecord that views rely on when they call FindScenery.
 */
namespace Vantrel.Engine;

// Static things in great numbers, which are no items of their own.
public sealed partial class RenderWorld
{
    private readonly List<Scenery> _sceneries = [];
    private readonly SceneryView _sceneryView;
    private int _sceneryChanges;

    public void Add(Scenery scenery)
    {
        if (!IsDrawn)
            return;
        if (scenery.Groups is not null)
            throw new InvalidOperationException("This scenery is in the world already.");

        scenery.Items = [.. scenery.Lods.Select(static form => new RenderItem(form.Mesh, form.Material))];
        scenery.Groups = Array.ConvertAll(scenery.Items, item =>
        {
            // JoinGroup builds the batch key from the binding, so this must come first.
            item.Binding = _device.Materials.Bind(item.Material);
            return JoinGroup(item);
        });
        _sceneries.Add(scenery);
        _sceneryChanges++;
    }

    /// <summary>A version that changes when a static shadow caster in these layers, or any scenery, comes, moves or goes.</summary>
    internal int ChangesIn(LayerMask layers)
    {
        // None of these counters ever falls, so two changes cannot cancel out in the sum.
        int changes = _sceneryChanges;
        foreach (LayerItems layer in _layers)
            changes += layers.Has(layer.Layer) ? layer.Changes : 0;
        return changes;
    }

    public void Remove(Scenery scenery)
    {
        // Groups doubles as the mark of membership: Add sets it and Remove clears it, so a second
        // Remove does nothing.
        if (scenery.Groups is not { } groups)
            return;

        _sceneries.Remove(scenery);
        _sceneryChanges++;
        scenery.Groups = null;
        foreach (int group in groups)
            LeaveGroup(group);
    }

    /// <summary>
    /// Must choose the same sceneries as PlaceScenery, because the buffer has only this much room
    /// for them.
    /// </summary>
    private int CountScenery(LayerMask layers)
    {
        int count = 0;
        foreach (Scenery scenery in _sceneries)
            count += layers.Has(scenery.Layer) ? scenery.Count : 0;
        return count;
    }

    private int PlaceScenery(LayerMask layers, Span<InstanceRecord> records, int next)
    {
        // One look for each LOD form, which limits a scenery to 16 of them.
        Span<InstanceLook> looks = stackalloc InstanceLook[16];
        foreach (Scenery scenery in _sceneries)
        {
            if (!layers.Has(scenery.Layer))
                continue;

            for (int i = 0; i < scenery.Items.Length; i++)
                looks[i] = LayerItems.LookOf(scenery.Items[i]);
            int count = scenery.Count;
            scenery.FirstRecord = next;
            scenery.Write(records.Slice(next, count), looks[..scenery.Items.Length]);
            next += count;
        }

        return next;
    }

    private void FindScenery(in CullQuery query, in Frustum frustum, ShadowMode unwanted)
    {
        _sceneryView.Begin(query, frustum);
        foreach (Scenery scenery in _sceneries)
        {
            // A layer left out of the last Gather still has a FirstRecord from an older buffer, so
            // it must not be shown.
            if (query.Layers.Has(scenery.Layer) && _gathered.Has(scenery.Layer) && scenery.Shadows != unwanted)
                _sceneryView.Ask(scenery);
        }
    }
}
