namespace Vantrel.Core.GameMode;

/// <summary>
/// A game mode that is defined by a script: it loads the map, adds the players and decides the battle. If the script fails at the start, or
/// is disabled later, the mode ends and the player is told.
/// </summary>
public sealed class LuaGameMode : BaseGameMode, ICaptureZoneMarkerMode
{
    private bool _isBroken;

    public required ILuaGameMode GameMode { get; init; }

    /// <summary>The script's table, for use by other scripts.</summary>
    public LuaTable GetLuaClassInstance() => GameMode.luaClass;

    public override bool IsOfflineMode() => true;
    public override string ReplayModeId => "";
    public override string GetModeName() => GameMode.GetGameModeName(LocalizationManager.lang);
    public override string GetModeDescription() => GameMode.description;
    public override bool IsEnableMinimap() => GameMode.IsEnableMinimap();

    public override void OnStartNode()
    {
        base.OnStartNode();
        TeamChoice.Apply(TeamChoice.Default);
        _isBroken |= !GameMode.OnStartMode();
        BeginBattleRecording();
    }

    /// <summary>Notes whether the script has failed in a callback of its start.</summary>
    internal void CheckStart() => _isBroken |= GameMode.Run is { HasJustFailed: true };

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        GameMode.OnUpdated();
    }

    public override void OnFrameUpdated()
    {
        if (!_isBroken && GameMode.Run is not { HasEnded: true })
            return;

        GameDialog.Tell(LocalizationManager.Format("LuaModeFailed", GameMode.modName));
        GameModeManager.Instance.ExitGameMode();
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        GameMode.OnExitMode();
    }
}
