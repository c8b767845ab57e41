/*
 * Declares how the war zone screen is loaded and layered, and leaves its behaviour to the one
 * child that it adds on activation. That child, WarZoneMainXmlComponent, reads and writes the
 * controls of the view class below.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen of a war zone battle: the zones' state, the player's supply points, and the bar for buying the next vehicle.</summary>
public sealed class WarZoneXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "warzone_ui.udoc";
    public override int GetUIOrder() => 22;
    public override Type GetViewType() => typeof(WarZonePanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<WarZoneMainXmlComponent>();
}

/// <summary>
/// The fields start as null and must be filled before the child's OnActivate runs, because it puts
/// zone items into ZoneBar and SceneZoneContainer straight away.
/// </summary>
public sealed class WarZonePanel_ViewBinding : UdocUIViewResource
{
    public Panel SceneZoneContainer = null!;
    public Panel ZoneBar = null!;
    public TextBlock PlayerSpLabel = null!;
    public Control PickBar = null!;
    public Icon PickThumbnail = null!;
    public TextBlock PickVehicleName = null!;
    public TextBlock PickSpCost = null!;
    public Control SpInsufficientHint = null!;
    public Button ChangeVehicleButton = null!;
    public Button SpawnButton = null!;
    public Control ReturnOverlay = null!;
    public Button ReturnToGarageButton = null!;
}
