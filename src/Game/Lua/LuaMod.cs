using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>The mod that a script belongs to.</summary>
/// <param name="Name">Its name for players.</param>
/// <param name="PackageGuid">Empty for the game's own scripts.</param>
/// <param name="PackageName">The package's name in the log.</param>
public sealed record LuaMod(string Name, string PackageGuid = "", string PackageName = "")
{
    public static LuaMod Of(ResolvedPackage package) => new(NameOf(package), package.Metadata.guid, package.PackageName);

    public static LuaMod Of(LoadedBundleInfo? package, string fallback) =>
        package is null ? new LuaMod(fallback) : new LuaMod(package.name is { Length: > 0 } ? package.name : fallback, package.guid, package.name);

    public static string NameOf(IModPackageView package) => package.Metadata.modName is { Length: > 0 } name ? name : Path.GetFileName(package.PackageName);

    /// <summary>
    /// Whether the mod's scripts must not run now. Scripts do not run in online battles, except behaviours, which vehicles need. The player can
    /// disable all scripts of mods. While the game ends, all scripts may run, to store their data.
    /// </summary>
    public bool IsSuspended(bool isBehavior = false) => PackageGuid.Length > 0 && !SceneHost.Current.HasEnded
        && (LuaBridgeManager.Instance.AreModsSuspended || !isBehavior && !GameDataManager.OfflineMode.Get());

    /// <summary>Starts a run of one of the mod's scripts.</summary>
    /// <param name="isBehavior">True if the script belongs to a vehicle, or to a part of a model.</param>
    public LuaModOwner Begin(bool isBehavior = false) => new(this, isBehavior);
}

public sealed class LuaModOwner(LuaMod mod, bool isBehavior) : LuaOwner(mod.Name)
{
    public LuaMod From { get; } = mod;
    public override bool IsSuspended => From.IsSuspended(isBehavior);
}

/// <summary>An error in a script of a mod.</summary>
public sealed class LuaScriptError(LuaMod mod, string message) : ModPackageError(mod.PackageGuid, mod.PackageName)
{
    /// <summary>The message of the error, usually with file and line.</summary>
    public override string Message => message;

    protected override string Category => "Script";
    protected override string Describe() => $"{mod.Name}: {message}";
}
