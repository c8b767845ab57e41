namespace Vantrel.Core;

/// <summary>Where downloads come from. The player chooses which place comes first.</summary>
public static class DownloadSourceConfig
{
    private static EDownloadSource Chosen => CommonDataManager.Instance.GetMiscSetting().downloadSource;

    public static string GetApkBaseUrl() => GetApkBaseUrl(Chosen);
    public static string GetApkBaseUrl(EDownloadSource source) =>
        BuildSetting.Get("InstallerUrl" + (GameDataManager.isSupervisedVersion ? "Supervised" : Enum.GetName(source) ?? nameof(EDownloadSource.Default)));

    /// <summary>The places to try for packages: the server itself and its mirrors. Empty without a server.</summary>
    /// <param name="rotate">How many attempts have failed: so many places move to the end.</param>
    public static List<string> GetWorkshopHosts(int rotate)
    {
        if (Servers.Current is not { web.Length: > 0 } server)
            return [];

        string[] places = [server.web, .. server.mirrors.Select(static mirror => mirror.TrimEnd('/'))];
        int first = (int)Chosen < places.Length ? (int)Chosen : 0;
        string[] ordered = [places[first], .. places[..first], .. places[(first + 1)..]];
        return [.. ordered[(rotate % ordered.Length)..], .. ordered[..(rotate % ordered.Length)]];
    }
}
