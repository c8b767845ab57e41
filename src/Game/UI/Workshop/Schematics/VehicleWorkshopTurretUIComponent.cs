/*
 * Shows the turret schematic for a picked turret and passes its drags to the inspector as
 * parameter edits. RefreshPickedRule binds or unbinds the schematic as the selection changes, and
 * OnPropertiesSaved repaints it with the saved values. OnActivate has to come first, as it creates
 * the control that the other methods use.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Schematic of a turret's traverse and elevation limits, above their values.</summary>
public sealed class VehicleWorkshopTurretUIComponent : VehicleWorkshopUIComponent, IInspectorFeatureModule
{
    private TurretSchematicControl _schematic = null!;

    private VehicleWorkshopInspectorUIComponent Inspector => Entity.Get<VehicleWorkshopInspectorUIComponent>()!;

    public override void OnActivate() => _schematic = new TurretSchematicControl(view.InspectorTurretSchematic, view.InspectorTurretValueLabel)
    {
        onBeginDrag = () => Inspector.BeginParameterDrag(),
        onValueChanged = () => Inspector.NotifyParameterChanged(),
        onEndDrag = () => Inspector.EndParameterDrag()
    };

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_schematic.Attach, _schematic.Detach);
    }

    public void RefreshPickedRule(DIYBaseData? part, DIYUserCustomizeBaseProperty? properties)
    {
        var turret = properties as DIYUserCustomizeTurretProperty;
        // A sub-object or another edit mode hides the dials even for a turret. When this is true,
        // turret is not null, as Bind requires.
        bool isShown = turret is not null && gameMode.CurEditType.Get() == EEditType.Object && gameMode.CurPickedSubObject.Get() is null;
        SetVisible(view.InspectorTurretSchematic, isShown);
        if (isShown)
            _schematic.Bind(turret!);
        else
            _schematic.Unbind();
    }

    public void OnPropertiesSaved() => _schematic.Repaint();
}
