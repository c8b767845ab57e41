using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>The mod that a script came with, for messages and for the mod hub.</summary>
/// <param name="Name">What players know it by.</param>
/// <param name="PackageGuid">Empty for scripts of the game itself.</param>
/// <param name="PackageName">Its folder.</param>
public sealed record LuaMod(string Name, string PackageGuid = "", string PackageName = "")
{
    public static LuaMod Of(ResolvedPackage package) => new(NameOf(package), package.Metadata.guid, package.PackageName);

    public static LuaMod Of(LoadedBundleInfo? package, string fallback) =>
        package is null ? new LuaMod(fallback) : new LuaMod(package.name is { Length: > 0 } ? package.name : fallback, package.guid, package.name);

    public static string NameOf(IModPackageView package) => package.Metadata.modName is { Length: > 0 } name ? name : Path.GetFileName(package.PackageName);

    /// <summary>
    /// Scripts of mods do not play along in battles online, but what drives a vehicle does. None runs if the player wants it so. When the game
    /// ends they may still store something.
    /// </summary>
    public bool IsSuspended(bool isBehavior = false) => PackageGuid.Length > 0 && !SceneHost.Current.HasEnded
        && (LuaBridgeManager.Instance.AreModsSuspended || !isBehavior && !GameDataManager.OfflineMode.Get());

    /// <summary>One run of one of its scripts.</summary>
    /// <param name="isBehavior">It belongs to a vehicle, or to a part of a model.</param>
    public LuaModOwner Begin(bool isBehavior = false) => new(this, isBehavior);
}

public sealed class LuaModOwner(LuaMod mod, bool isBehavior) : LuaOwner(mod.Name)
{
    public LuaMod From { get; } = mod;
    public override bool IsSuspended => From.IsSuspended(isBehavior);
}

/// <summary>A script has failed. The others go on.</summary>
public sealed class LuaScriptError(LuaMod mod, string message) : ModPackageError(mod.PackageGuid, mod.PackageName)
{
    /// <summary>With file and line.</summary>
    public override string Message => message;

    protected override string Category => "Script";
    protected override string Describe() => $"{mod.Name}: {message}";
}
