namespace Vantrel.Core;

/// <summary>The rules that the player chose for battles without a network.</summary>
[LuaApi]
public sealed class GameModeSetting
{
    public float repairTimeCoff = 1;
    public ShellStrength shellStrength = ShellStrength.standard;
    public EToggleOption allowAutoAim = EToggleOption.opened;
    public EToggleOption isMoonGravity;
    public int maxMultiPlayerCount = 16;
    public EToggleOption displayPenetration = EToggleOption.opened;
    public EToggleOption dispersionMode;
    public EGameDifficult rangeFinder = EGameDifficult.Realistic;
    public EGameDifficult zoomRatio = EGameDifficult.Realistic;
    public EToggleOption botSmoke = EToggleOption.opened;

    /// <summary>Makes them the rules of the battle.</summary>
    public void ApplyGameModeSetting()
    {
        GameDataManager.RepairTimeCoff = repairTimeCoff;
        GameDataManager.ShellStrength = shellStrength;
        GameDataManager.IsAllowAutoAim = allowAutoAim.ToBool();
        GameDataManager.IsMoonGravity = isMoonGravity.ToBool();
        GameDataManager.DisplayPenetration = displayPenetration.ToBool();
        GameDataManager.DispersionMode = dispersionMode.ToBool();
        GameDataManager.RangeFinder = rangeFinder;
        GameDataManager.ZoomRatio = zoomRatio;
        GameDataManager.BotSmoke = botSmoke.ToBool();
    }
}
