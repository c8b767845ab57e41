/*
 * Defines an energy shield's parameters and the skill that raises it. The configuration supplies
 * the texts and creates the skill, whose DoSkill hands the configured EnergyShieldInfo to a new
 * EnergyShieldBuff in the vehicle's container. The skill keeps no reference to that buff: it asks
 * the container whether a shield is still up.
 */
namespace Vantrel.Core;

public enum EShieldType { Box = 0, Sphere = 1, Custom = 2 }

public sealed class EnergyShieldInfo
{
    public float duration = 10;
    /// <summary>In millimetres.</summary>
    public int armor = 200;
    /// <summary>In metres, in front of the turret.</summary>
    public float distance = 15;
    public Vector3 sizeScale = Vector3.One;
    public EShieldType shieldType;
    public string customModel = "";
    public bool isCustomModelFacingForward = true;

    /// <summary>
    /// Any value other than Box and Sphere takes customModel.
    /// </summary>
    public string ModelName => shieldType switch
    {
        EShieldType.Box => "EnergyShield.prefab",
        EShieldType.Sphere => "SphereEnergyShield.prefab",
        _ => customModel
    };

    /// <summary>
    /// A box turns and a sphere does not; a custom model turns only if its flag is set. Without
    /// turning, the buff still updates the position.
    /// </summary>
    public bool TurnsWithTurret => shieldType == EShieldType.Box || shieldType == EShieldType.Custom && isCustomModelFacingForward;
}

[StoredName("Vantrel.Core.EnergyShieldSkillConfig")]
public sealed class EnergyShieldSkillConfig : AbstractPositiveSkillConfig
{
    public EnergyShieldInfo energyShieldInfo = new();

    public override Texture? GetDefaultSkillIcon() => Icons.energyShieldSkillIcon;

    public override string GetSkillDisplayName() => LocalizationManager.Get("EnergyShieldSkill");

    public override string GetSkillDescription() => LocalizationManager.Format("EnergyShieldSkillDescription", energyShieldInfo.armor, energyShieldInfo.duration);

    public override AbstractSkill GetInstance() => new EnergyShieldSkill();

    public override bool IsOfflineModeSkill() => true;
}

/// <summary>Raises an energy shield. The cooldown begins when the shield ends.</summary>
public sealed class EnergyShieldSkill : AbstractPositiveSkill<EnergyShieldSkillConfig>
{
    protected override bool TryPrepareSkillPrerequisites() => CanCoolDown();

    /// <summary>
    /// Looks for the type of buff, not for this skill's own one, so a shield from another source on
    /// the same vehicle also blocks both use and cooldown.
    /// </summary>
    protected override bool CanCoolDown() => !Vehicle.VehicleBuffContainer!.ContainsBuff<EnergyShieldBuff>();

    protected override void DoSkill() => Vehicle.VehicleBuffContainer!.AddBuff(new EnergyShieldBuff(Config.energyShieldInfo));
}
