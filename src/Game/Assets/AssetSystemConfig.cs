namespace Vantrel.Core.AssetSystem;

/// <summary>Configures where the asset system looks for packages, and which of them it uses.</summary>
public sealed class AssetSystemConfig
{
    /// <summary>Each folder directly below one of these is a package of the game itself. They come first, and mods cannot replace them.</summary>
    public List<DirectoryInfo> BuiltInRoots { get; } = [];

    /// <summary>Folders directly below these may be packages of the player.</summary>
    public List<DirectoryInfo> ModRoots { get; } = [];

    /// <summary>Folders that each are one package. They may lie anywhere.</summary>
    public List<DirectoryInfo> ExternalPackageDirs { get; } = [];

    /// <summary>The folder with the index of built-in packages, below "builtin" in the game's data. Null or empty if there is none.</summary>
    public string? BuiltInTarget { get; set; }

    /// <summary>
    /// Whether the folder of <see cref="BuiltInTarget"/> may have a second index, of provisional packages, which stand in for those of the
    /// workshop.
    /// </summary>
    public bool HasProvisionalBuiltIn { get; set; }
    public SchedulerOptions Scheduler { get; set; } = new();

    /// <summary>Guids of the packages that are not loaded, in whatever folder they are.</summary>
    public HashSet<string> DisabledPackageGuids { get; } = [];

    /// <summary>Whether this is the regulated edition, which ignores <see cref="ModRoots"/>.</summary>
    public bool SupervisedOnly { get; set; }

    /// <summary>Whether the archives in "Installs" are installed at the start.</summary>
    public bool AutoInstallModPacks { get; set; } = true;
}
