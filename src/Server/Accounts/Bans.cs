namespace Vantrel.Server;

public static class Bans
{
    /// <summary>A hundred years. The end of a longer ban could exceed the range of dates.</summary>
    public const int MaxDays = 36500;

    public static DateTimeOffset EndOf(DateTimeOffset start, double days) => start.AddDays(Math.Min(days, MaxDays));
}
