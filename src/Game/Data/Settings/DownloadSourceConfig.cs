namespace Vantrel.Core;

/// <summary>Where downloads come from. The player chooses the source; the regulated edition has one of its own.</summary>
public static class DownloadSourceConfig
{
    private static EDownloadSource Chosen => CommonDataManager.Instance.GetMiscSetting().downloadSource;

    public static string GetApkBaseUrl() => GetApkBaseUrl(Chosen);
    public static string GetApkBaseUrl(EDownloadSource source) => Setting("InstallerUrl", source);

    public static string GetWorkshopHost() => GetWorkshopHost(Chosen);
    public static string GetWorkshopHost(EDownloadSource source) => Setting("WorkshopHost", source);

    /// <summary>The hosts to try, the chosen one first.</summary>
    /// <param name="rotate">How many attempts have failed: so many hosts move to the end.</param>
    public static List<string> GetWorkshopHosts(int rotate)
    {
        if (GameDataManager.isSupervisedVersion)
            return [GetWorkshopHost()];

        string[] hosts = [.. Enum.GetValues<EDownloadSource>().OrderBy(static source => source != Chosen).Select(GetWorkshopHost)];
        return [.. hosts[(rotate % hosts.Length)..], .. hosts[..(rotate % hosts.Length)]];
    }

    private static string Setting(string what, EDownloadSource source) =>
        BuildSetting.Get(what + (GameDataManager.isSupervisedVersion ? "Supervised" : Enum.GetName(source) ?? nameof(EDownloadSource.Default)));
}
