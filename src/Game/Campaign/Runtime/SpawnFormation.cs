namespace Vantrel.Core.GameMode.Campaign;

/// <summary>The area of a vehicle on the field, or on its way there.</summary>
/// <param name="Place">Centre of the area.</param>
/// <param name="Rotation">Rotation of the vehicle.</param>
/// <param name="Size">Width and length of the vehicle.</param>
public readonly record struct OccupiedFootprint(Vector3 Place, Quaternion Rotation, Vector2 Size);

/// <summary>
/// Formation of a spawned group: rows of four around the centre of its zone, with further rows in front. If a
/// position is blocked by a building or another unit, further ones around the zone are tried.
/// </summary>
public readonly record struct SpawnFormation(Vector3 Middle, Quaternion Rotation)
{
    private const int RowWidth = 4;

    /// <summary>
    /// In metres: distances between the centres of vehicles in a row, and between rows. They are increased only if hulls would be too close.
    /// </summary>
    private const float ColumnSpacing = 4, RowSpacing = 6;

    /// <summary>Minimum gap between two hulls of the group, in metres.</summary>
    private const float MinGap = 0.5f;

    /// <summary>In metres: units with a greater difference in height do not block a position.</summary>
    private const float Headroom = 8;

    /// <summary>After this many blocked positions, the remaining vehicles also accept blocked ones.</summary>
    private const int MaxOccupiedSlots = 200;

    /// <param name="vehicles">Vehicles of the group, each with the width and length of its hull.</param>
    /// <param name="others">Units that were on the field before the group.</param>
    /// <returns>Start position of each vehicle: on the ground or the water, and for aircraft in the air.</returns>
    public Vector3[] Arrange(IReadOnlyList<(VehicleInfo Vehicle, Vector2 Size)> vehicles, IReadOnlyList<OccupiedFootprint> others)
    {
        float column = MathF.Max(ColumnSpacing, vehicles.Max(static vehicle => vehicle.Size.X) + MinGap);
        float row = MathF.Max(RowSpacing, vehicles.Max(static vehicle => vehicle.Size.Y) + MinGap);
        Vector3[] steps = GetCandidateOffsets(vehicles.Count, column, row);
        var places = new Vector3[vehicles.Count];
        int taken = 0;
        for (int i = 0; i < places.Length; i++)
        {
            (VehicleInfo vehicle, Vector2 size) = vehicles[i];
            do
            {
                places[i] = SpawnPosition.For(vehicle, SpawnPosition.SnapToSurface(Middle + Vector3.Transform(steps[i + taken], Rotation)));
            }
            while (IsTaken(places[i], size, others) && ++taken < MaxOccupiedSlots);
        }

        return places;
    }

    /// <summary>The rows of the formation, then the positions around them, from the centre of the zone outwards.</summary>
    private static Vector3[] GetCandidateOffsets(int count, float column, float row)
    {
        int radius = (count + MaxOccupiedSlots) / RowWidth;
        return
        [
            .. from ahead in Enumerable.Range(-radius, 2 * radius)
               from aside in Enumerable.Range(-radius, 2 * radius + RowWidth)
               let step = new Vector3((aside - (RowWidth - 1) / 2f) * column, 0, ahead * row)
               let isOwn = ahead >= 0 && aside is >= 0 and < RowWidth && ahead * RowWidth + aside < count
               orderby isOwn ? -1 : step.LengthSquared()
               select step
        ];
    }

    private bool IsTaken(Vector3 position, Vector2 size, IReadOnlyList<OccupiedFootprint> others)
    {
        // Buildings block a position unless they are lower than a step.
        const float step = 0.5f, height = 2;
        if (Physics.OverlapBox(position + Vector3.UnitY * (step + height / 2), new Vector3(size.X, height, size.Y) / 2, Rotation, new Collider[1], 1 << SceneLayers.BuildingLayer) > 0)
            return true;

        Quaternion inverse = Quaternion.Inverse(Rotation);
        foreach (OccupiedFootprint other in others)
        {
            Vector3 offset = Vector3.Abs(Vector3.Transform(other.Place - position, inverse));
            Vector3 ahead = Vector3.Abs(Vector3.Transform(Vector3.Transform(Vector3.UnitZ, other.Rotation), inverse));
            var turned = new Vector2(ahead.Z * other.Size.X + ahead.X * other.Size.Y, ahead.X * other.Size.X + ahead.Z * other.Size.Y);
            Vector2 room = (size + turned) / 2;
            if (offset.X < room.X && offset.Y < Headroom && offset.Z < room.Y)
                return true;
        }

        return false;
    }
}
