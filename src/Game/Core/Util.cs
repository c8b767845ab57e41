namespace Vantrel.Core;

public static class Util
{
    /// <summary>The Unix time in seconds.</summary>
    public static string GetTimeStamp() => ((long)Math.Round((DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds)).ToString();
}
