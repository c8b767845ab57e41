/*
 * Writes the values of a design's rule onto the model of one part per call of Apply: first plates
 * and slot covers, then internal modules, then what depends on the kind of model. The whole array
 * of bindings is needed as well, because a cover depends on the other parts attached to the same
 * parent. With isBindComponents false, dumps are previewed; with true, rotators get their
 * component instead. Both loops restore a plate or module before they write to it, so Apply can be
 * repeated after the rule has changed.
 */
namespace Vantrel.Core;

/// <summary>Applies the player's values to the plates, modules and points of a part.</summary>
internal sealed class PartPropertyApplier(DIYRuntimeBindingData[] bindings, bool isBindComponents)
{
    /// <summary>
    /// The reference must be set beforehand, since it is used without a null check; a rotator needs
    /// its instanceObject too.
    /// </summary>
    public void Apply(DIYRuntimeBindingData binding)
    {
        ApplyPlates(binding);
        ApplyModules(binding);
        DIYUserDefined.Rule rule = binding.rule;
        switch (binding.reference)
        {
            case DIYGunReference gun:
                // Without custom values, both setters still get a zero offset, so that one from an
                // earlier call does not remain.
                rule.GetCustomProperties(out DIYUserCustomizeGunProperty? gunValues);
                gun.SetFFPointOffset(gunValues?.ffPointOffset.GetValue().ToVector3() ?? default);
                gun.SetFireEffectPointOffset(gunValues?.fireEffectPointOffset.GetValue().ToVector3() ?? default);
                if (!isBindComponents)
                    gun.PreviewDumps(gunValues?.isCustomizePoints.GetValue() ?? false);
                break;
            case DIYTurretReference turret:
                rule.GetCustomProperties(out DIYUserCustomizeTurretProperty? turretValues);
                turret.SetCameraFollowTargetOffset(turretValues?.followPointOffset.GetValue().ToVector3() ?? default);
                DIYTurretData.SetTurretVisiblity(rule, turret.renderers, isBindComponents);
                if (!isBindComponents)
                    turret.PreviewDumps(turretValues?.isCustomizePoints.GetValue() ?? false);
                break;
            case DIYHullReference hull:
                DIYHullData.SetHullVisiblity(rule, hull.renderers, isBindComponents);
                break;
            // The guard belongs to the case: while components are bound, a trailer or an item gets
            // nothing from this switch.
            case DIYTrailerReference trailer when !isBindComponents:
                trailer.PreviewDumps();
                break;
            case DIYItemReference item when !isBindComponents:
                item.PreviewDumps();
                break;
        }

        // This tests the data and not the reference, so it applies whichever case ran above.
        if (binding.baseData is DIYRotatorData rotator && isBindComponents)
            Rotate(binding, rotator);
    }

    private void ApplyPlates(DIYRuntimeBindingData binding)
    {
        (DIYBaseReference reference, DIYBaseData data, DIYUserDefined.Rule rule) = (binding.reference!, binding.baseData, binding.rule);
        // One setting switches all plates of the part. Armour is written even to plates that are
        // switched off.
        bool isOn = data.GetIsHitBoxEnabled(rule);
        for (int i = 0; i < reference.HitBoxs.Length; i++)
        {
            HitBox plate = reference.HitBoxs[i];
            // The lines below write only what the rule provides. If plate 2 was given 80 armour
            // earlier and the rule no longer says so, skipping the restore would leave it at 80.
            reference.RestorePlate(i);
            plate.Object.Active = isOn;
            if (data.TryGetHitBoxArmor(rule, i, out int armor))
                plate.Armor = armor;
            if (data.TryGetHitBoxIsOverrideAntiHeatArmor(rule, i, out bool isOverride))
                plate.IsOverrideAntiHEATArmor = isOverride;
            if (data.TryGetHitBoxAntiHeatArmor(rule, i, out int antiHeat))
                plate.AntiHEATArmor = antiHeat;
        }

        // A cover disappears only under the item that fits it. With a cover at slot 1, the fitting
        // item in slot 1 hides it; another item there, or the fitting one in slot 2, does not.
        // GUIDs are compared here instead of binding.parent, so this works before the parts are
        // attached to each other.
        foreach (DIYSlotCover cover in reference.slotCovers)
            cover.Object.Active = isOn && !Array.Exists(bindings, other => other.rule.parentRuleGuid == rule.ruleGuid && other.rule.targetSlotIndex == cover.slot && other.rule.itemGuid == cover.fittingItemGuid);
    }

