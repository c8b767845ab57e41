namespace Vantrel.Engine;

/// <summary>Random numbers with a seed of their own: the same seed gives the same numbers.</summary>
public sealed class Rand(ulong seed)
{
    [ThreadStatic] private static Rand? _looks;

    private ulong _state = seed;

    /// <summary>Random numbers for the game rules; a headless game seeds them at its start.</summary>
    public static Rand Game => SceneHost.Current.Rand;

    /// <summary>Random numbers for effects that are only seen or felt. Whether these are shown or not, a seeded game goes the same way.</summary>
    public static Rand Cosmetic => _looks ??= new Rand(1);

    public uint Next()
    {
        // SplitMix64: tiny state, and every seed is a good one.
        ulong z = _state += 0x9E3779B97F4A7C15;
        z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
        z = (z ^ z >> 27) * 0x94D049BB133111EB;
        return (uint)((z ^ z >> 31) >> 32);
    }

    /// <summary>From 0 up to, but not including, 1.</summary>
    public float Value() => (Next() >> 8) * (1f / (1 << 24));

    public float Range(float min, float max) => min + (max - min) * Value();

    /// <summary>From <paramref name="min"/> up to, but not including, <paramref name="max"/>; the lower limit if that range is empty.</summary>
    public int Range(int min, int max) => max <= min ? min : min + (int)((ulong)Next() * (ulong)((long)max - min) >> 32);

    public bool Chance(float probability) => Value() < probability;

    public T Pick<T>(IReadOnlyList<T> from) => from[Range(0, from.Count)];

    /// <summary>A random point in the disc of radius 1.</summary>
    public Vector2 InCircle()
    {
        (float sin, float cos) = MathF.SinCos(Range(0, MathF.Tau));
        return new Vector2(cos, sin) * MathF.Sqrt(Value());
    }

    /// <summary>A random point in the ball of radius 1.</summary>
    public Vector3 InSphere()
    {
        while (true)
        {
            var p = new Vector3(Range(-1f, 1f), Range(-1f, 1f), Range(-1f, 1f));
            if (p.LengthSquared() <= 1)
                return p;
        }
    }
}
