namespace Vantrel.Core;

/// <summary>Decides which elements of the battle HUD are visible in which view.</summary>
public static class HudVisibilityPolicy
{
    /// <summary>Whether the HUD's bars, buttons and maps are visible.</summary>
    public static bool ShowChrome(EBattleHudContext context) =>
        context is EBattleHudContext.Driving or EBattleHudContext.Observer or EBattleHudContext.RtsCommand;

    /// <summary>Whether the nameplates above vehicles are visible.</summary>
    public static bool ShowNameplates(EBattleHudContext context) =>
        context is EBattleHudContext.Driving or EBattleHudContext.FreeCamera or EBattleHudContext.Observer;

    /// <summary>Whether the markers above capture zones and other places are visible.</summary>
    public static bool ShowZoneMarkers(EBattleHudContext context) =>
        context is not (EBattleHudContext.Killcam or EBattleHudContext.Photo);
}
