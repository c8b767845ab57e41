namespace Vantrel.Engine;

/// <summary>A size or position in whole units, mostly pixels.</summary>
public readonly record struct Int2(int X, int Y)
{
    public static Int2 operator +(Int2 a, Int2 b) => new(a.X + b.X, a.Y + b.Y);
    public static Int2 operator -(Int2 a, Int2 b) => new(a.X - b.X, a.Y - b.Y);
    public static implicit operator Vector2(Int2 v) => new(v.X, v.Y);

    public override string ToString() => $"{X}x{Y}";
}

/// <summary>A rectangle in whole units, with its origin at the lower left.</summary>
public readonly record struct RectInt(int X, int Y, int Width, int Height)
{
    public Int2 Size => new(Width, Height);
}
