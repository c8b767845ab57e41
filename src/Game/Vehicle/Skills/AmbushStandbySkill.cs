namespace Vantrel.Core;

[StoredName("Vantrel.Core.AmbushStandbySkillConfig")]
public sealed class AmbushStandbySkillConfig : AbstractPassiveSkillConfig
{
    /// <summary>Buffs for a unit in ambush.</summary>
    public SerializableBuffCasterRef[] stationaryBuffRefs = [];
    /// <summary>A unit is in ambush if it moves less than the given distance in metres for this many seconds.</summary>
    public float durationForStationary = 10;
    public float stationaryDistanceThreshold = 0.2f;

    public override Texture? GetDefaultSkillIcon() => Icons.ambushSkillIcon;

    public override string GetSkillDisplayName() => LocalizationManager.Get("AmbushStandby");

    public override string GetSkillDescription() => LocalizationManager.Format("AmbushStandbyDescription", durationForStationary.ToString("F1"), LocalizationManager.List(
        stationaryBuffRefs.Select(static reference => reference.TryGetStatic(out SerializableBuffCaster? buff) ? buff.GetBuffDisplayName() : "")));

    public override AbstractSkill GetInstance() => new AmbushStandbySkill();

    public override bool TryRegisterSkill(IBuffReceiver? receiver) => receiver is BaseInitSystem;
}

/// <summary>Adds buffs after the unit has stood still, until it moves.</summary>
public sealed class AmbushStandbySkill : AbstractPassiveSkill<AmbushStandbySkillConfig>, IQuarterTickSkill
{
    private readonly List<IBuffCaster> _stationaryBuffs = [];
    private BaseInitSystem _unit = null!;
    /// <summary>
    /// The point from which the unit's movement is measured. It changes only
    /// when the unit is too far away from it, so that slow movements add up.
    /// </summary>
    private Vector3 _anchor;
    private float _stationaryTime;
    private AmbushStandbyStatus? _status;

    public void OnQuarterTick(float deltaTime)
    {
        Vector3 position = _unit.GetPosition();
        if (Vector3.Distance(position, _anchor) >= Config.stationaryDistanceThreshold)
        {
            (_anchor, _stationaryTime) = (position, 0);
            EndAmbush();
        }
        else if ((_stationaryTime += deltaTime) >= Config.durationForStationary && _status is null)
        {
            _stationaryBuffs.ForEach(_unit.VehicleBuffContainer!.AddBuff);
            _unit.VehicleBuffContainer.AddBuff(_status = new AmbushStandbyStatus());
        }
    }

    protected override void StartSkillInternal(IBuffReceiver receiver, AmbushStandbySkillConfig config)
    {
        base.StartSkillInternal(receiver, config);
        _unit = (BaseInitSystem)receiver;
        foreach (SerializableBuffCasterRef reference in config.stationaryBuffRefs)
        {
            if (reference.TryGetInstance(out SerializableBuffCaster? buff))
                _stationaryBuffs.Add(buff);
        }
    }

    protected override void StopSkillInternal(IBuffReceiver receiver, bool isInterrupt)
    {
        base.StopSkillInternal(receiver, isInterrupt);
        EndAmbush();
    }

    private void EndAmbush()
    {
        if (_status is null)
            return;

        BuffContainer buffs = _unit.VehicleBuffContainer!;
        foreach (IBuffCaster buff in _stationaryBuffs.Where(buffs.Contains))
            buffs.RemoveBuff(buff, interrupted: false);
        buffs.Drop(ref _status, interrupted: false);
    }
}

/// <summary>Shows that the unit is in ambush.</summary>
public sealed class AmbushStandbyStatus : StatusBuff, IBuffIcon
{
    public Texture? IconSprite => GameRoot.GlobalCoreConfig.builtInIconConfig.ambushSkillIcon;
    public Color IconColor => Color.White;
}
