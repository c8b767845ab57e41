/*
 * Assembles the garage screen from child components that share one view and find each other
 * through Entity.Get. It names the document, the order and the view type, and OnActivate adds the
 * parts.
 */
namespace Vantrel.Core;

/// <summary>The screen over the garage. It is built anew at each visit.</summary>
public sealed class GarageXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "garage_ui.udoc";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(GaragePanel_ViewBinding);

    public override void OnActivate()
    {
        // Required by GarageVehicleDataXmlComponent, whose Update reads this component without a
        // null check.
        AddChild<GarageMainXmlComponent>();
        AddChild<GarageProfileXmlComponent>();
        AddChild<GarageCrewXmlComponent>();
        AddChild<GarageMenuXmlComponent>();
        AddChild<GarageNavMenuXmlComponent>();
        AddChild<GarageModBannerXmlComponent>();
        AddChild<GarageVehicleXmlComponent>();
        AddChild<GarageVehicleListXmlComponent>();
        AddChild<GarageOverrideXmlComponent>();
        AddChild<GarageCollectionXmlComponent>();
        AddChild<GarageVehicleBanXmlComponent>();
        AddChild<GarageVehiclePerfXmlComponent>();
        AddChild<GarageVehicleDataXmlComponent>();
        // Online parts are added only if a layer has been registered by then; otherwise the screen
        // does without them.
        IOnlineLayer.Registered?.AddGarageParts(this);
    }
}

/// <summary>A part of the garage's screen.</summary>
public abstract class GarageXmlComponent : UIChildComponent<GarageXmlCtrl, GaragePanel_ViewBinding>;
