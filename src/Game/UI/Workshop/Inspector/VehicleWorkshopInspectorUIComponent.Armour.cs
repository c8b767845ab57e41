/*
 * Draws the rows for a single plate or module inside the selected part, depending on the focus.
 * Both kinds are prepared alike: the part's array of properties is brought to the length of the
 * model's array, gaps are filled, and the model's own values are mapped as defaults before the
 * rows are drawn. The index links an item of the model to its stored properties and, for crew, to
 * its role switches, so these must stay in the same order.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// A single plate or module of a part. While its switch is off, a value stays at the part's default.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    /// <summary>Draws the plate or module that is chosen inside the part, if any.</summary>
    private void DrawModuleManagement()
    {
        if (SubFocus is not { Index: >= 0 } inside || gameMode.GetBinding(inside.RuleGuid)?.reference is not { } model)
            return;

        // The index is checked against the model and not against the stored properties, as their
        // array may still be missing or shorter until the draw method resizes it.
        if (inside.Kind == EVehicleSubObject.HitBox && inside.Index < model.HitBoxs.Length)
            DrawHitBox(model, inside.Index);
        else if (inside.Kind == EVehicleSubObject.Module && inside.Index < model.InternalModules.Length)
            DrawModule(model, inside.Index);
    }

    private void DrawHitBox(DIYBaseReference model, int index)
    {
        HitBox[] plates = model.HitBoxs;
        // Array.Resize also creates a missing array, keeps existing entries and cuts off surplus
        // ones. With two stored entries and five plates, indexes 2 to 4 are null at first and are
        // filled by the loop. The loop covers all plates and not only the chosen one, so that no
        // null entry stays in the part's properties.
        Array.Resize(ref _properties!.hitBoxProperties, plates.Length);
        for (int i = 0; i < plates.Length; i++)
            (_properties.hitBoxProperties[i] ??= new HitBoxProperty()).CheckValid(plates[i]);

        HitBoxProperty own = _properties.hitBoxProperties[index];
        MapDefaultFields(own, model.GetOwnPlate(index));

        SceneObject plate = plates[index].Object;
        DrawButton($"{index + 1} {PieceNames.Of(plates[index])}", LocalizationManager.Get("Focus"), () => gameMode.FocusItem(plate));
        DrawToggleableField("hitBoxArmor", own.armor!);
        DrawSwitchField("hitBoxIsOverrideAntiHEATArmor", own.isOverrideAntiHEATArmor!);
        if (own.isOverrideAntiHEATArmor!.isEnabled)
            DrawToggleableField("hitBoxAntiHEATArmor", own.antiHEATArmor!);
    }

    private void DrawModule(DIYBaseReference model, int index)
    {
        InternalModule[] modules = model.InternalModules;
        // Prepared like the plates, so that afterwards there is exactly one entry for each module.
        Array.Resize(ref _properties!.internalModuleProperties, modules.Length);
        for (int i = 0; i < modules.Length; i++)
            (_properties.internalModuleProperties[i] ??= new InternalModuleProperty()).CheckValid(modules[i]);

        (InternalModule module, InternalModuleProperty own) = (modules[index], _properties.internalModuleProperties[index]);
        InternalModuleProperty fallback = model.GetOwnModule(index);
        MapDefaultFields(own, fallback);

        DrawButton($"{index + 1} {module.GetDisplayName()}", LocalizationManager.Get("Focus"), () => gameMode.FocusItem(module.Object));
        DrawSwitchField("HideModule", own.hidden!);
        // A hidden module shows nothing but its switch. Its other values are kept and appear again
        // once it is no longer hidden.
        if (own.hidden!.isEnabled)
            return;

        DrawToggleableField("moduleHitPoint", own.hitPoint!);
        DrawToggleableField("moduleArmor", own.armor!);
        DrawVectorProperty("Position", own.position!);
        DrawVectorProperty("Rotation", own.eulerAngles!);
        DrawSwitchField("isOverrideModuleType", own.isOverrideModuleType!);
        // Needs a refresh on change, as the chosen type decides which rows follow below.
        if (own.isOverrideModuleType!.isEnabled)
            DrawEnumListField("moduleType", own.overrideModuleType!, ModuleEnum, refreshOnChanged: true, hasSwitch: false);

        // The overriding type counts only while its switch is on; otherwise the model's own type
        // does. A crew member overridden as AmmoShell therefore gets the rows of a rack and not
        // those for roles.
        switch ((own.isOverrideModuleType.isEnabled ? own : fallback).overrideModuleType!.GetValue())
        {
            case EInternalModuleType.Crew: DrawCrewProperties(index, own); break;
            case EInternalModuleType.AmmoShell: DrawAmmoRackProperties(own, fallback); break;
        }
    }

    /// <summary>Draws the settings for the roles of a crew member. Saving writes the switches back into the list of roles.</summary>
    private void DrawCrewProperties(int index, InternalModuleProperty own)
    {
        DrawSwitchField("isOverrideCrewTypes", own.isOverrideCrewTypes!);
        // The role switches are created when a module is first drawn and then reused under its
        // index, so later draws work with the same objects.
        if (!_inspectorProperty.crewProperties.TryGetValue(index, out VehicleDIYCrewProperty? roles))
            _inspectorProperty.crewProperties.Add(index, roles = new VehicleDIYCrewProperty());

        (string Label, ToggleProperty Switch, ECrewType Role)[] rows =
        [
            ("Commander", roles.commander, ECrewType.Commander), ("Driver", roles.driver, ECrewType.Driver), ("Gunner", roles.gunner, ECrewType.Gunner),
            ("Radioer", roles.radioman, ECrewType.Radioman), ("Reloader", roles.reloader, ECrewType.Reloader)
        ];
        foreach ((string label, ToggleProperty role, ECrewType type) in rows)
        {
            // Set from the stored list on each draw, even while the override is off and the rows
            // are not shown, so that the switches agree with the list before a save reads them.
            role.SetValue(own.overrideCrewTypes.Contains(type));
            if (own.isOverrideCrewTypes!.isEnabled)
                DrawSwitchField(label, role);
        }
    }

    /// <summary>Draws the settings of an ammunition rack. Any rack can be turned into a ready rack, but not the other way round.</summary>
    private void DrawAmmoRackProperties(InternalModuleProperty own, InternalModuleProperty fallback)
    {
        DrawSwitchField("isOverrideRack", own.isOverrideRack!);
        if (!own.isOverrideRack!.isEnabled)
            return;

        DrawToggleableField("maxAmmoCapacity", own.maxAmmoCapacity!);
        DrawToggleableField("rackInUseReloadTimeCoff", own.rackInUseReloadTimeCoff!);
        // The row for the reload time depends on this switch, so the rows must be redrawn when it
        // changes.
        own.isReadyRack!.refreshOnChanged = true;
        // A rack that is ready by default gets no switch, as it cannot be turned back, but the
        // second condition still shows its reload time.
        if (!fallback.isReadyRack!.isEnabled)
            DrawSwitchField("isReadyRack", own.isReadyRack);
        if (own.isReadyRack.isEnabled || fallback.isReadyRack.isEnabled)
            DrawToggleableField("readyRackReloadTime", own.readyRackReloadTime!);
    }
}
