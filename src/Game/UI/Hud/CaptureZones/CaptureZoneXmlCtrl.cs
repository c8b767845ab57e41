/*
 * Defines the capture zone screen: its layout, drawing order and view type, with
 * CaptureZoneMainXmlComponent as the child that does the work. The binding below holds the
 * controls which that child uses, and they must be assigned before it is activated.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen for battles over capture zones: the zones' state and markers, and the choice of spawn zone and vehicle.</summary>
public sealed class CaptureZoneXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "capturezone_ui.udoc";
    /// <summary>
    /// Lies between the battle HUD's normal 21 and its 31 while the scoreboard is open, so the
    /// scoreboard covers this screen.
    /// </summary>
    public override int GetUIOrder() => 28;
    public override Type GetViewType() => typeof(CaptureZonePanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<CaptureZoneMainXmlComponent>();
}

public sealed class CaptureZonePanel_ViewBinding : UdocUIViewResource
{
    /// <summary>
    /// Made transparent while the vehicle selection is shown, and given the choosing class while
    /// the spawn panel is open.
    /// </summary>
    public Panel Root = null!;
    /// <summary>
    /// Filled by the marker layer from the same item template as ZoneBar.
    /// </summary>
    public Panel SceneZoneLayer = null!;
    public Panel ZoneBar = null!;
    public Control DeployHint = null!;
    public Control PickBar = null!;
    public Control PickPointSection = null!;
    public Icon PickThumbnail = null!;
    public Control CoolDownMask = null!;
    public TextBlock PickPointNameLabel = null!;
    public TextBlock PickVehicleName = null!;
    public TextBlock PickVehicleRank = null!;
    public TextBlock CoolDownCaptionLabel = null!;
    public TextBlock CoolDownTimeLabel = null!;
    public Button ChangeVehicleButton = null!;
    public Button DeployButton = null!;
}
