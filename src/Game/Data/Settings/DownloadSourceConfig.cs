namespace Vantrel.Core;

/// <summary>The sources of downloads. The player chooses the first one.</summary>
public static class DownloadSourceConfig
{
    private static EDownloadSource Chosen => CommonDataManager.Instance.GetMiscSetting().downloadSource;

    public static string GetApkBaseUrl() => GetApkBaseUrl(Chosen);
    public static string GetApkBaseUrl(EDownloadSource source) =>
        BuildSetting.Get("InstallerUrl" + (GameDataManager.isSupervisedVersion ? "Supervised" : Enum.GetName(source) ?? nameof(EDownloadSource.Default)));

    /// <summary>The sources for packages: the server itself and its mirrors. Empty without a server.</summary>
    /// <param name="rotate">The number of failed attempts. That many sources move to the end.</param>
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
