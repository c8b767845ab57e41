/*
 * Describes a turret part and builds the parameters that a placed turret works with.
 * GetTurretParam makes the base copy, from which CreateOwnProperty takes the player's starting
 * values and GetTurretParameter the placed turret's settings, so both begin with the same
 * defaults. GetTurretParameter then lays the player's changes over the copy and takes the aiming
 * mode from the rule of a second part.
 */
namespace Vantrel.Core.Data;

[StoredName("DIYTurretData")]
public sealed class DIYTurretData : DIYBaseData, ITurretParamProvider
{
    public VehicleObjectTransformData MainCameraFollowTarget;
    public VehicleObjectTransformData MainCameraGunner;
    public int viewRange = 360;

    /// <summary>If set, it replaces the turret parameters below.</summary>
    public SharedTurretData? sharedTurretData;
    public bool IsConvexCollider = true;
    public TurretParameter turretParameter = new();

    public bool noSharedTurretData => sharedTurretData is null;

    public override DIYDataEnum GetDataType() => DIYDataEnum.Turret;

    /// <summary>Includes an additional slot one metre above the turret's origin.</summary>
    public override DIYSlotInfo[] GetSlotInfos() => [.. slotInfos, new DIYSlotInfo { position = Vector3.UnitY }];

    public TurretParameter GetTurretParam()
    {
        // The clone must come before the write to the module speeds below. Without it the write
        // would go to the stored record, which several turrets may share.
        TurretParameter turret = (sharedTurretData?.turretParameter ?? turretParameter).Clone();

        // Without separate speeds for the module mode, begin with the normal ones.
        if (!turret.moduleData.hasOverride)
            (turret.moduleData.turretDegreesPerSecond, turret.moduleData.gunDegreesPerSecond) = (turret.turretDegreesPerSecond, turret.gunDegreesPerSecond);
        return turret;
    }

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        TurretParameter turret = GetTurretParam();
        var values = new DIYUserCustomizeTurretProperty();
        values.maxTurretAngle.SetValue(turret.maxTurretAngle);
        values.UpMaxDegree.SetValue(turret.UpMaxDegree);
        values.DownMaxDegree.SetValue(turret.DownMaxDegree);
        values.turretDegreesPerSecond.SetValue(turret.turretDegreesPerSecond);
        values.gunDegreesPerSecond.SetValue(turret.gunDegreesPerSecond);
        values.isVerticalStabilizer.SetValue(turret.isVerticalStabilizer);
        values.isHorizontalStabilizer.SetValue(turret.isHorizontalStabilizer);
        // If the part has no override, GetTurretParam has already set the module speeds to the
        // normal ones, so a player who switches the override on starts from those.
        values.isModuleOverride.SetValue(turret.moduleData.hasOverride);
        values.moduleTurretDegreesPerSecond.SetValue(turret.moduleData.turretDegreesPerSecond);
        values.moduleGunDegreesPerSecond.SetValue(turret.moduleData.gunDegreesPerSecond);
        return values;
    }

    /// <summary>The parameters of the placed turret, with the player's changes. The result is a copy.</summary>
    /// <param name="turretRule">Rule of the turret.</param>
    /// <param name="turretActionRule">The rule of the part that gives the turret a special aiming mode, if there is one.</param>
    public TurretParameter GetTurretParameter(DIYUserDefined.Rule turretRule, DIYUserDefined.Rule? turretActionRule)
    {
        TurretParameter turret = GetTurretParam();
        // Without turret properties in the rule the part's values stay as they are.
        if (Properties<DIYUserCustomizeTurretProperty>(turretRule) is { } own)
            Apply(own, turret);
        // No rule keeps the action of the part's own parameters. A given rule replaces it, even
        // with null if it yields no action.
        if (turretActionRule is not null)
            turret.actionData = GetTurretActionData(turretActionRule);
        return turret;
    }

    /// <summary>
    /// Null if the rule has no such properties or the chosen type is not one of the three below.
    /// Values are read for the chosen type alone, so a distance entered for artillery has no effect
    /// on a hydraulic turret.
    /// </summary>
    public static TurretActionData? GetTurretActionData(DIYUserDefined.Rule turretActionRule) =>
        Properties<DIYUserCustomizeTurretActionProperty>(turretActionRule) is not { } own ? null : own.turretActionType.GetValue() switch
        {
            ETurretActionType.TankDestroyerType => new TDTurretAction(),
            ETurretActionType.ArtilleryType => new SPGTurretAction { maxDistance = own.artilleryMaxDistance.GetValue() },
            ETurretActionType.HydraulicType => new StrvTurretAction
            {
                attackModeMaxSpeedBuff = own.hydraulicAttackModeMaxSpeedBuff.GetValue(),
                attackModeMinSpeedBuff = own.hydraulicAttackModeMinSpeedBuff.GetValue(),
                attackModeReloadSpeedBuff = own.hydraulicAttackModeReloadSpeedBuff.GetValue(),
                attackingSuspension = own.hydraulicAttackingSuspension.GetValue(),
                wheelElevateClamp = own.hydraulicWheelElevateClamp.GetValue(),
                maxElevateAnglePerSecond = own.hydraulicMaxElevateAnglePerSecond.GetValue()
            },
            _ => null
        };

    public static bool IsTurretVisible(DIYUserDefined.Rule rule) => Properties<DIYUserCustomizeTurretProperty>(rule)?.turretVisiblity.GetValue() ?? true;

    /// <summary>Hides the turret, if the player has chosen that. In a unit, hidden renderers are removed.</summary>
    public static void SetTurretVisiblity(DIYUserDefined.Rule rule, IEnumerable<MeshRenderer> renderers, bool isBindComponents) =>
        PartVisibility.Apply(renderers, IsTurretVisible(rule), isBindComponents);

    /// <summary>
    /// Writes into the given parameters, so the caller must pass a copy.
    /// </summary>
    private static void Apply(DIYUserCustomizeTurretProperty own, TurretParameter turret)
    {
        // Fallback for both axes, for parts that bring no stabilizer values of their own.
        const float stabilizerSpeed = 120;

        // The inspector has one angle for both sides, at first the larger one. If the player changes it, it applies to both.
        float widest = turret.maxTurretAngle;
        Apply(own.maxTurretAngle, ref turret.maxTurretAngle);
        // Can clear the flag but not set it. For a turret with 60 degrees on one side and 90 on
        // the other, the angle starts at 90: left at 90, the two sides stay different; set to 45,
        // the flag is cleared and 45 applies to both.
        turret.isNonSymmetricTurret &= turret.maxTurretAngle == widest;
        Apply(own.UpMaxDegree, ref turret.UpMaxDegree);
        Apply(own.DownMaxDegree, ref turret.DownMaxDegree);
        Apply(own.turretDegreesPerSecond, ref turret.turretDegreesPerSecond);
        Apply(own.gunDegreesPerSecond, ref turret.gunDegreesPerSecond);

        turret.isVerticalStabilizer = own.isVerticalStabilizer.GetValue();
        // A speed of 0 means that the part has no values for this axis, and a stabilizer switched
        // on by the player would not move. It then gets 120 and angles of 1.5 both ways. A part
        // with a speed keeps its own speed and angles.
        if (turret.isVerticalStabilizer && turret.verticalStabilizerSpeed == 0)
        {
            turret.verticalStabilizerSpeed = stabilizerSpeed;
            turret.verticalStabilizerElevationAngle = turret.verticalStabilizerDepressionAngle = 1.5f;
        }

        turret.isHorizontalStabilizer = own.isHorizontalStabilizer.GetValue();
        // The angle is tested here, not the speed. At angle 0 both values are filled in, and a
        // speed that the part may have gives way to 120.
        if (turret.isHorizontalStabilizer && turret.horizontalStabilizerAngle == 0)
        {
            turret.horizontalStabilizerSpeed = stabilizerSpeed;
            turret.horizontalStabilizerAngle = 3;
        }

        // The module speeds were set in GetTurretParam, before the changes above. If the player
        // raises a normal speed from 30 to 40, a module speed copied from it stays at 30 unless it
        // is changed itself. Switching the override off clears the flag and leaves the speeds
        // alone.
        turret.moduleData.hasOverride = own.isModuleOverride.GetValue();
        if (turret.moduleData.hasOverride)
        {
            Apply(own.moduleTurretDegreesPerSecond, ref turret.moduleData.turretDegreesPerSecond);
            Apply(own.moduleGunDegreesPerSecond, ref turret.moduleData.gunDegreesPerSecond);
        }
    }
}
