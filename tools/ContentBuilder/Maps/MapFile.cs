namespace Vantrel.ContentBuilder;

/// <summary>What a map's parameter file holds: metres, places as (x, z) from the map's middle.</summary>
/// <param name="Seed">Another number gives another land with the same roads and river.</param>
/// <param name="Relief">Height of the hills above the valley.</param>
/// <param name="Hour">When the map is played, from 0 to 24; date and latitude say where the sun stands then.</param>
/// <param name="River">The way of the river, from edge to edge.</param>
/// <param name="Fords">Where it can be waded. Where a road meets it, there is a bridge.</param>
/// <param name="Tracks">Ways that lead through fords.</param>
/// <param name="Range">With one, the map is for practice.</param>
public sealed record MapFile(
    string Id, int Seed, float Size, float Relief, int Trees, float Hour, float Latitude, int DayOfYear, Vector2[] River, Vector2[] Fords, Vector2[][] Roads, Vector2[][] Tracks, VillageFile[] Villages, ZoneFile[] Zones,
    RangeFile? Range = null);

/// <summary>A shooting range whose lanes run north.</summary>
/// <param name="At">The middle of the firing line.</param>
/// <param name="Targets">How far from it each target stands.</param>
/// <param name="Plates">Thicknesses of the armour plates, in millimetres.</param>
public sealed record RangeFile(Vector2 At, int[] Targets, int[] Plates);

public sealed record VillageFile(Vector2 At, int Houses);

/// <param name="Base">Where a team starts. The first one is that of the first team, the last one that of the second.</param>
public sealed record ZoneFile(string Name, Vector2 At, float Radius, bool Base = false);
