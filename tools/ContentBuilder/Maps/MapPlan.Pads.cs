using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A round pad that acts on vehicles which wait on it.</summary>
public sealed record Pad(PointFunctions.Function Function, Vector2 Place, float Facing)
{
    public const float Radius = 8;
}

// Behind each base, and wherever the file wants a depot, one pad rearms and one repairs.
public sealed partial class MapPlan
{
    /// <summary>
    /// Maximum distance of a pad from its wanted position along each axis, its minimum distance from everything else, and the maximum slope in degrees.
    /// </summary>
    private const float PadReach = 80, PadRoom = Pad.Radius + 5, MaxPadSlope = 8;

    public List<Pad> Pads { get; } = [];

    /// <inheritdoc cref="AddPoints"/>
    public void AddPads(Func<Vector2, ZoneFile, bool> isReachable)
    {
        Pads.AddRange(_file.Mires.Select(position => new Pad(PointFunctions.Function.Water, position, 0)));
        foreach (ZoneFile home in _file.Bases)
            AddDepot(home.At + Vector2.Normalize(home.At) * (home.Radius + PadRoom), home, isReachable);
        foreach (Vector2 position in _file.Depots)
            AddDepot(position, _file.Bases.MinBy(home => Vector2.Distance(home.At, position))!, isReachable);
    }

    private void AddDepot(Vector2 middle, ZoneFile home, Func<Vector2, ZoneFile, bool> isReachable)
    {
        Vector2 aside = Compass.Right(Vector2.Normalize(middle)) * PadRoom;
        Add(PointFunctions.Function.SupplyAmmo, middle + aside);
        Add(PointFunctions.Function.RepairTank, middle - aside);

        void Add(PointFunctions.Function function, Vector2 wanted)
        {
            const int steps = 40;
            Vector2 position = Enumerable.Range(0, steps * steps).Select(i => wanted + (new Vector2(i % steps, i / steps) * 2 / steps - Vector2.One) * PadReach)
                .OrderBy(near => Vector2.Distance(near, wanted)).FirstOrDefault(near => IsFreeForPad(near) && isReachable(near, home), Vector2.NaN);
            if (float.IsNaN(position.X))
                throw new ContentException($"There is no even, free ground for a depot around {middle:0}. Move the base, or level the ground behind it.");
            Pads.Add(new Pad(function, position, Compass.Facing(position - home.At)));
        }
    }

    private bool IsFreeForPad(Vector2 position) =>
        _file.Outside(position) < -PadRoom
        && Pads.All(pad => Vector2.Distance(pad.Place, position) > Pad.Radius + PadRoom)
        && GroundPoints.All(point => Vector2.Distance(point.Place, position) > PadRoom)
        && Land.RoadDistance(position) > PadRoom
        && _file.Runways.All(runway => runway.Surface.Distance(position) > PadRoom)
        && Enumerable.Range(0, 6).Select(i => position + Compass.Way(60 * i) * Pad.Radius).Append(position)
            .All(edge => Land.Steepness(edge) < MaxPadSlope && Land.Height(edge) > Land.WaterLevel + 1)
        && !IsNearHouse(position, 2 * PadRoom)
        && Structures.All(structure => structure.Distance(position) > PadRoom);
}
