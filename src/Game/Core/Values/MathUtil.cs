namespace Vantrel.Core;

public static class MathUtil
{
    public static float sum(float[] nums) => nums.Aggregate(0f, static (total, number) => total + number);

    /// <summary>The mean of the numbers; NaN for an empty array.</summary>
    public static float average(float[] nums) => sum(nums) / nums.Length;
}

public static class EnumUtil
{
    /// <summary>Whether a bit mask contains the bit with the number of an enum value, modulo 32.</summary>
    public static bool HasFlag(int toCompare, int flags) => (flags & (1 << toCompare)) != 0;
}
