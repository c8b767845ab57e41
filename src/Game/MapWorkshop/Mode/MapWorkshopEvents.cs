namespace Vantrel.Core;

/// <summary>Other items are picked in the map workshop.</summary>
public sealed class MapWorkshopSelectionChangedEvent : IVtrEvent
{
    public IReadOnlyList<DIYMapItemComponent> Items { get; set; } = [];

    public override void OnRecycled() => Items = [];
}

/// <summary>An item was moved, turned or scaled by somebody else than the inspector.</summary>
public sealed class MapWorkshopTransformChangedEvent : IVtrEvent
{
    public DIYMapItemComponent? Item { get; set; }

    public override void OnRecycled() => Item = null;
}
