namespace Vantrel.Engine;

/// <summary>Mesh of a square of grass: loose blades, each a single triangle. The shader places them by the ground's textures.</summary>
internal static class GrassTuft
{
    private static readonly Mesh?[] Made = new Mesh?[2];

    /// <summary>Blades in a square for each LOD: further off, fewer and broader ones are enough.</summary>
    private static readonly int[] Blades = [360, 110];

    /// <summary>Half the width of a blade at its foot, in metres.</summary>
    private static readonly float[] Widths = [0.014f, 0.03f];

    public static Mesh ForLevel(int level) => Made[level] ??= Build(Blades[level], Widths[level]);

    /// <summary>
    /// Position: foot within the square from 0 to 1, with Y = 1 for the tip. UV: offset of the vertex from the foot, for the tip as a
    /// fraction of the blade's height. Colour: random numbers.
    /// </summary>
    private static Mesh Build(int blades, float width)
    {
        var random = new Rand(5);
        var builder = new MeshBuilder();
        for (int i = 0; i < blades; i++)
        {
            var foot = new Vector3(random.Value(), 0, random.Value());
            (float sin, float cos) = MathF.SinCos(random.Value() * MathF.Tau);
            var side = new Vector2(cos, sin) * width;
            Vector2 lean = new Vector2(-sin, cos) * random.Range(0.1f, 0.6f);
            builder.Color = new Color(random.Value(), random.Value(), random.Value());
            int first = builder.AddVertex(foot, Vector3.UnitY, -side);
            builder.AddVertex(foot + Vector3.UnitY, Vector3.UnitY, lean);
            builder.AddVertex(foot, Vector3.UnitY, side);
            builder.AddTriangle(first, first + 1, first + 2);
        }

        return builder.Build("grass");
    }
}
