namespace Vantrel.Core;

/// <summary>The names are also the keys of the localised texts.</summary>
public enum EResupplySkillType { ResupplyAmmunition = 0, ResupplyHp = 1 }

[StoredName("Vantrel.Core.PositiveResupplySkillConfig")]
public sealed class PositiveResupplySkillConfig : AbstractPositiveSkillConfig
{
    public float radius = 15;
    public float resupplyDuration = 15;
    public EResupplySkillType resupplySkillType;

    public override Texture? GetDefaultSkillIcon() => Icons.resupplySkillIcon;

    public override string GetSkillDisplayName() => LocalizationManager.Label(LocalizationManager.Get("ResupplySkill"), LocalizationManager.Get(resupplySkillType.ToString()));

    public override string GetSkillDescription() => LocalizationManager.Format("ResupplySkillDescription", radius, resupplyDuration, LocalizationManager.Get(resupplySkillType.ToString()));

    public override AbstractSkill GetInstance() => new PositiveResupplySkill();
}

/// <summary>Resupplies all friendly vehicles within range, and the vehicle itself.</summary>
public sealed class PositiveResupplySkill : AbstractPositiveSkill<PositiveResupplySkillConfig>
{
    protected override void DoSkill()
    {
        foreach (VehicleInitSystem friend in Vehicle.GetLivingFriends().Prepend(Vehicle))
        {
            if (Vector3.Distance(friend.GetPosition(), Vehicle.GetPosition()) <= Config.radius)
                friend.VehicleBuffContainer!.AddBuff(new PositiveResupplyBuff(Config));
        }
    }
}

/// <summary>Halves the engine's power for its duration, and supplies shells or repairs at its end.</summary>
public sealed class PositiveResupplyBuff(PositiveResupplySkillConfig config) : TimedIconBuff(config.resupplyDuration)
{
    /// <summary>Property of the drive to which the buff was added. When the buff ends, an amphibious vehicle may use its other drive.</summary>
    private BuffProperty? _enginePower;

    /// <summary>
    /// Offline, the losses add up: two of these buffs, or one and a badly damaged engine, stop a vehicle. Online, any friend's client
    /// could stop it by claiming to resupply it again and again. So there the buff halves the remaining power, and only one counts.
    /// </summary>
    public override bool IsMultipleCoff => !GameDataManager.OfflineMode.Get();

    public override float CoffValue => -0.5f;

    public EResupplySkillType Kind => config.resupplySkillType;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        if (IsMultipleCoff && receiver.GetBuffContainer()!.GetAllBuffs().Any(other => other != this && other is PositiveResupplyBuff))
            return;

        _enginePower = ((receiver as VehicleInitSystem)?.vehicleComponents.vehicleController as IVehicleEngineModule)?.EnginePowerBuffedCoff;
        _enginePower?.AddBuff(this);
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        _enginePower?.RemoveBuff(this);
        if (isInterrupt || receiver is not VehicleInitSystem { vehicleComponents.battleVehiclePawn: { } pawn })
            return;

        if (config.resupplySkillType == EResupplySkillType.ResupplyAmmunition)
            pawn.SupplyAmmunition(SupplyState.Complete, 0);
        else
            pawn.SupplyHP(SupplyState.Complete, 0);
    }
}
