namespace Vantrel.Core;

// Listeners must not keep what these carry: they are used again.

/// <summary>Other items are chosen in the map workshop.</summary>
public sealed class MapWorkshopSelectionChangedEvent : IVtrEvent
{
    /// <summary>The first of them, which panels show.</summary>
    public DIYMapItemComponent? selected;
    public IReadOnlyList<DIYMapItemComponent> selectedItems = [];

    public override void OnRecycled() => (selected, selectedItems) = (null, []);
}

/// <summary>Somebody has moved, turned or scaled items. This is the first of them.</summary>
public sealed class MapWorkshopTransformChangedEvent : IVtrEvent
{
    public DIYMapItemComponent? item;

    public override void OnRecycled() => item = null;
}

/// <summary>Somebody else than the inspector has changed an item's values.</summary>
public sealed class MapWorkshopValuesChangedEvent : IVtrEvent
{
    public DIYMapItemComponent? item;

    public override void OnRecycled() => item = null;
}

/// <summary>The player wants to look at a map that somebody shares.</summary>
public sealed class MapWorkshopImportMapEvent : IVtrEvent
{
    public DIYMapUserDefined? MapUserDefined;

    public override void OnRecycled() => MapUserDefined = null;
}

/// <summary>The next tap on the map places this item; null if it does not place any.</summary>
public sealed class MapWorkshopPendingPlacementChangedEvent : IVtrEvent
{
    public DIYMapBaseData? data;

    public override void OnRecycled() => data = null;
}
