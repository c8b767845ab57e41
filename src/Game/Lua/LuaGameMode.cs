namespace Vantrel.Core.GameMode;

/// <summary>
/// A mode that a script plays: it loads the map, brings the players and decides the battle. One that fails at its start, or is switched off
/// later, goes back to the garage and says whose it was.
/// </summary>
public sealed class LuaGameMode : BaseGameMode, ICaptureZoneMarkerMode
{
    private bool _isBroken;

    public required ILuaGameMode GameMode { get; init; }

    /// <summary>The script's table, for other scripts.</summary>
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

    /// <summary>A part of its start has just run.</summary>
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
