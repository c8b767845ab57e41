/*
 * Holds the vehicle and launchers that the overlay's components draw from, and defines the view
 * they share. Setup stores both and then adds the components, which reach them through ctrl.
 * ApsReadiness reduces a launcher to one of three states, which ApsDisplayComponent uses for
 * sector colours and for detecting changes.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Top view of active protection, nose up: each launcher's coverage, incoming threats, and the charges left.</summary>
public sealed class ApsOverlayCtrl : FloatingOverlayCtrl
{
    /// <summary>The vehicle's launchers. Each has a profile.</summary>
    public IReadOnlyList<VehicleApsAttachment> ApsAttachments { get; private set; } = [];
    public VehicleInitSystem? Vehicle { get; private set; }

    public override string GetLoadPath() => "apsoverlay_ui.udoc";
    public override int GetUIOrder() => 14;
    public override Type GetViewType() => typeof(ApsOverlay_ViewBinding);

    public void Setup(VehicleInitSystem vehicle, IReadOnlyList<VehicleApsAttachment> launchers)
    {
        BeginFrame("ApsOverlay");
        (Vehicle, ApsAttachments) = (vehicle, launchers);
        // Added after the properties are set, because ApsDisplayComponent reads the launchers on
        // activation and fails on the empty default list.
        AddChild<ApsDisplayComponent>();
        AddChild<ApsStatusComponent>();
    }
}

public sealed class ApsOverlay_ViewBinding : UdocUIViewResource, IRadarChromeView
{
    public Control Wrapper = null!, HeaderBar = null!;
    public Button CollapseButton = null!;
    public Panel StatusContainer = null!;
    public ScopeCanvas ArcStaticCanvas = null!, ArcDynamicCanvas = null!;
    public TextBlock ApsStripLabel = null!, CoverageLabel = null!, TypeLabel = null!;

    /// <summary>
    /// A field cannot implement an interface member, so these properties expose the bound controls.
    /// </summary>
    Control IRadarChromeView.Wrapper => Wrapper;
    Control IRadarChromeView.HeaderBar => HeaderBar;
    Button IRadarChromeView.CollapseButton => CollapseButton;
    TextBlock IRadarChromeView.StripLabel => ApsStripLabel;
}

/// <summary>Whether a launcher can fire.</summary>
internal enum EApsReadiness { Ready, Loading, Empty }

internal static class ApsReadiness
{
    /// <summary>
    /// Ammunition is tested before the reload, so a launcher with no charge left is Empty whatever
    /// its progress. Two charges at a progress of 0.5 give Loading, and at 1 give Ready.
    /// </summary>
    public static EApsReadiness Of(VehicleApsAttachmentComponent? launcher) =>
        launcher is null || launcher.GetAmmoRemaining() < 1 ? EApsReadiness.Empty : launcher.GetReloadProgress() < 1 ? EApsReadiness.Loading : EApsReadiness.Ready;
}
