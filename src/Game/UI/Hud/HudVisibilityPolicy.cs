namespace Vantrel.Core;

/// <summary>Decides which elements of the battle HUD are visible in which view.</summary>
public static class HudVisibilityPolicy
{
    /// <summary>The bars, buttons and maps.</summary>
    public static bool ShowChrome(EBattleHudContext context) =>
        context is EBattleHudContext.Driving or EBattleHudContext.Observer or EBattleHudContext.RtsCommand;

    /// <summary>Nameplates above vehicles.</summary>
    public static bool ShowNameplates(EBattleHudContext context) =>
        context is EBattleHudContext.Driving or EBattleHudContext.FreeCamera or EBattleHudContext.Observer;

    /// <summary>Markers above capture zones.</summary>
    public static bool ShowZoneMarkers(EBattleHudContext context) =>
        context is not (EBattleHudContext.Killcam or EBattleHudContext.Photo);
}
