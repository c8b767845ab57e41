namespace Vantrel.Engine;

/// <summary>Keyframes: values at rising times in seconds, interpolated linearly or held until the next key.</summary>
public sealed class Keyframes<T> where T : struct
{
    public Keyframes(float[] times, T[] values, bool isStepped = false)
    {
        if (times.Length == 0 || times.Length != values.Length)
            throw new ArgumentException($"{times.Length} times and {values.Length} values make no keys.");

        Times = times;
        Values = values;
        IsStepped = isStepped;
    }

    public float[] Times { get; }
    public T[] Values { get; }

    /// <summary>Whether each value is held until the next key, instead of interpolated.</summary>
    public bool IsStepped { get; }

    /// <summary>Finds the key for a time, and how far to blend towards the next one.</summary>
    /// <param name="near">Index to try first, such as the result of the last call.</param>
    internal int Find(float time, int near, out float fraction)
    {
        fraction = 0;
        if (time <= Times[0])
            return 0;
        if (time >= Times[^1])
            return Times.Length - 1;

        int key = near;
        if (key >= Times.Length - 1 || Times[key] > time)
            key = Search(time);
        else if (Times[key + 1] <= time && Times[++key + 1] <= time)
            key = Search(time);

        float gap = Times[key + 1] - Times[key];
        if (!IsStepped && gap > 0)
            fraction = (time - Times[key]) / gap;
        return key;
    }

    private int Search(float time)
    {
        int found = Array.BinarySearch(Times, time);
        return found >= 0 ? found : ~found - 1;
    }
}
