namespace Vantrel.Engine;

/// <summary>The value of keys at a moment, for those who keep no place in them.</summary>
public static class KeyReading
{
    public static float At(this Keys<float> keys, float time)
    {
        int key = keys.Find(time, out float share);
        return share > 0 ? float.Lerp(keys.Values[key], keys.Values[key + 1], share) : keys.Values[key];
    }

    public static Vector3 At(this Keys<Vector3> keys, float time)
    {
        int key = keys.Find(time, out float share);
        return share > 0 ? Vector3.Lerp(keys.Values[key], keys.Values[key + 1], share) : keys.Values[key];
    }

    public static Quaternion At(this Keys<Quaternion> keys, float time)
    {
        int key = keys.Find(time, out float share);
        return share > 0 ? Quaternion.Slerp(keys.Values[key], keys.Values[key + 1], share) : keys.Values[key];
    }

    /// <summary>Most clips have their keys at even steps, and then the first guess is right.</summary>
    private static int Find<T>(this Keys<T> keys, float time, out float share) where T : struct
    {
        float[] times = keys.Times;
        int guess = times[^1] > 0 ? (int)(Math.Clamp(time / times[^1], 0, 1) * (times.Length - 1)) : 0;
        return keys.Find(time, guess, out share);
    }
}
