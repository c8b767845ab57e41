namespace Vantrel.Core;

/// <summary>Lets the loader fill the ready racks of a gun while the gun is loaded and does not fire.</summary>
public sealed class VehicleAutoCheckSupplyRackBuff(VehicleModuleAmmoHolder ammoHolder) : IBuffCaster, IQuarterTickBuff
{
    private IBuffReceiver? _receiver;

    /// <summary>Whether the loader fills the racks by himself. The player can switch this off.</summary>
    public PropValue<bool> enableAutoReload { get; } = new(true);

    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    /// <summary>Whether another client controls the vehicle, and reports how full its racks are.</summary>
    private bool IsDoneElsewhere => _receiver is BaseInitSystem { IsReplayed: false, basePawn: { } pawn } && pawn.IsRemoteControlled.Get();

    public string GetBuffDisplayName() => LocalizationManager.Get("VehicleAutoSupplyRackModuleBuff");

    public void ApplyBuff(IBuffReceiver receiver)
    {
        _receiver = receiver;
        enableAutoReload.OnValueChanged += StopWork;
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => enableAutoReload.OnValueChanged -= StopWork;

    public void OnQuarterTick(float deltaTime)
    {
        if (!enableAutoReload.Get() || IsDoneElsewhere || _receiver!.GetBuffContainer() is not { } buffs || buffs.ContainsBuff<VehicleSupplyRackBuff>() ||
            !ammoHolder.tankFire.IsReloaded())
            return;

        int ready = ammoHolder.GetCurrentReadyAmmoCount();
        if (ready >= ammoHolder.tankFire.bulletCountList.Sum() || ready >= ammoHolder.maxReadyAmmoCapacity || ammoHolder.GetRackToFill() is not { } rack)
            return;

        VehicleSupplyRackBuff work = RecycleClassManager.Get<VehicleSupplyRackBuff>();
        work.RefreshProperty(ammoHolder, rack);
        buffs.AddBuff(work);
    }

    private void StopWork(bool _, bool isEnabled)
    {
        if (!isEnabled && _receiver?.GetBuffContainer() is { } buffs && buffs.GetBuff<VehicleSupplyRackBuff>() is { } work)
            buffs.RemoveBuff(work, interrupted: true);
    }
}

/// <summary>The loader carries a shell to a ready rack. He stops when the gun is no longer loaded.</summary>
public sealed class VehicleSupplyRackBuff : TimedModuleBuff, IBuffIcon
{
    private VehicleModuleAmmoHolder? _ammoHolder;
    private InternalModule? _rack;

    public Texture? IconSprite => GameRoot.GlobalCoreConfig.builtInIconConfig.supplyRackSkillIcon;
    public Color IconColor => Color.White;
    protected override bool IsPointless => !_ammoHolder!.tankFire.IsReloaded();

    public void RefreshProperty(VehicleModuleAmmoHolder ammoHolder, InternalModule rack)
    {
        _ammoHolder = ammoHolder;
        _rack = rack;
        Duration = MaxDuration = rack.GetReadyRackReloadTime();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _ammoHolder = null;
        _rack = null;
    }

    protected override void Complete(IBuffReceiver receiver)
    {
        if (_ammoHolder!.GetCurrentReadyAmmoCount() <= 0)
            _ammoHolder.HasShellInBreech = true;
        InternalModuleComponent rack = _rack!.Component!;
        rack.ReadyAmmoCount = Math.Min(rack.ReadyAmmoCount + 1, rack.TotalAmmoCount);
        _ammoHolder.SpreadShells();
    }
}

/// <summary>Changes a gun's reload time, depending on the rack from which the gun is loaded.</summary>
public sealed class TankFireAmmoSupplyReloadBuff(TankFire tankFire, float coffValue) : IBuffCaster
{
    public TankFire TankFire => tankFire;
    public bool IsMultipleCoff => true;
    public bool IsZeroBuff => false;
    public float CoffValue => coffValue;
    public float ConstValue => 0;

    public string GetBuffDisplayName() => LocalizationManager.Get("TankFireReloadBuff");
    public void ApplyBuff(IBuffReceiver receiver) => tankFire.ReloadSpeedBuffedCoff.AddBuff(this);
    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => tankFire.ReloadSpeedBuffedCoff.RemoveBuff(this);
}
