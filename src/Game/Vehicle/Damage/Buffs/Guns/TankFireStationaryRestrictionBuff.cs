namespace Vantrel.Core;

/// <summary>A gun that fires some or all kinds of shells only when its vehicle has stood still for a while.</summary>
[StoredName("Vantrel.Core.TankFireStationaryRestrictionBuff")]
public sealed class TankFireStationaryRestrictionBuff : AbstractTankFireBuffCaster
{
    /// <summary>A slower vehicle counts as standing. In metres per second.</summary>
    public float maxStationarySpeed = 2;
    public float requiredStationaryTime = 0.5f;
    /// <summary>Whether the rule applies to all kinds of shells, not only to the listed ones.</summary>
    public bool isAnyBulletType = true;
    public List<int> bulletTypes = [];

    protected override IBuffCaster CreateWorkingBuff(TankFire gun) => new TankFireStationaryRestrictionWorkingBuff(gun, this);
}

public sealed class TankFireStationaryRestrictionWorkingBuff(TankFire gun, TankFireStationaryRestrictionBuff config) : StatusBuff, IQuarterTickBuff
{
    private BuffContainer _buffs = null!;
    private TankFireStationaryBlockFireBuff? _block;
    private float _stationaryTime;

    public override void ApplyBuff(IBuffReceiver receiver) => _buffs = receiver.GetBuffContainer()!;

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => _buffs.Drop(ref _block, interrupted: true);

    public void OnQuarterTick(float deltaTime)
    {
        if (gun.baseInitSystem?.GetRigidbody() is not { } body)
            return;

        bool applies = config.isAnyBulletType || config.bulletTypes.Contains(gun.currentBulletId);
        bool isMoving = body.Velocity.Length() >= config.maxStationarySpeed;
        _stationaryTime = applies && !isMoving ? _stationaryTime + deltaTime : 0;

        if (!applies || !isMoving && _stationaryTime >= config.requiredStationaryTime)
            _buffs.Drop(ref _block, interrupted: true);
        else if (isMoving && _block is null)
            _buffs.AddBuff(_block = new TankFireStationaryBlockFireBuff(gun));
    }
}

/// <summary>Blocks a gun from firing.</summary>
public sealed class TankFireStationaryBlockFireBuff(TankFire gun) : StatusBuff, IBuffIcon
{
    public Texture? IconSprite => GameRoot.GlobalCoreConfig.builtInIconConfig.stationaryRestrictionIcon;
    public Color IconColor => Color.White;

    public override void ApplyBuff(IBuffReceiver receiver) => gun.AttachBuff(this);

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => gun.DeAttachBuff(this);
}
