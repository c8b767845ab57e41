/*
 * Lets a gun fire a magazine of MaxSmallAmmo shots with a short pause after each, then makes it
 * wait for a whole new magazine. IsMegaFullReloaded selects which of the two timers TickReload
 * advances. A shot passes through OnPreFire, which takes a shell from the magazine and restarts
 * the pause, and then OnPostFire, which takes one from the stock and unloads an empty magazine. A
 * burst goes through both only once, so it costs one shell.
 */
namespace Vantrel.Core;

/// <summary>A magazine: a few quick shots, then a long pause.</summary>
public sealed class MagazineReloadPlugin : BaseReloadPlugin
{
    private readonly TankFireParameter.AdvanceFireClass _magazine;
    private float _refillTime;
    private ReloadTimer _pause;

    public MagazineReloadPlugin(IReloadContext ctx, TankFireParameter.AdvanceFireClass magazine) : base(ctx)
    {
        _magazine = magazine;
        // Reads _magazine, so it has to follow the assignment. With a quick start, a refill of 8 s
        // begins at 7.5 s.
        _refillTime = FirstReloadTime(RefillDuration);
    }

    /// <summary>Raised when the crew replaces a magazine that still had shells.</summary>
    public StableEvent OnReloadMega { get; } = new();

    /// <summary>Raised with the gun when a full magazine is loaded.</summary>
    public StableEvent<IBaseFireSystem> OnReloadMegaComplete { get; } = new();

    /// <summary>Whether a magazine is loaded.</summary>
    public bool IsMegaFullReloaded { get; private set; }

    /// <summary>Shells in the magazine.</summary>
    public int MegaNowNumber { get; private set; }

    /// <summary>Whether the loaded magazine is not full.</summary>
    public bool IsPartUsed => IsMegaFullReloaded && MegaNowNumber != _magazine.MaxSmallAmmo;

    private float RefillDuration => ctx.GetReloadSpeedBuffedValue(_magazine.LargeReloadTime);
    private float ShotDuration => ctx.GetReloadSpeedBuffedValue(_magazine.SmallReloadTime);

    public override bool IsReloaded() => IsMegaFullReloaded && MegaNowNumber >= 1 && _pause.IsDone;
    public override float GetReloadProgress() => IsReloaded() ? 1 : IsMegaFullReloaded ? _pause.Share(ShotDuration) : _refillTime / RefillDuration;
    public override float GetReloadLeftTime() => IsMegaFullReloaded ? _pause.Left(ShotDuration) : MathF.Max(0, RefillDuration - _refillTime);

    public override void TickReload()
    {
        if (!IsMegaFullReloaded && _refillTime > RefillDuration)
        {
            IsMegaFullReloaded = true;
            _refillTime = 0;
            // Marks the pause as over, so that the first shot of a new magazine need not wait for
            // it.
            _pause.Set(1, ShotDuration);
            MegaNowNumber = _magazine.MaxSmallAmmo;
            OnReloadMegaComplete.Invoke(ctx);
        }
        else if (!IsMegaFullReloaded)
        {
            _refillTime += ctx.GetBuffedDeltaTime();
        }
        else
        {
            _pause.Advance(ctx.GetBuffedDeltaTime(), ShotDuration);
        }
    }

    public override void OnPreFire()
    {
        // Time beyond the pause is carried over: if 0.51 s passed for a pause of 0.5 s, the next
        // one starts at 0.01 s.
        _pause.Restart(ShotDuration);
        MegaNowNumber = Math.Max(MegaNowNumber - 1, 0);
    }

    public override void OnPostFire()
    {
        ctx.ConsumeBullet();
        if (MegaNowNumber < 1)
            IsMegaFullReloaded = false;
        ctx.CheckBulletCount();
    }

    /// <summary>
    /// With a magazine loaded, a change of shells costs a full pause, but the number of shells in
    /// it stays.
    /// </summary>
    public override void OnSelectBullet() => _pause = default;

    public override void ResetReload()
    {
        IsMegaFullReloaded = false;
        _refillTime = 0;
        _pause = default;
        MegaNowNumber = 0;
    }

    /// <summary>Replaces a partly used magazine by a full one. A change in progress continues.</summary>
    public void ReloadMag()
    {
        // Also returns during a refill, since no magazine is loaded then, so a repeated call does
        // not start it over.
        if (!IsPartUsed)
            return;

        // Shells left in the magazine are not lost, as the stock pays only in OnPostFire.
        ResetReload();
        OnReloadMega.Invoke();
    }

    public override int GetReplayState() => MegaNowNumber;

    public override void ApplyReplayState(float progress, int state)
    {
        MegaNowNumber = Math.Clamp(state, 0, _magazine.MaxSmallAmmo);
        IsMegaFullReloaded = MegaNowNumber > 0;
        float fraction = Math.Clamp(progress, 0, 1);
        _refillTime = IsMegaFullReloaded ? 0 : fraction * RefillDuration;
        // With shells left, a progress of 0.5 and a pause of 2 s restore 1 s of elapsed pause.
        _pause.Set(IsMegaFullReloaded ? fraction : 0, ShotDuration);
    }
}
