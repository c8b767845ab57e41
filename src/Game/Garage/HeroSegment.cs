namespace Vantrel.RPNCore;

/// <summary>A shot of the showcase: the camera's path relative to a vehicle of ordinary size, in metres.</summary>
/// <param name="StartFov">In degrees, like <paramref name="EndFov"/>.</param>
/// <param name="Duration">In seconds.</param>
internal readonly record struct HeroSegment(Vector3 StartPos, Vector3 EndPos, float StartFov, float EndFov, float Duration = 10)
{
    public static readonly HeroSegment[] All =
    [
        new(new(0, 2, 15), new(0, 1.5f, 3), 60, 45),
        new(new(-5, 0.3f, 12), new(-5, 0.5f, 5), 55, 50),
        new(new(-3, 0.8f, -3), new(-5, 0.5f, 3), 50, 55),
        new(new(3, 1, 3), new(6, 0.5f, 8), 50, 55),
        new(new(1, 3, 10), new(1, 8, 8), 50, 40),
        new(new(4, 1, 2), new(2, 0.8f, 6), 45, 50),
        new(new(-1, 0.5f, 18), new(-1, 2, 14), 60, 55),
        new(new(3, 1, -4), new(2, 0.8f, -1), 50, 40),
        new(new(-4, 5, 2), new(-1, 6, 8), 45, 50),
        new(new(4, 0.3f, 8), new(3, 0.4f, 14), 55, 60),
        new(new(-6, 1.5f, -2), new(-6, 1.5f, 8), 50, 55),
        new(new(0.5f, 10, 5), new(0.5f, 4, 3), 40, 50),
        new(new(2, 0.6f, 4), new(3, 0.8f, 6), 40, 45),
        new(new(0, 1.2f, -8), new(0, 0.8f, -2), 55, 45),
        new(new(-3, 4, -1), new(-4, 3, 7), 50, 55),
        new(new(5, 1, 10), new(5, 0.8f, -2), 55, 50),
        new(new(0, 0.5f, 8), new(0, 5, 8), 55, 45)
    ];
}
