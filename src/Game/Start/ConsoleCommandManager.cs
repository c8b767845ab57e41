/*
 * Registers the console's commands in the first frame and carries out the ones about the version,
 * memory, camera and "GM". The groups for vehicles, workshop, effects, system, Lua and pictures
 * are added by their own methods, which OnFirstFrame calls in turn. Each command's scope is passed
 * at registration, not checked in its handler; "GM" is the exception, as it checks the offline
 * scope itself for two of its words. Results go to the log.
 */
using System.Diagnostics;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.OB;

namespace Vantrel.Core;

/// <summary>The built-in commands of the developer console.</summary>
public sealed partial class ConsoleCommandManager : IManager<ConsoleCommandManager>
{
    /// <summary>Marks this machine as an admin's. Screens may show more on it, but it grants no rights.</summary>
    private const string AdminKey = "IS_ADMIN";
    /// <summary>
    /// 1 &lt;&lt; 20 is 1,048,576 bytes. It is a long, so the divisions are whole-number ones:
    /// 1,900,000 bytes print as 1 MB.
    /// </summary>
    private const long Megabyte = 1 << 20;

    /// <summary>Raised with every "GM" command, so that other areas can add their own.</summary>
    public static event Action<string>? OnGmCommandExtension;

    /// <summary>
    /// Lets code run a command by its text, through the same log that holds the registrations.
    /// </summary>
    public CommandResult ExecuteCommand(string command) => GameLog.ExecuteCommand(command);

    protected override void OnFirstFrame()
    {
        // DebugBullet can be registered while offline, so the change to online has to end it here.
        Listen(GameDataManager.OfflineMode, static (_, isOffline) =>
        {
            // The log must not show the shells of other players in an online battle.
            if (!isOffline)
                BulletManager.UnregisterBulletLogHandler();
        });
        // The check is asynchronous, so the lambda starts it and returns, and the console does not
        // wait for it.
        GameLog.AddCommand(CommandScope.NoGameMode, "DebugVehicles", "调试，加载所有载具，检查是否存在无法加载资源。 Debug for checking null vehicle", () => AsyncValidateVehicle().Forget("Validating the vehicles"));
        GameLog.AddCommand(CommandScope.Everywhere, "BuildVersion", "显示打包版本 Show Build Version", ShowBuildVersion);
        AddVehicleCommands();
        AddWorkshopCommands();
        AddEffectCommands();
        AddSystemCommands();
        AddLuaCommands();
        GameLog.AddCommand(CommandScope.Everywhere, "GM", "Admin command", GmCommand);
        GameLog.AddCommand(CommandScope.Everywhere, "SNdxStat", "Sndx Performance and Memory Usage", PrintSndxState);
        AddPictureCommands();
        GameLog.AddCommand(CommandScope.Everywhere, "MemoryStat", "Memory usages", PrintMemoryInfo);
        GameLog.AddCommand(CommandScope.Everywhere, "UnloadAssets", "Unload unused assets", UnloadAssets);
        GameLog.AddCommand(CommandScope.Everywhere, "MemPressure", "Override memory pressure level", SetMemoryPressure, "normal | elevated | high | critical | auto");
        GameLog.AddCommand(CommandScope.Everywhere, "SetFov", "Set the fov the main camera", SetCameraFov);
    }

    private void ShowBuildVersion() =>
        GameLog.Info(LogModule.System, $"Version @{GameDataManager.LocalDisplayVersion} Engine @{Environment.Version} Build #{GameInfo.Build} ");

    private void GmCommand(string command)
    {
        // The pattern "obs" or "ob-single" binds before &&, so both words need the offline scope.
        // Without that scope they fall through to the event below like any unknown word.
        if (command == "op")
            KeyValueStore.Shared.Set(AdminKey, 1);
        else if (command is "obs" or "ob-single" && GameDataManager.Allows(CommandScope.Offline))
            OBService.Toggle();
        // Runs for every command, also those handled above, so a subscriber sees "op" and "obs"
        // too.
        OnGmCommandExtension?.Invoke(command);
    }

    private void PrintMemoryInfo()
    {
        using Process process = Process.GetCurrentProcess();
        MemoryPressureManager pressure = MemoryPressureManager.Instance;
        // The working set can be larger than the private memory, because it includes shared pages.
        // The unused amount is then cut to zero: 900 MB private and 1,000 MB in the working set
        // give 0, not -100.
        GameLog.Info(LogModule.System, $"""
            Memory Information:
            Pressure Level: {pressure.Level} ({pressure.UsedRatio:P0} of {GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte} MB)
            Total Allocated Memory: {process.WorkingSet64 / Megabyte} MB
            Total Reserved Memory: {process.PrivateMemorySize64 / Megabyte} MB
            Total Unused Reserved Memory: {Math.Max(0, process.PrivateMemorySize64 - process.WorkingSet64) / Megabyte} MB
            Script Heap: {GC.GetGCMemoryInfo().TotalCommittedBytes / Megabyte} MB
            Script Heap Used: {GC.GetTotalMemory(forceFullCollection: false) / Megabyte} MB
            """);
    }

    private void UnloadAssets() => SceneHost.Current.Service<RenderPipeline>().Device.Collect();

    private void SetMemoryPressure(string level)
    {
        // "auto" is not parsed as a level. Null removes the override.
        if (level.Equals("auto", StringComparison.OrdinalIgnoreCase))
        {
            MemoryPressureManager.Instance.DebugOverride = null;
        }
        else if (Enum.TryParse(level, ignoreCase: true, out MemoryPressureLevel named) && Enum.IsDefined(named))
        {
            // TryParse also accepts numbers, so a number without a defined level would parse;
            // IsDefined sends it to the error branch instead.
            MemoryPressureManager.Instance.DebugOverride = named;
        }
        else
        {
            GameLog.Error(LogModule.System, "Unknown memory pressure level: " + level);
            // Leaves an earlier override in force.
            return;
        }

        // Prints the manager's level, not the typed text, so after "auto" it shows what the
        // manager reports without an override.
        GameLog.Info(LogModule.System, $"Memory pressure level: {MemoryPressureManager.Instance.Level}");
    }

    private void SetCameraFov(float fov)
    {
        // Does nothing while there is no game camera.
        if (CamManager.Instance.GetGameCamera() is { } camera)
            camera.FieldOfView = fov;
    }
}