    private static void ApplyModules(DIYRuntimeBindingData binding)
    {
        (DIYBaseReference reference, DIYBaseData data, DIYUserDefined.Rule rule) = (binding.reference!, binding.baseData, binding.rule);
        for (int i = 0; i < reference.InternalModules.Length; i++)
        {
            InternalModule module = reference.InternalModules[i];
            // As with plates, restore before writing. The index must be the module's place in
            // InternalModules, since the rule's values are looked up by it.
            reference.RestoreModule(i);
            module.Object.Active = data.GetIsInternalModuleEnabled(rule, i);
            if (data.TryGetModulePosition(rule, i, out Vector3 position))
                reference.SetModulePositionOffset(i, position);
            if (data.TryGetModuleEulerAngles(rule, i, out Vector3 angles))
                reference.SetModuleEulerAnglesOffset(i, angles);
            if (data.TryGetModuleHitPoint(rule, i, out int hitPoint))
                module.HitPoint = hitPoint;
            if (data.TryGetModuleArmor(rule, i, out int armor))
                module.internalArmor = armor;
            // The override flag must be present and true before the type is even looked up, so a
            // type stored with its flag off has no effect. Crew roles and rack values follow the
            // same pattern.
            if (data.TryGetIsOverrideModuleType(rule, i, out bool isOtherType) && isOtherType && data.TryGetOverrideModuleType(rule, i, out EInternalModuleType type))
                module.moduleType = type;
            if (data.TryGetIsOverrideCrewTypes(rule, i, out bool isOtherCrew) && isOtherCrew && data.TryGetOverrideCrewTypes(rule, i, out ECrewType[] roles))
                SetRoles(module, roles);
            if (data.TryGetIsOverrideRack(rule, i, out bool isOtherRack) && isOtherRack)
                ApplyRack(data, rule, i, module);
        }
    }

    /// <summary>
    /// Assigns all five flags, so a role that is not listed is taken away. One module can hold
    /// several roles, and an empty array leaves it with none of them.
    /// </summary>
    private static void SetRoles(InternalModule module, ECrewType[] roles)
    {
        module.isCommander = roles.Contains(ECrewType.Commander);
        module.isDriver = roles.Contains(ECrewType.Driver);
        module.isGunner = roles.Contains(ECrewType.Gunner);
        module.isRadioer = roles.Contains(ECrewType.Radioman);
        module.isReloader = roles.Contains(ECrewType.Reloader);
    }

    private static void ApplyRack(DIYBaseData data, DIYUserDefined.Rule rule, int index, InternalModule rack)
    {
        if (data.TryGetMaxAmmoCapacity(rule, index, out int capacity))
            rack.maxAmmoCapacity = capacity;
        // A custom time counts together with its flag, so both are set at once, or neither is
        // touched when the rule has no value.
        if (data.TryGetRackInUseReloadTimeCoff(rule, index, out float coff))
            (rack.isCustomAmmoRackInUseReloadTimeCoff, rack.customAmmoRackInUseReloadTimeCoff) = (true, coff);
        if (data.TryGetIsReadyRack(rule, index, out bool isReady))
            rack.isReadyRack = isReady;
        if (data.TryGetReadyRackReloadTime(rule, index, out float seconds))
            (rack.isCustomReadyRackReloadTime, rack.customReadyRackReloadTime) = (true, seconds);
    }

    private static void Rotate(DIYRuntimeBindingData binding, DIYRotatorData data)
    {
        SceneObject part = binding.instanceObject!;
        // Reuse a rotator that is already there, or a second call would add another one to the
        // same part.
        RotatorComponent rotator = part.Get<RotatorComponent>() ?? part.Add<RotatorComponent>();
        // The cast carries over only the number, so the axis in the data must be numbered like
        // RotatorComponent.Axis.
        rotator.rotateAxis = (RotatorComponent.Axis)data.rotateAxis;
        rotator.rotateSpeed = data.GetRotateSpeed(binding.rule);
    }
}
