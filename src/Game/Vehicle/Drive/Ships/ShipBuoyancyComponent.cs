namespace Vantrel.Core;

/// <summary>Sits on a model that swims, with the compartments that can be flooded and the points that displace water.</summary>
public sealed class ShipBuoyancyComponent : SceneComponent
{
    public List<ShipBuoyancyCompartment> compartments = [];
    public List<ShipInteractPoint> interactionPoints = [];
}

/// <summary>A box in the hull, which bulkheads divide into equal cells of its full height.</summary>
public sealed class ShipBuoyancyCompartment
{
    public Vector3 center;
    public Vector3 size;

    /// <summary>Cells along the hull.</summary>
    public int BulkheadVerticalCount = 1;

    /// <summary>Cells side by side.</summary>
    public int BulkheadHorizontalCount = 1;

    public Bounds Bounds => Bounds.FromCenter(center, size);

    /// <summary>Number of cells, without creating them.</summary>
    public long CellCount => (long)Math.Max(BulkheadVerticalCount, 0) * Math.Max(BulkheadHorizontalCount, 0);

    /// <summary>The cells in rows from stern to bow, each row from port to starboard.</summary>
    public IEnumerable<Bounds> GetBulkheads()
    {
        Vector3 each = size / new Vector3(BulkheadHorizontalCount, 1, BulkheadVerticalCount);
        for (int cell = 0; cell < CellCount; cell++)
        {
            (int row, int column) = Math.DivRem(cell, BulkheadHorizontalCount);
            Vector3 corner = Bounds.Min + each * new Vector3(column, 0, row);
            yield return new Bounds(corner, corner + each);
        }
    }
}

public enum EShipInteractionPositionType { Head = 0, Tail = 1, Viewport = 2 }

/// <summary>A point on the hull, for its effects on the water.</summary>
public sealed class ShipInteractPoint
{
    /// <summary>In the hull's own space.</summary>
    public Vector3 position;
    public float radius = 0.5f;
    public EShipInteractionPositionType positionType;
    public bool isOverrideInnerSphereMultiplier;
    public float overrideInnerSphereMultiplier = 1.55f;
}
