namespace Vantrel.Core;

/// <summary>Knows the folder with scripts and early content that belongs to this build, if there is one.</summary>
public sealed class AssetHotFixEntry : IManager<AssetHotFixEntry>
{
    public AssetHotFixConfig? hotFixConfig { get; set; }

    /// <summary>Takes the first that fits this system. A build may have none at all.</summary>
    public void Initialize(AssetHotFixConfig[] configs)
    {
        eHotFixChannel channel = OperatingSystem.IsWindows() ? eHotFixChannel.WindowsPlayer : eHotFixChannel.LinuxPlayer;
        hotFixConfig = Array.Find(configs, config => config.hotFixChannel == channel);
        if (hotFixConfig is null && configs.Length > 0)
            GameLog.Error(LogModule.System, "Failed to find hotfix channel. So, game can not be launched properly.");
    }
}
