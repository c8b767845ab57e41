using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

// Console commands for scripts. Their game modes are identified by the index in the list.
public sealed partial class ConsoleCommandManager
{
    private void AddLuaCommands()
    {
        GameLog.AddCommand(CommandScope.Everywhere, "DebugAllLuaGameMode", "显示所有 Lua 模式", DebugAllGameMode);
        GameLog.AddCommand(CommandScope.NoGameMode, "EnterLuaGameMode", "进入 Lua 模式", EnterGameMode);
        GameLog.AddCommand(CommandScope.Everywhere, "LuaStat", "What scripts use, and which are mounted", PrintLuaState);
    }

    private void DebugAllGameMode()
    {
        foreach ((int index, ILuaGameMode mode) in LuaScriptableModManager.Instance.gameModeModList.Index())
            GameLog.Info(LogModule.System, $"{index} {mode.modName} {mode.author}");
    }

    private void PrintLuaState()
    {
        LuaHost host = AssetBundleManager.LuaEnv;
        GameLog.Info(LogModule.System, $"Scripts use {host.UsedMemory / Megabyte} MB and hold {host.HeldObjects} objects of the game");
        foreach (string name in LuaScriptableModManager.Instance.Mounted)
            GameLog.Info(LogModule.System, name);
    }

    private void EnterGameMode(int gameModeIndex)
    {
        if (LuaScriptableModManager.Instance.gameModeModList.ElementAtOrDefault(gameModeIndex) is { } mode)
            GameModeManager.Instance.StartGameMode(new LuaGameMode { GameMode = mode });
        else
            GameLog.Error(LogModule.System, $"There is no Lua mode {gameModeIndex}");
    }
}
