/*
 * Times the reload with a single timer, which OnPreFire restarts for each shot and TickReload
 * advances until Advance reports the end and OnReloaded is raised. The ammunition count is checked
 * only in OnPostFire, after OnPreFire has consumed the bullet.
 */
namespace Vantrel.Core;

/// <summary>Loads a single shell after each shot.</summary>
public sealed class SimpleReloadPlugin : BaseReloadPlugin
{
    private ReloadTimer _loading;

    public SimpleReloadPlugin(IReloadContext ctx) : base(ctx) => _loading = new ReloadTimer(FirstReloadTime(Duration));

    /// <summary>Raised with the gun when a shell is loaded.</summary>
    public StableEvent<IBaseFireSystem> OnReloaded { get; } = new();

    /// <summary>Elapsed seconds of the current reload.</summary>
    public float ReloadNowTime => _loading.Time;

    /// <summary>
    /// Worked out anew at each use, so a reload-speed buff that starts or ends during a reload
    /// changes its progress and the time left at once.
    /// </summary>
    private float Duration => ctx.GetReloadSpeedBuffedValue(ctx.BaseReloadTime);

    public override bool IsReloaded() => _loading.IsDone;
    public override float GetReloadProgress() => _loading.Share(Duration);
    public override float GetReloadLeftTime() => _loading.Left(Duration);

    public override void TickReload()
    {
        if (_loading.Advance(ctx.GetBuffedDeltaTime(), Duration))
            OnReloaded.Invoke(ctx);
    }

    public override void OnPreFire()
    {
        _loading.Restart(Duration);
        ctx.ConsumeBullet();
    }

    public override void OnPostFire() => ctx.CheckBulletCount();
    public override void OnSelectBullet() => ResetReload();
    public override void ResetReload() => _loading = default;
    public override void ApplyReplayState(float progress, int state) => _loading.Set(progress, Duration);
}
