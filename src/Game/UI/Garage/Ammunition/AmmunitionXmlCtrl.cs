/*
 * Opens the ammunition screen and joins its parts. The vehicle comes in through a static field,
 * which the detail component and the shell cards also read. On activation the controller adds the
 * belt and the details as child components, and components derived from AmmunitionXmlComponent
 * work on the controls listed in AmmunitionPanel_ViewBinding.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen for loading a vehicle's racks, and for details of its shells. Set <see cref="vehicleInfo"/> before opening it.</summary>
public sealed class AmmunitionXmlCtrl : UIGameComponent
{
    /// <summary>
    /// Static, so the value stays after the screen closes and must be replaced for the next
    /// vehicle.
    /// </summary>
    public static VehicleInfo? vehicleInfo;

    public override string GetLoadPath() => "ammunition_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(AmmunitionPanel_ViewBinding);

    public override void OnActivate()
    {
        ViewResource.root.Classes.Set("g-solid", !GarageManager.Instance.inGarage.Get());
        // Added first, as the detail component looks up the belt in its OnActivate.
        AddChild<AmmunitionBeltComponent>();
        AddChild<AmmunitionDetailComponent>();
    }
}

/// <summary>A part of the ammunition screen.</summary>
public abstract class AmmunitionXmlComponent : UIChildComponent<AmmunitionXmlCtrl, AmmunitionPanel_ViewBinding>;

/// <summary>
/// The fields are null until the view is bound, despite their types, so code may use them from
/// OnActivate on but not in a constructor.
/// </summary>
public sealed class AmmunitionPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    public Panel BeltContainer = null!;
    public TextBlock BeltHint = null!;
    public Control DetailSection = null!;
    public TextBlock DetailNameLabel = null!;
    public TextBlock DetailSubLabel = null!;
    public TextBlock StatPenetrationLabel = null!;
    public Control PenetrationModeBadge = null!;
    public TextBlock StatDamageLabel = null!;
    public TextBlock StatVelocityLabel = null!;
    public Control StatExplosionRow = null!;
    public TextBlock StatExplosionRangeLabel = null!;
    public Control ModuleBlock = null!;
    public TextBlock StatMassLabel = null!;
    public TextBlock StatTNTLabel = null!;
    public TextBlock StatFuseDelayLabel = null!;
    public TextBlock StatFuseSensLabel = null!;
    public Control PenSection = null!;
    public TextBlock DemarreConstLabel = null!;
    public Panel PenGrid = null!;
    public Control SlopeSection = null!;
    public Panel SlopeList = null!;
    public SliderField CaliberSlider = null!;
    public TextBlock CaliberValueLabel = null!;
    /// <summary>
    /// AmmunitionDetailComponent.Pages pairs these tabs with the pages below, so a new tab must be
    /// entered there too.
    /// </summary>
    public Button BallisticsTab = null!, PenetrationTab = null!, TerminalTab = null!;
    public Control BallisticsPage = null!, PenetrationPage = null!, TerminalPage = null!;
    public Control BallisticDropSection = null!, ShatterSection = null!, NoShatterLabel = null!;
    public BallisticDropElement BallisticDropCanvas = null!;
    public ShatterChartElement ShatterCanvas = null!;
    public Control Placeholder = null!;
}
