using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen of a standard war: the bar in which the player selects the next vehicle of his queue.</summary>
public sealed class StandardWarXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "standardwar_ui.udoc";
    public override int GetUIOrder() => 23;
    public override Type GetViewType() => typeof(StandardWarPanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<StandardWarMainXmlComponent>();
}

public sealed class StandardWarPanel_ViewBinding : UdocUIViewResource
{
    public Control Root = null!;
    public Control PickBar = null!;
    public Icon PickThumbnail = null!;
    public TextBlock PickVehicleName = null!;
    public TextBlock PickVehicleRank = null!;
    public Button ChangeVehicleButton = null!;
    public Button SpawnButton = null!;
}
