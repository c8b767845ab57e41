namespace Vantrel.Core.AssetSystem;

/// <summary>Where the asset system looks for packages. Each folder right below one of these is a package.</summary>
public sealed class AssetSystemConfig
{
    /// <summary>The game's own packages. They come first, and nothing takes their place.</summary>
    public List<DirectoryInfo> BuiltInRoots { get; } = [];

    /// <summary>The player's packages.</summary>
    public List<DirectoryInfo> ModRoots { get; } = [];
    public SchedulerOptions Scheduler { get; } = new();
}
