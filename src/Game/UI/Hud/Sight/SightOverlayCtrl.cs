using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Lies over the vehicle's view and shows the gun sight while the player looks through it.</summary>
public sealed class SightOverlayCtrl : UIGameComponent
{
    public ISightOverlaySource? Source { get; private set; }

    public override string GetLoadPath() => "sightoverlay_ui.udoc";

    /// <summary>Below the vehicle's HUD.</summary>
    public override int GetUIOrder() => -1;

    public override Type GetViewType() => typeof(SightOverlay_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Vehicle;

    /// <summary>Shows the sight of this vehicle from now on.</summary>
    public void Setup(ISightOverlaySource source)
    {
        RemoveChildren();
        Source = source;
        AddChild<SightOverlayComponent>();
    }

    public override void OnHidden()
    {
        base.OnHidden();
        RemoveChildren();
        Source = null;
    }
}

public sealed class SightOverlay_ViewBinding : UdocUIViewResource
{
    public Panel SightRoot = null!;
}
