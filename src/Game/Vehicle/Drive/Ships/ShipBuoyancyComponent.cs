namespace Vantrel.Core;

/// <summary>Stands at the origin of a model that swims. It says where the hull can be flooded, and where it parts the water.</summary>
public sealed class ShipBuoyancyComponent : SceneComponent
{
    [Stored] public List<ShipBuoyancyCompartment> compartments = [];
    public List<ShipInteractPoint> interactionPoints = [];
}

/// <summary>A box in the hull, which bulkheads divide into equal cells of its full height.</summary>
public sealed class ShipBuoyancyCompartment
{
    private List<Bounds>? _cells;

    [Stored]
    public Bounds Bounds
    {
        get;
        set => (field, _cells) = (value, null);
    }

    /// <summary>Cells along the hull.</summary>
    [Stored]
    public int BulkheadVerticalCount
    {
        get;
        set => (field, _cells) = (value, value == field ? _cells : null);
    } = 1;

    /// <summary>Cells side by side.</summary>
    [Stored]
    public int BulkheadHorizontalCount
    {
        get;
        set => (field, _cells) = (value, value == field ? _cells : null);
    } = 1;

    /// <summary>How many cells there are, without making them.</summary>
    public long CellCount => (long)Math.Max(BulkheadVerticalCount, 0) * Math.Max(BulkheadHorizontalCount, 0);

    /// <summary>The cells from stern to bow, and within a row from port to starboard.</summary>
    public IReadOnlyList<Bounds> GetBulkheads()
    {
        if (_cells is not null)
            return _cells;

        _cells = [];
        Vector3 size = Bounds.Size / new Vector3(BulkheadHorizontalCount, 1, BulkheadVerticalCount);
        for (int cell = 0; cell < CellCount; cell++)
        {
            (int row, int column) = Math.DivRem(cell, BulkheadHorizontalCount);
            Vector3 corner = Bounds.Min + size * new Vector3(column, 0, row);
            _cells.Add(new Bounds(corner, corner + size));
        }

        return _cells;
    }
}

public enum EShipInteractionPositionType { Head = 0, Tail = 1, Viewport = 2 }

/// <summary>A place on the hull that pushes water aside and throws spray.</summary>
public sealed class ShipInteractPoint
{
    /// <summary>In the hull's own space.</summary>
    public Vector3 position;
    public float radius = 0.5f;
    public EShipInteractionPositionType positionType;
    public bool isOverrideInnerSphereMultiplier;
    public float overrideInnerSphereMultiplier = 1.55f;
}
