namespace Vantrel.Core;

// Listeners must not keep these events, since some are reused.

/// <summary>Raised when the selection in the map workshop has changed.</summary>
public sealed class MapWorkshopSelectionChangedEvent : IVtrEvent
{
    /// <summary>The first selected item, which panels show.</summary>
    public DIYMapItemComponent? selected;
    public IReadOnlyList<DIYMapItemComponent> selectedItems = [];

    public override void OnRecycled() => (selected, selectedItems) = (null, []);
}

/// <summary>Raised when items were moved, rotated or scaled. Carries the first one.</summary>
public sealed class MapWorkshopTransformChangedEvent : IVtrEvent
{
    public DIYMapItemComponent? item;

    public override void OnRecycled() => item = null;
}

/// <summary>Tells the inspector that an item's values have changed.</summary>
public sealed class MapWorkshopValuesChangedEvent : IVtrEvent
{
    public DIYMapItemComponent? item;

    public override void OnRecycled() => item = null;
}

/// <summary>Requests to open a shared map.</summary>
public sealed class MapWorkshopImportMapEvent : IVtrEvent
{
    public DIYMapUserDefined? MapUserDefined;

    public override void OnRecycled() => MapUserDefined = null;
}

/// <summary>Tells the catalogue which item the next tap on the map places. Null if a tap places nothing.</summary>
public sealed class MapWorkshopPendingPlacementChangedEvent : IVtrEvent
{
    public DIYMapBaseData? data;

    public override void OnRecycled() => data = null;
}
