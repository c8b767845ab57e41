namespace Vantrel.Core;

/// <summary>
/// HUD of every battle, whatever the player drives: time and score, messages, compass, map, and result. Each component manages its own
/// elements and events.
/// </summary>
public sealed class GameModeXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "gamemode_ui.udoc";
    public override int GetUIOrder() => 21;
    public override Type GetViewType() => typeof(GameModePanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate()
    {
        AddChild<GameModeMainXmlComponent>();
        AddChild<GameModeFpsXmlComponent>();
        AddChild<GameModeMiscXmlComponent>();
        AddChild<GameModeScoreXmlComponent>();
        AddChild<GameModeCountDownXmlComponent>();
        AddChild<GameModeInformationXmlComponent>();
        AddChild<GameModeChatXmlComponent>();
        AddChild<GameModeVictoryDefeatXmlComponent>();
        AddChild<GameModeTeamXmlComponent>();
        AddChild<GameModeNetInfoXmlComponent>();
        AddChild<GameModeCompassXmlComponent>();
        AddChild<GameModeMinimapXmlComponent>();
        AddChild<GameModeBoxSelectionXmlComponent>();
        AddChild<GameModeTacticalMapXmlComponent>();
        AddChild<GameModeZoneMarkerXmlComponent>();
    }
}

/// <summary>Part of the battle HUD.</summary>
public abstract class GameModeXmlComponent : UIChildComponent<GameModeXmlCtrl, GameModePanel_ViewBinding>;
