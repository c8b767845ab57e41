namespace Vantrel.Core;

/// <summary>The rules that the player has chosen for his battles.</summary>
[LuaApi(IsCopied = true)]
public sealed class GameModeSetting
{
    [ValueRange(0.1f, 5)] public float repairTimeCoff = 1;
    public ShellStrength shellStrength = ShellStrength.standard;
    public EToggleOption allowAutoAim = EToggleOption.opened;
    public EToggleOption isMoonGravity;
    [ValueRange(2, 30)] public int maxMultiPlayerCount = 16;
    public EToggleOption displayPenetration = EToggleOption.opened;
    public EToggleOption dispersionMode;
    public EGameDifficult rangeFinder = EGameDifficult.Realistic;
    public EGameDifficult zoomRatio = EGameDifficult.Realistic;
    public EToggleOption botSmoke = EToggleOption.opened;

    /// <summary>Applies these rules, except in an online battle. If a script does this, the player's own rules return when the script ends.</summary>
    public void ApplyGameModeSetting()
    {
        Apply();
        LuaOwner.RemoveCleanup(nameof(ApplyGameModeSetting));
        LuaOwner.RegisterCleanup(nameof(ApplyGameModeSetting), static () =>
        {
            if (CommonDataManager.IsValid)
                CommonDataManager.Instance.GetGameModeSetting().Apply();
        });
    }

    private void Apply()
    {
        // In an online battle, the room's rules apply until the battle ends.
        if (!GameDataManager.OfflineMode.Get())
            return;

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
