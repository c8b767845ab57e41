namespace Vantrel.Core;

/// <summary>The names are also the keys of the localised texts.</summary>
public enum EWeaponSupportVisualType { None = 0, Zozaru = 1, Custom = 9999 }

public sealed class WeaponSupportInfo
{
    public EWeaponSupportVisualType visualType;
    public string customVisualModel = "";
    public float duration = 30;
    /// <summary>Whether the drone reveals enemies that it sees: for this many seconds, and within this many metres.</summary>
    public bool isScouting;
    public float scoutSpottingDuration = 5;
    public double maxScoutingDistance = 1000;
}

[StoredName("Vantrel.Core.WeaponSupportSkillConfig")]
public sealed class WeaponSupportSkillConfig : AbstractPositiveSkillConfig
{
    public WeaponSupportInfo weaponSupportInfo = new();

    public override Texture? GetDefaultSkillIcon() => Icons.supportSkillIcon;

    public override string GetSkillDisplayName() => LocalizationManager.Get("WeaponSupportSkill");

    public override string GetSkillDescription() => LocalizationManager.Format("WeaponSupportSkillDescription", LocalizationManager.Get(weaponSupportInfo.visualType.ToString()), weaponSupportInfo.duration);

    public override AbstractSkill GetInstance() => new WeaponSupportSkill();

    public override bool IsOfflineModeSkill() => true;

    /// <summary>Asset path of the drone's model; empty without a drone.</summary>
    public string GetVisualAssetPath() => weaponSupportInfo.visualType switch
    {
        EWeaponSupportVisualType.Zozaru => "Zozaru-U-Skill.prefab",
        EWeaponSupportVisualType.Custom => weaponSupportInfo.customVisualModel,
        _ => ""
    };
}

/// <summary>Sends up a drone whose guns belong to the vehicle for a while. The cooldown begins when the drone is back.</summary>
public sealed class WeaponSupportSkill : AbstractPositiveSkill<WeaponSupportSkillConfig>
{
    private readonly WeaponSupportVisualRig _visualRig = new();
    private WeaponSupportBuff? _flight;

    protected override void StartSkillInternal(IBuffReceiver receiver, WeaponSupportSkillConfig config)
    {
        base.StartSkillInternal(receiver, config);
        _visualRig.Load(config, Vehicle).Forget("Loading a drone");
    }

    protected override void StopSkillInternal(IBuffReceiver receiver, bool isInterrupt)
    {
        base.StopSkillInternal(receiver, isInterrupt);
        receiver.GetBuffContainer()?.Drop(ref _flight, interrupted: true);
        _visualRig.Dispose();
    }

    protected override bool TryPrepareSkillPrerequisites() => _visualRig.Component is not null && CanCoolDown();

    protected override bool CanCoolDown() => _flight is null || !Vehicle.VehicleBuffContainer!.Contains(_flight);

    protected override void DoSkill() => Vehicle.VehicleBuffContainer!.AddBuff(_flight = new WeaponSupportBuff(Config.weaponSupportInfo, _visualRig));
}
