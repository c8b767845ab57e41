using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Finds faults in the design of an aircraft, such as missing wheels or controls.</summary>
public static class AircraftCheck
{
    /// <summary>
    /// Number of parts that an aircraft needs at least. It counts as destroyed once half of them are lost, or at the latest when only two are left.
    /// </summary>
    private const int MinParts = 6;

    public static IEnumerable<string> FindFaults(Airframe frame)
    {
        foreach (HitBoxMesh plate in frame.Skin.Plates.Where(plate => !IsClosed(plate)))
            yield return $"The skin of '{plate.Name}' is not closed. Do two of its stations lie in the same place?";
        if (frame.Skin.Plates.CountBy(plate => plate.Name).FirstOrDefault(name => name.Value > 1).Key is { } twice)
            yield return $"Two bodies or wings are called '{twice}'. Give each a name of its own.";

        foreach (EInternalModuleType kind in (EInternalModuleType[])[EInternalModuleType.Engine, EInternalModuleType.MainStructure, EInternalModuleType.OilTank])
        {
            if (!frame.Modules.Exists(module => module.Kind == $"{kind}"))
                yield return $"It has no module of the kind {kind}.";
        }

        if (frame.Modules.Count(module => !module.IsCrew) < MinParts)
            yield return $"It needs at least {MinParts} modules besides the crew. Give it more tanks.";

        if (!frame.Legs.Exists(leg => leg.Axle.Z > 0) || !frame.Legs.Exists(leg => leg.Axle.Z < 0) || frame.Legs.TrueForAll(leg => leg.Steers))
            yield return "It would tip over. It needs wheels before and behind its centre of mass, and some beside it.";

        foreach (ControlKind kind in frame.File.IsHelicopter ? [] : Enum.GetValues<ControlKind>())
        {
            if (frame.Surfaces.Count(surface => surface is { Side: 1 } && surface.Kind == kind) != 1)
                yield return $"An aeroplane needs one control of the kind {kind}, which is mirrored where it lies beside the middle.";
        }
    }

    /// <summary>A mesh is closed if each edge also occurs in the opposite direction.</summary>
    private static bool IsClosed(HitBoxMesh plate)
    {
        List<(Vector3 From, Vector3 To)> edges = [.. plate.Pieces.SelectMany(corners => corners.Select((corner, i) => (corner, corners[(i + 1) % corners.Count])))];
        return edges.Select(edge => (edge.To, edge.From)).ToHashSet().SetEquals(edges);
    }
}
