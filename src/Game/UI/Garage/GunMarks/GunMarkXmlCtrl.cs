/*
 * Declares the gun mark screen and its view fields. The controller names the layout, the UI order
 * and the view type, then leaves the work to a child component added on activation. Closing the
 * screen writes the achievement storage.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen for putting a kill mark on the barrel of the vehicle in the garage. Saves on closing.</summary>
public sealed class GunMarkXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "gunmark_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(GunMarkPanel_ViewBinding);

    public override void OnActivate() => AddChild<GunMarkMainXmlComponent>();

    public override void OnDeactivate()
    {
        // Base teardown runs first, so the storage is written after it. A quitting game skips the
        // save here.
        base.OnDeactivate();
        if (!GameRoot.IsQuitting)
            AchievementManager.Instance.SaveStorage();
    }
}

public sealed class GunMarkPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!, ClearButton = null!, ResetPositionButton = null!;
    public TextBlock KillsLabel = null!, LoginHintLabel = null!;
    public Control LoadingSpinner = null!;
    public Dropdown NationDropdown = null!;
    public Panel MarkRow = null!;
    public SliderField OffsetSlider = null!, VerticalOffsetSlider = null!, ScaleSlider = null!;
    public Toggle InverseToggle = null!;
}
