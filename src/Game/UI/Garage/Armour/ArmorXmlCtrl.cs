/*
 * Builds the armour screen from three child components and passes calls from outside on to them.
 * OnActivate creates the children and then registers the screen with ArmorInspectService;
 * InitResources afterwards hands them the camera, the fire simulation and the vehicle. Taps and
 * refreshes go through this class, so callers need no reference to a child. OnDeactivate takes the
 * screen off the service again.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The screen beside the armour view. <see cref="ArmorInspectService"/> opens it, and forwards taps on the scene to it.</summary>
public sealed class ArmorXmlCtrl : UIGameComponent
{
    /// <summary>
    /// The three children are null until OnActivate has run, so InitResources, HandleTapRay and
    /// RefreshHitInfo need an activated screen.
    /// </summary>
    private ArmorHitInfoXmlComponent _hitInfo = null!;
    private ArmorMainXmlComponent _main = null!;
    private ArmorModuleFilterXmlComponent _filter = null!;

    public override string GetLoadPath() => "armor_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(ArmorPanel_ViewBinding);

    public override void OnActivate()
    {
        _hitInfo = AddChild<ArmorHitInfoXmlComponent>();
        _main = AddChild<ArmorMainXmlComponent>();
        _filter = AddChild<ArmorModuleFilterXmlComponent>();
        // Attached last, so that the service receives a screen whose children exist.
        ArmorInspectService.AttachPanel(this);
    }

    public void InitResources(Camera baseCamera, SimulateFireState simulateFireState, BaseInitSystem vehicle)
    {
        _main.InitResources(simulateFireState, vehicle);
        _filter.InitResources(vehicle);
        // Gets _main as an argument, and therefore comes after _main has received its own
        // resources.
        _hitInfo.InitResources(baseCamera, _main, vehicle.CameraFollowTarget);
    }

    public void HandleTapRay(Ray ray)
    {
        // Both components receive the same ray, the hit list before the main part.
        _hitInfo.HandleTapRay(ray);
        _main.HandleTapRay(ray);
    }

    public void RefreshHitInfo() => _hitInfo.Refresh();

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        ArmorInspectService.DetachPanel(this);
    }
}

/// <summary>A part of the armour screen.</summary>
public abstract class ArmorXmlComponent : UIChildComponent<ArmorXmlCtrl, ArmorPanel_ViewBinding>;

/// <summary>
/// Controls that the armour components reach through their view. This class assigns none of them,
/// hence the null! values: they have to be filled before a component's code uses them.
/// </summary>
public sealed class ArmorPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;

    // Display and damage mode.
    public Button HealthBasedButton = null!, HybridBasedButton = null!, ModuleBasedButton = null!;
    public Button StaticArmorButton = null!, RuntimeEffectiveArmorButton = null!, RepairButton = null!;
    public Toggle ModuleDisplayToggle = null!, ModuleReplayToggle = null!;
    public Dropdown ModuleTypeDropdown = null!;

    // The racks.
    public Control AmmunitionSection = null!;
    public TextBlock AmmoCountLabel = null!, ReadyRackCountLabel = null!;
    public SliderField AmmoCountSlider = null!;

    // The test shell.
    public TextBlock PenetrationLabel = null!, DistanceLabel = null!;
    public SliderField PenetrationSlider = null!, DistanceSlider = null!;
    public Button PickVehicleButton = null!;
    public Panel BulletRadioContainer = null!;

    // Legends.
    public Control TrajectoryLegend = null!, ProtectionLegend = null!, ThicknessLegend = null!;
    public TextBlock TNTExplosionLabel = null!, KineticFragmentLabel = null!, MetalJetLabel = null!, OverpressureLabel = null!;

    // Hits under the tap.
    public Control ArmorListPanel = null!, FocusPoint = null!;
    public Panel ArmorListContainer = null!, ArmorHitContainer = null!;
}
