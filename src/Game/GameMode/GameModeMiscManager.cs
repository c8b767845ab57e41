using Vantrel.Core.GameMode;
using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>Knows which game mode the player has picked, and starts it.</summary>
public sealed class GameModeMiscManager : IManager<GameModeMiscManager>
{
    private static readonly Dictionary<string, Func<BaseGameMode>> BuiltInModes = new()
    {
        ["6dee328b-7faa-4772-81bf-1dbae946e18b"] = static () => new CaptureZoneGameMode(),
        ["80453baf-bbc1-469e-99c2-6ef6c22836e3"] = static () => new PlayFieldGameMode(),
        ["6b03ea98-772e-4c24-8db4-4f97150ffada"] = static () => new RoguelikeGameMode(),
        ["09d3c972-176f-4ddd-8eb2-267ef33871e9"] = static () => new TotalWarGameMode(),
        ["a879e6b1-1076-4580-9f2d-784c3eca0e08"] = static () => new WarZoneGameMode(),
        ["e29934c9-3f2f-47c2-9b22-6d87361296ee"] = static () => new CommanderGameMode(),
        ["96e5d04c-9c34-43b9-9e24-0aac4c356ce5"] = static () => new FreeForAllGameMode(),
        ["0307a5ee-b4ec-46cd-ae87-fc040ad9ace3"] = static () => new NvsNGameMode(),
        ["8023ace0-cc33-4316-9642-f593351c08ff"] = static () => new VehicleDIYGameMode(),
        ["93affaa7-4524-4c55-8a1b-3045a2310e8b"] = static () => new MapDIYGameMode(),
        ["f2522ca1-834c-471a-985f-360721e75bf9"] = static () => new HistoricalGameMode()
    };

    /// <summary>
    /// Entries that open the list of online rooms. The second one has no card and only stands
    /// for "nothing picked yet", so that <see cref="GetPickedModeMisc"/> returns the first card.
    /// </summary>
    private static readonly string[] OnlineModes = ["d23a1a97-10d7-4ed5-9383-e82d08b16252", "023a3490-2d02-43c1-9725-3fe147e3b1a4"];

    private string _pickedModeMiscId = OnlineModes[1];

    /// <summary>Whether the player has picked an entry since the start of the game.</summary>
    public bool HasPicked { get; private set; }

    public void PickModeMisc(ModeMiscConfig config)
    {
        HasPicked = true;
        _pickedModeMiscId = config.guid;
        VtrEventManager.FastDispatchEvent<GameMainPickedModeMiscEvent>();
    }

    /// <summary>The picked entry, or else the first one. Null if there are no entries.</summary>
    public ModeMiscConfig? GetPickedModeMisc() => ConfigManager.Instance.GetConfig<ModeMiscConfig>(_pickedModeMiscId) ??
        ConfigManager.Instance.GetConfigList<ModeMiscConfig>(EConfigType.ModeMisc).MinBy(static mode => mode.priority);

    /// <summary>Starts the picked mode, which loads its map later, or opens the list of online rooms.</summary>
    public void PickMapOrEnterBattle()
    {
        if (GetPickedModeMisc() is not { } picked)
            return;

        if (BuiltInModes.TryGetValue(picked.guid, out Func<BaseGameMode>? make))
            GameModeManager.Instance.StartGameMode(make());
        else if (OnlineModes.Contains(picked.guid) && Servers.CheckReachable())
            VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        else if (picked.isLuaMode)
            QuickEnterLuaGameMode(picked.luaModeName);
    }

    /// <summary>Starts the mode of a script. Nothing happens if no mod brings one of this name.</summary>
    public void QuickEnterLuaGameMode(string modName)
    {
        if (LuaScriptableModManager.Instance.gameModeModList.FirstOrDefault(mode => mode.modName == modName) is { } script)
            GameModeManager.Instance.StartGameMode(new LuaGameMode { GameMode = script });
        else
            GameLog.Error(LogModule.GameMode, $"There is no script for the mode '{modName}'");
    }
}
