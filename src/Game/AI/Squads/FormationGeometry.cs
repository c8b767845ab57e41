namespace Vantrel.Core;

public enum EFormationType { Auto = 0, Line = 1, Wedge = 2, Column = 3 }

/// <summary>Slot offsets of a squad in the leader's frame: X to the right, Z ahead. The first slot is the nearest to the leader.</summary>
public static class FormationGeometry
{
    /// <summary>Distance between the rows of a wedge, as a fraction of that between its files.</summary>
    private const float WedgeDepth = 0.8f;

    public static void CalculateOffsets(EFormationType type, Span<Vector3> offsets, int count, float spacing)
    {
        for (int i = 0; i < count; i++)
        {
            int row = (i + 1) / 2, side = i % 2 == 1 ? -1 : 1;
            offsets[i] = spacing * type switch
            {
                EFormationType.Column => new Vector3(0, 0, -i),
                EFormationType.Wedge => new Vector3(side * row, 0, -WedgeDepth * row),
                _ => new Vector3(FileInLine(i, count) - (count - 1) / 2f, 0, 0)
            };
        }
    }

    public static Vector3 LocalToWorld(Vector3 localOffset, Vector3 anchor, Vector3 forward) =>
        anchor + Vector3.Transform(localOffset, forward.LengthSquared() < 0.001f ? Quaternion.Identity : Turn.Look(forward));

    public static float CalculateFormationWidth(EFormationType type, int count, float spacing) => type switch
    {
        EFormationType.Column => 0,
        EFormationType.Wedge => count / 2 * spacing * 2,
        _ => (count - 1) * spacing
    };

    /// <summary>Position of a slot in a line, counted from the left. Slots fill the line from the middle outwards, left before right.</summary>
    private static int FileInLine(int slot, int count)
    {
        int middle = (count - 1) / 2, step = (slot + 1) / 2;
        return slot % 2 == 1 && step <= middle ? middle - step : middle + step;
    }
}

/// <summary>Finds out how much room a squad has ahead.</summary>
public static class TerrainWidthProbe
{
    private const int LookAheadSamples = 5;
    private const float LookAheadStep = 20;
    /// <summary>Assumed width off the mesh, in metres.</summary>
    private const float FallbackWidth = 120;
    /// <summary>If there is less room than this multiple of its width, a line becomes a column, or a wedge.</summary>
    private const float ColumnWidthFactor = 0.6f, WedgeWidthFactor = 1.2f;

    public static EFormationType ResolveFormationType(Vector3 position, Vector3 direction, float formationWidth)
    {
        if (NavMeshGraph.Instance is not { } graph)
            return EFormationType.Line;

        float clearance = Enumerable.Range(0, LookAheadSamples).Min(step => MeasurePassageWidth(graph, position + direction * (step * LookAheadStep)));
        return clearance < ColumnWidthFactor * formationWidth ? EFormationType.Column : clearance < WedgeWidthFactor * formationWidth ? EFormationType.Wedge : EFormationType.Line;
    }

    public static float MeasurePassageWidth(NavMeshGraph graph, Vector3 position) =>
        graph.FindTriangleAtPosition(position) is >= 0 and int triangle ? 2 * graph.EdgeDistances[triangle] : FallbackWidth;
}
