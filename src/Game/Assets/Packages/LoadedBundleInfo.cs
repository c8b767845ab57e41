namespace Vantrel.Core.AssetSystem;

/// <summary>From which package a piece of content came.</summary>
public sealed class LoadedBundleInfo
{
    public string name = "";
    public string guid = "";
    public int version;
    public string author = "";
}

/// <summary>A content record that remembers its package.</summary>
public interface IHandleLoadedBundleInfo
{
    void SetLoadedBundleInfo(LoadedBundleInfo info);
    LoadedBundleInfo? GetLoadedBundleInfo();
}

public static class LoadedBundleInfoExtension
{
    /// <summary>True for content of the game itself, which shows no package.</summary>
    public static bool IsEmpty(this LoadedBundleInfo info) => info.author.Length == 0 || info.name.Length == 0;

    /// <summary>The package's name in the player's language.</summary>
    public static string GetModName(this LoadedBundleInfo info) =>
        info.guid.Length > 0 && AssetSys.Packages is { } packages && packages.TryGetResolved(info.guid, out ResolvedPackage? package) &&
        package.Metadata.GetModMame(LocalizationManager.lang) is { Length: > 0 } name ? name : info.name;

    /// <summary>The line under a vehicle or map that names its package.</summary>
    public static string GetDisplayName(this LoadedBundleInfo info) =>
        LocalizationManager.Format("BundleLoadInfo", info.author, info.GetModName(), info.version);

    /// <summary>Names a thing of the package where another one has its name. Whoever shares a single design calls the package as it is.</summary>
    public static string Disambiguate(this LoadedBundleInfo info, string name) => $"{name} ({(info.GetModName() is var mod && mod == name ? info.author : mod)})";
}
