namespace Vantrel.Core;

/// <summary>The names are also the keys of their texts.</summary>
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

/// <summary>Supplies all friends near by, and the vehicle itself.</summary>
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

/// <summary>Half the engine's power while it lasts; shells or repairs at its end.</summary>
public sealed class PositiveResupplyBuff(PositiveResupplySkillConfig config) : TimedIconBuff(config.resupplyDuration)
{
    /// <summary>Of the drive that it was put on. An amphibian may have changed to the other one by the end.</summary>
    private BuffProperty? _enginePower;

    /// <summary>
    /// Two supplies, or one and a damaged engine, stop a vehicle. Not online: there any friend's game can say that it supplies it, again
    /// and again. So it leaves half of what power there is, and only one of them counts.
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
