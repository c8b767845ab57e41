namespace Vantrel.Core;

public static class Util
{
    /// <summary>Seconds since 1970, as servers want them.</summary>
    public static string GetTimeStamp() => ((long)Math.Round((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds)).ToString();
}
