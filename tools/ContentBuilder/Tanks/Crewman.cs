namespace Vantrel.ContentBuilder;

/// <summary>A seated man, as the target of shells and for pictures of the inside. He sits on the origin and looks along Z.</summary>
public static class Crewman
{
    private const int Sides = 16;
    private const float Widest = 0.24f, Crown = 0.915f;

    /// <summary>The right half of his body: trunk, arm, thigh, shoulder, neck and head.</summary>
    private static readonly (Vector3 From, Vector3 To, float Radius)[] Limbs =
    [
        (new(0, 0.14f, -0.03f), new(0, 0.42f, -0.03f), 0.16f), (new(0.07f, 0.14f, -0.035f), new(0.06f, 0.42f, -0.035f), 0.14f),
        (new(0.18f, 0.46f, -0.03f), new(0.18f, 0.24f, -0.01f), 0.05f), (new(0.18f, 0.24f, 0), new(0.07f, 0.27f, 0.14f), 0.052f),
        (new(0.09f, 0.08f, -0.09f), new(0.095f, 0.085f, 0.115f), 0.085f), (new(0, 0.485f, -0.04f), new(0.15f, 0.475f, -0.03f), 0.078f),
        (new(0, 0.5f, -0.02f), new(0, 0.7f, 0), 0.066f), (new(0, 0.755f, 0), new(0, 0.82f, 0), 0.1f)
    ];

    /// <summary>Heights at which his outline bends. The first and the last close it.</summary>
    private static readonly float[] Heights = [-0.01f, 0, 0.04f, 0.13f, 0.17f, 0.2f, 0.24f, 0.3f, 0.34f, 0.44f, 0.51f, 0.55f, 0.6f, 0.66f, 0.71f,
        0.8f, 0.88f, Crown, Crown + 0.01f];

    /// <summary>One skin over the whole body: every face that a shell hits does damage, so separate limbs would wound him several times.</summary>
    public static ChartMesh Seated(Shapes shapes) => shapes.Skin(SkinAt, Shapes.Range(0, 360, Sides), Heights, Surface.Canvas);

    private static Vector3 SkinAt(float turn, float height)
    {
        const float step = 0.004f;
        Vector3 axis = new(0, Math.Clamp(height, 0, Crown), 0), outwards = new(Sin(turn * Matrices.Degree), 0, Cos(turn * Matrices.Degree));
        float reach = axis.Y == height ? Widest : 0;
        while (reach > 0 && !IsInside(axis + outwards * reach))
            reach -= step;
        return axis + outwards * Max(reach, 0);
    }

    private static bool IsInside(Vector3 point)
    {
        point.X = Abs(point.X);
        foreach ((Vector3 from, Vector3 to, float radius) in Limbs)
        {
            Vector3 along = to - from;
            float share = Math.Clamp(Vector3.Dot(point - from, along) / along.LengthSquared(), 0, 1);
            if (Vector3.DistanceSquared(point, from + along * share) < radius * radius)
                return true;
        }

        return false;
    }
}
