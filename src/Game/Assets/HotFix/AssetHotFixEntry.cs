namespace Vantrel.Core;

/// <summary>Finds the folder with scripts and early content of this build, if there is one.</summary>
public sealed class AssetHotFixEntry : IManager<AssetHotFixEntry>
{
    /// <summary>Returns a folder that a developer's tools have chosen, which replaces the one from the first scene.</summary>
    public static Func<AssetHotFixConfig?>? GetOverrideHotFixConfig { get; set; }

    public AssetHotFixConfig? hotFixConfig { get; set; }

    /// <summary>Uses the developer's override, or else the configuration for this operating system and kind of build. There may be none.</summary>
    public void Initialize(AssetHotFixConfig[] configs)
    {
        if (GetOverrideHotFixConfig?.Invoke() is { } own)
        {
            hotFixConfig = own;
            GameLog.Info(LogModule.System, "Load override hotfix folder: " + own.GetLuaEnvFolder());
            return;
        }

        eHotFixChannel channel = !OperatingSystem.IsWindows() ? eHotFixChannel.LinuxPlayer
            : GameDataManager.isEditor ? eHotFixChannel.WinEditor : eHotFixChannel.WindowsPlayer;
        hotFixConfig = Array.Find(configs, config => config.hotFixChannel == channel);
        if (hotFixConfig is null && configs.Length > 0)
            GameLog.Error(LogModule.System, "Failed to find hotfix channel. So, game can not be launched properly.");
    }
}
