namespace Vantrel.ContentBuilder;

/// <summary>How a level of detail saves triangles. Each part follows these rules by itself.</summary>
/// <param name="SmallestPart">Smaller parts are left out, in metres.</param>
/// <param name="Steps">Reduces round parts to every n-th segment, but not below five.</param>
/// <param name="Flattening">Maximum deviation of outlines, in metres.</param>
public readonly record struct LodSettings(float SmallestPart, int Steps, float Flattening)
{
    public static readonly LodSettings[] Levels = [new(0, 1, 0), new(0.12f, 2, 0.008f), new(0.45f, 4, 0.04f), new(1, 4, 0.12f)];
}
