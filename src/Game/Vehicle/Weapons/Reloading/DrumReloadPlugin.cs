namespace Vantrel.Core;

/// <summary>A drum that is filled shell by shell while the gun is silent. It can fire as soon as one shell is loaded.</summary>
public sealed class DrumReloadPlugin : BaseReloadPlugin
{
    /// <summary>Maximum number of slots in a replay, which stores one bit for each.</summary>
    private const int ReplaySlots = 31;

    private readonly TankFireParameter.DrumFire _drum;

    /// <summary>Number of full slots. They are filled from the first one on, and emptied from the last full one.</summary>
    private int _loaded;
    private float _slotTime;
    private ReloadTimer _pause;

    public DrumReloadPlugin(IReloadContext ctx, TankFireParameter.DrumFire drum) : base(ctx)
    {
        _drum = drum;
        if (drum.reloadTime.Count > 0)
            _slotTime = FirstReloadTime(GetDrumSlotReloadTime(0));
    }

    /// <summary>Raised with the gun for every shell loaded into the drum.</summary>
    public StableEvent<IBaseFireSystem> OnDrumReloaded { get; } = new();

    private bool IsFull => _loaded >= _drum.reloadTime.Count;
    private float ShotDuration => ctx.GetReloadSpeedBuffedValue(_drum.fireDuration);

    /// <summary>The last full slot; -1 if all are empty.</summary>
    public int GetDrumActiveID() => _loaded - 1;

    public float GetDrumSlotReloadTime(int slot) => ctx.GetReloadSpeedBuffedValue(_drum.reloadTime[slot]);

    /// <summary>Progress of the slot that is being filled, and of the pause between two shots.</summary>
    public (float Slot, float Pause) GetDrumFillAmount() => (IsFull ? 1 : _slotTime / GetDrumSlotReloadTime(_loaded), _pause.Share(ShotDuration));

    /// <summary>Seconds until the next slot is full, and until the next shot.</summary>
    public (float Slot, float Pause) GetDrumReloadTime() => (IsFull ? 0 : GetDrumSlotReloadTime(_loaded) - _slotTime, _pause.Left(ShotDuration));

    public override bool IsReloaded() => _loaded > 0 && _pause.IsDone;
    public override float GetReloadProgress() => IsReloaded() ? 1 : _loaded > 0 ? GetDrumFillAmount().Pause : GetDrumFillAmount().Slot;
    public override float GetReloadLeftTime() => _loaded > 0 ? GetDrumReloadTime().Pause : GetDrumReloadTime().Slot;

    public override void TickReload()
    {
        _pause.Advance(ctx.GetBuffedDeltaTime(), ShotDuration);
        if (IsFull)
            return;

        _slotTime += ctx.GetBuffedDeltaTime();
        if (_slotTime < GetDrumSlotReloadTime(_loaded))
            return;

        _loaded++;
        _slotTime = 0;
        OnDrumReloaded.Invoke(ctx);
    }

    public override void OnPostFire()
    {
        ctx.ConsumeBullet();
        _loaded = Math.Max(_loaded - 1, 0);
        _slotTime = 0;
        _pause.Restart(ShotDuration);
        ctx.CheckBulletCount();
    }

    public override void ResetReload()
    {
        _loaded = 0;
        _slotTime = 0;
        _pause = default;
    }

    public override int GetReplayState() => (int)((1L << Math.Min(_loaded, ReplaySlots)) - 1);

    public override void ApplyReplayState(float progress, int state)
    {
        _loaded = Math.Min(BitOperations.TrailingZeroCount(~state), _drum.reloadTime.Count);
        float fraction = Math.Clamp(progress, 0, 1);
        _slotTime = _loaded == 0 && !IsFull ? fraction * GetDrumSlotReloadTime(0) : 0;
        _pause.Set(_loaded > 0 ? fraction : 0, ShotDuration);
    }
}
