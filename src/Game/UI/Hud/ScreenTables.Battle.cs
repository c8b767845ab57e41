/*
 * Fills the lookup tables that connect the keys of the battle screens with the classes that
 * control them. Only types are stored, so no screen is created here. Documents and canvases have
 * separate enums and separate dictionaries, and both are passed in by the caller, which owns them.
 */
namespace Vantrel.Core;

public static partial class ScreenTables
{
    /// <summary>
    /// Add throws on a key that is already present, so a key may be registered only once, including
    /// by other code that fills the same dictionaries.
    /// </summary>
    private static void AddBattleScreens(Dictionary<UDocUIEnum, Type> documents, Dictionary<UIEnum, Type> canvases)
    {
        documents.Add(UDocUIEnum.GAME_MODE_PANEL, typeof(GameModeXmlCtrl));
        documents.Add(UDocUIEnum.GAME_MODE_MENU, typeof(GameModeMenuXmlCtrl));
        documents.Add(UDocUIEnum.NAMEPLATE_PANEL, typeof(NameplateXmlCtrl));
        documents.Add(UDocUIEnum.CAPTURE_ZONE_PANEL, typeof(CaptureZoneXmlCtrl));
        documents.Add(UDocUIEnum.PLAYFIELD_PANEL, typeof(PlayFieldPanelCtrl));
        documents.Add(UDocUIEnum.PHOTO_MODE_PANEL, typeof(PhotoModePanelCtrl));
        documents.Add(UDocUIEnum.ROGUELIKE_PANEL, typeof(RoguelikePanelCtrl));
        documents.Add(UDocUIEnum.WARZONE_PANEL, typeof(WarZoneXmlCtrl));
        documents.Add(UDocUIEnum.STANDARD_WAR_PANEL, typeof(StandardWarXmlCtrl));
        documents.Add(UDocUIEnum.NET_REPORT_REPLAY_PANEL, typeof(NetReportReplayXmlCtrl));
        documents.Add(UDocUIEnum.PLAYFIELD_EDITOR_PANEL, typeof(PlayFieldEditorPanelCtrl));
        documents.Add(UDocUIEnum.COMMANDER_RTS_PANEL, typeof(CommanderRtsXmlCtrl));
        documents.Add(UDocUIEnum.SIGHT_OVERLAY, typeof(SightOverlayCtrl));
        documents.Add(UDocUIEnum.GROUND_AA_RADAR_OVERLAY, typeof(GroundAARadarOverlayCtrl));
        documents.Add(UDocUIEnum.FLIGHT_RADAR_OVERLAY, typeof(FlightRadarOverlayCtrl));
        documents.Add(UDocUIEnum.FLIGHT_EFFECT_OVERLAY, typeof(FlightEffectOverlayCtrl));
        documents.Add(UDocUIEnum.APS_OVERLAY, typeof(ApsOverlayCtrl));
        // ScreenshotModeManager shows and removes the button by this key.
        documents.Add(UDocUIEnum.SCREENSHOT_BUTTON, typeof(ScreenshotButtonCtrl));
        documents.Add(UDocUIEnum.AUTO_OB_OVERLAY, typeof(OBOverlayCtrl));
        documents.Add(UDocUIEnum.DEATH_REPLAY_PANEL, typeof(DeathReplayXmlCtrl));
        canvases.Add(UIEnum.FLIGHT_UI, typeof(FlightUICtrl));
        // Goes with the canvases because BattleRewardUICtrl is a CanvasGameComponent, unlike
        // RoguelikePanelCtrl above, which is a UIGameComponent.
        canvases.Add(UIEnum.BATTLE_REWARD_UI, typeof(BattleRewardUICtrl));
        canvases.Add(UIEnum.TANK_UI, typeof(TankUICtrl));
        canvases.Add(UIEnum.VEHICLE_BASE_UI, typeof(VehicleBaseUICtrl));
        canvases.Add(UIEnum.ARMY_UI, typeof(ArmyUICtrl));
        // The army has a document as well as a canvas. Their keys come from different enums, so
        // they don't collide.
        documents.Add(UDocUIEnum.ARMY_PANEL, typeof(ArmyXmlCtrl));
    }
}
