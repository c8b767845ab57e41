namespace Vantrel.Engine;

/// <summary>The passes of one camera in the order in which they run.</summary>
public sealed class PassQueue
{
    private readonly List<(RenderPass Pass, RenderFeature? Owner)> _passes = [];

    internal List<(RenderPass Pass, RenderFeature? Owner)> Passes => _passes;

    /// <summary>The feature that is adding passes; null for the renderer itself.</summary>
    internal RenderFeature? Owner { get; set; }

    public void Add(RenderPass pass)
    {
        int at = _passes.Count;
        while (at > 0 && _passes[at - 1].Pass.Order > pass.Order)
            at--;
        _passes.Insert(at, (pass, Owner));
    }

    internal void Clear()
    {
        _passes.Clear();
        Owner = null;
    }

    /// <summary>Takes back what a feature added before it failed.</summary>
    internal void Drop(RenderFeature feature) => _passes.RemoveAll(entry => entry.Owner == feature);
}
