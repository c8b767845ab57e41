namespace Vantrel.Engine;

/// <summary>Samples keyframes at any time, for callers that do not remember the last key.</summary>
public static class KeyframeSampling
{
    public static float At(this Keyframes<float> keys, float time)
    {
        int key = keys.Find(time, out float fraction);
        return fraction > 0 ? float.Lerp(keys.Values[key], keys.Values[key + 1], fraction) : keys.Values[key];
    }

    public static Vector3 At(this Keyframes<Vector3> keys, float time)
    {
        int key = keys.Find(time, out float fraction);
        return fraction > 0 ? Vector3.Lerp(keys.Values[key], keys.Values[key + 1], fraction) : keys.Values[key];
    }

    public static Quaternion At(this Keyframes<Quaternion> keys, float time)
    {
        int key = keys.Find(time, out float fraction);
        return fraction > 0 ? Quaternion.Slerp(keys.Values[key], keys.Values[key + 1], fraction) : keys.Values[key];
    }

    /// <summary>Finds the key for a time. Starts from a guess that assumes even steps, as most clips have them.</summary>
    private static int Find<T>(this Keyframes<T> keys, float time, out float fraction) where T : struct
    {
        float[] times = keys.Times;
        int guess = times[^1] > 0 ? (int)(Math.Clamp(time / times[^1], 0, 1) * (times.Length - 1)) : 0;
        return keys.Find(time, guess, out fraction);
    }
}
