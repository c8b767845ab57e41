namespace Vantrel.Engine;

/// <summary>Values at rising times in seconds. Between two keys the value moves straight, or waits for the next one.</summary>
public sealed class Keys<T> where T : struct
{
    public Keys(float[] times, T[] values, bool isStepped = false)
    {
        if (times.Length == 0 || times.Length != values.Length)
            throw new ArgumentException($"{times.Length} times and {values.Length} values make no keys.");

        Times = times;
        Values = values;
        IsStepped = isStepped;
    }

    public float[] Times { get; }
    public T[] Values { get; }

    /// <summary>Holds each value until the next key.</summary>
    public bool IsStepped { get; }
}
