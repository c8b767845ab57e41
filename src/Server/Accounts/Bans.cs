namespace Vantrel.Server;

public static class Bans
{
    /// <summary>No calendar goes as far as some hosts would like.</summary>
    public const int MaxDays = 36500;

    public static DateTimeOffset EndOf(DateTimeOffset start, double days) => start.AddDays(Math.Min(days, MaxDays));
}
