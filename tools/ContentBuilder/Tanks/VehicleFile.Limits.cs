namespace Vantrel.ContentBuilder;

// Limits for the values of a vehicle. A value outside of them is usually a mistake: it is missing, and so 0, or it has the wrong unit.
public sealed partial record VehicleFile : ICheckedFile
{
    public IEnumerable<(string Place, string WayOut)> FindFaults() => Name.ContainsKey("EN") ?
        from limit in Limits()
        where !(limit.Value >= limit.Least && limit.Value <= limit.Most)
        select (limit.Place, $"{(limit.Value == 0 ? "It is missing or 0" : $"No vehicle has {limit.Value}")}. Give {limit.Least} to {limit.Most} {limit.Unit}.")
        : [("name", ICatalogued.NameMissing)];

    private IEnumerable<(string Place, float Value, float Least, float Most, string Unit)> Limits()
    {
        yield return ("mass", Mass, 1000, 300_000, "kilograms");
        yield return ("year", Year, 1900, 2200, "as the year of its service");
        yield return ("rank", Rank, 1, 20, "as its rank");
        yield return ("engine.power", Engine.Power, 20, 20_000, "horsepower");
        yield return ("engine.speed", Engine.Speed, 3, 200, "kilometres an hour");
        yield return ("hull", Hull.Length, 1, 100, "blocks");
        yield return ("gun.calibre", Gun.Calibre, 5, 800, "millimetres");
        yield return ("gun.length", Gun.Length, 0.2f, 20, "metres");
        yield return ("crew", Crew.Length, 1, 50, "members");
        if (Gear is not null)
        {
            yield return ("gear.wheels", Gear.Axles?.Length ?? Gear.Wheels, 2, 20, "wheels a side");
            yield return ("gear.wheelRadius", Gear.WheelRadius, 0.1f, 1.5f, "metres");
            yield return ("gear.trackX", Gear.TrackX, 0.3f, 5, "metres");
            yield return ("gear.trackWidth", Gear.TrackWidth, 0.1f, 2, "metres");
            yield return ("gear.pitch", Gear.Pitch, 0.03f, 0.6f, "metres from link to link");
        }

        if (Tyres is not null)
        {
            yield return ("tyres.axles", Tyres.Axles?.Length ?? 0, 2, 8, "axles");
            yield return ("tyres.radius", Tyres.Radius, 0.2f, 1.5f, "metres");
        }

        if (Swim is not null)
        {
            yield return ("swim.knots", Swim.Knots, 1, 80, "knots");
            yield return ("swim.draught", Swim.Draught, 0.2f, 6, "metres");
            yield return ("swim.hold", Swim.Hold.X, 0.2f, 10, "metres as its half width");
            yield return ("swim.cells", Swim.Cells.X * Swim.Cells.Y, 1, 64, "cells in all");
        }

        if (Hover is not null)
            yield return ("hover.height", Hover.Height, 0.3f, 4, "metres");
        if (Legs is not null)
            yield return ("legs.stride", Legs.Stride, 0.3f, 10, "metres");
    }
}
