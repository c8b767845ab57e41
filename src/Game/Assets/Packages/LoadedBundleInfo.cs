namespace Vantrel.Core.AssetSystem;

/// <summary>The package that a piece of content came from.</summary>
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
    /// <summary>Whether no package is shown for the content, as for that of the game itself.</summary>
    public static bool IsEmpty(this LoadedBundleInfo info) => info.author.Length == 0 || info.name.Length == 0;

    /// <summary>The package's name in the player's language.</summary>
    public static string GetModName(this LoadedBundleInfo info) =>
        info.guid.Length > 0 && AssetSys.Packages is { } packages && packages.TryGetResolved(info.guid, out ResolvedPackage? package) &&
        package.Metadata.GetModMame(LocalizationManager.lang) is { Length: > 0 } name ? name : info.name;

    /// <summary>The line that names the package of a vehicle or commander.</summary>
    public static string GetDisplayName(this LoadedBundleInfo info) =>
        LocalizationManager.Format("BundleLoadInfo", info.author, info.GetModName(), info.version);

    /// <summary>
    /// Adds the package to an item's name, to tell the item from others of that name. If the package is named like the item, as with shared
    /// single designs, the author is added instead.
    /// </summary>
    public static string Disambiguate(this LoadedBundleInfo info, string name) => $"{name} ({(info.GetModName() is var mod && mod == name ? info.author : mod)})";
}
