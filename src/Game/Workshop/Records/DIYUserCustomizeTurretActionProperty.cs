/*
 * Holds the special aiming mode of a turret, together with the settings of the artillery and
 * hydraulic modes. The values of both modes exist side by side; turretActionType only decides
 * which of them GetEditableFields names. SetPropertyInfos bounds the numbers of both modes
 * whatever the choice is, so a switch of the mode needs no new bounds.
 */
namespace Vantrel.Core.Data;

/// <summary>Special aiming modes of a turret.</summary>
public enum ETurretActionType { None = 0, TankDestroyerType = 1, ArtilleryType = 2, HydraulicType = 3 }

public sealed class DIYUserCustomizeTurretActionProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty turretActionTitleLabel = new("TurretActionLabel", true);
    public DisplayContentLabelProperty turretActionHelpLabel = new("TurretActionHelpLabel", true);
    public EnumProperty<ETurretActionType> turretActionType = new(ETurretActionType.None);
    public IntClampToggleableProperty artilleryMaxDistance = new(450);

    /// <summary>Relative changes while the suspension is in attack mode: -0.75 takes three quarters away.</summary>
    public FloatClampToggleableProperty hydraulicAttackModeMaxSpeedBuff = new(-0.75f);
    public FloatClampToggleableProperty hydraulicAttackModeMinSpeedBuff = new(-0.75f);
    public FloatClampToggleableProperty hydraulicAttackModeReloadSpeedBuff = new(-0.25f);
    public FloatClampToggleableProperty hydraulicAttackingSuspension = new(0.5f);
    public FloatClampToggleableProperty hydraulicWheelElevateClamp = new(0.45f);
    public FloatClampToggleableProperty hydraulicMaxElevateAnglePerSecond = new(0.1f);

    public override bool IgnoresToggles => true;

    /// <summary>
    /// Starts a new list instead of extending the one of the base class, so the base's names are
    /// not added. The mode decides what follows the three fixed names: None and TankDestroyerType
    /// give 3 names, ArtilleryType 4 and HydraulicType 9, while isAllFields gives all 10.
    /// </summary>
    public override List<string> GetEditableFields(bool isAllFields)
    {
        ETurretActionType type = turretActionType.GetValue();
        List<string> fields = [nameof(turretActionTitleLabel), nameof(turretActionHelpLabel), nameof(turretActionType)];
        if (isAllFields || type == ETurretActionType.ArtilleryType)
            fields.Add(nameof(artilleryMaxDistance));
        if (isAllFields || type == ETurretActionType.HydraulicType)
        {
            fields.AddRange([
                nameof(hydraulicAttackModeMaxSpeedBuff), nameof(hydraulicAttackModeMinSpeedBuff), nameof(hydraulicAttackModeReloadSpeedBuff),
                nameof(hydraulicAttackingSuspension), nameof(hydraulicWheelElevateClamp), nameof(hydraulicMaxElevateAnglePerSecond)
            ]);
        }

        return fields;
    }

    public override void SetPropertyInfos()
    {
        base.SetPropertyInfos();
        artilleryMaxDistance.SetRange(10, 5000, false);
        // The changes are relative, so -0.9 leaves a tenth of the normal value, and 1 doubles it.
        foreach (FloatClampToggleableProperty buff in new[] { hydraulicAttackModeMaxSpeedBuff, hydraulicAttackModeMinSpeedBuff, hydraulicAttackModeReloadSpeedBuff })
            buff.SetRange(-0.9f, 1);
        hydraulicAttackingSuspension.SetRange(0.1f, 1);
        hydraulicWheelElevateClamp.SetRange(0.1f, 1);
        hydraulicMaxElevateAnglePerSecond.SetRange(0.01f, 5);
    }
}
