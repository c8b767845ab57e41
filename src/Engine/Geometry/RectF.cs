namespace Vantrel.Engine;

/// <summary>A rectangle whose corner (X, Y) is the one with the smallest values.</summary>
public readonly record struct RectF(float X, float Y, float Width, float Height)
{
    public static readonly RectF Unit = new(0, 0, 1, 1);

    public Vector2 Min => new(X, Y);
    public Vector2 Max => new(X + Width, Y + Height);
}
