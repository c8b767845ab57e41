namespace Vantrel.Core.AssetSystem;

/// <summary>Where the asset system looks for packages, and which of them it takes.</summary>
public sealed class AssetSystemConfig
{
    /// <summary>Each folder right below one of these is a package of the game's own. They come first, and nothing takes their place.</summary>
    public List<DirectoryInfo> BuiltInRoots { get; } = [];

    /// <summary>The same for the player's packages.</summary>
    public List<DirectoryInfo> ModRoots { get; } = [];

    /// <summary>Folders that are packages themselves.</summary>
    public List<DirectoryInfo> ExternalPackageDirs { get; } = [];

    /// <summary>For builds that list packages of their own in an index: its folder below "builtin" in the game's data.</summary>
    public string? BuiltInTarget { get; set; }

    /// <summary>That folder may have a second index, of packages that stand in until the workshop has delivered its own.</summary>
    public bool HasProvisionalBuiltIn { get; set; }
    public SchedulerOptions Scheduler { get; set; } = new();

    /// <summary>These stay out, wherever they lie.</summary>
    public HashSet<string> DisabledPackageGuids { get; } = [];

    /// <summary>The regulated edition does not look into <see cref="ModRoots"/>.</summary>
    public bool SupervisedOnly { get; set; }

    /// <summary>Archives that wait in "Installs" are installed at the start.</summary>
    public bool AutoInstallModPacks { get; set; } = true;
}
