namespace Vantrel.Core;

/// <summary>Shell by shell.</summary>
public sealed class SimpleReloadPlugin : BaseReloadPlugin
{
    /// <summary>Once it is loaded it stays so, even if the crew gets slower.</summary>
    private bool _isLoaded;

    public SimpleReloadPlugin(IReloadContext ctx) : base(ctx) => ReloadNowTime = FirstReloadTime(Duration);

    /// <summary>Raised with the gun.</summary>
    public StableEvent<IBaseFireSystem> OnReloaded { get; } = new();

    /// <summary>Seconds of the present reload.</summary>
    public float ReloadNowTime { get; private set; }

    private float Duration => ctx.GetReloadSpeedBuffedValue(ctx.BaseReloadTime);

    public override bool IsReloaded() => _isLoaded;
    public override float GetReloadProgress() => IsReloaded() ? 1 : ReloadNowTime / Duration;
    public override float GetReloadLeftTime() => IsReloaded() ? 0 : Math.Clamp(Duration - ReloadNowTime, 0, Duration);

    public override void TickReload()
    {
        if (_isLoaded)
            return;

        ReloadNowTime += ctx.GetBuffedDeltaTime();
        _isLoaded = ReloadNowTime >= Duration;
        if (_isLoaded)
            OnReloaded.Invoke(ctx);
    }

    public override void OnPreFire()
    {
        (_isLoaded, ReloadNowTime) = (false, Overrun(ReloadNowTime, Duration));
        ctx.ConsumeBullet();
    }

    public override void OnPostFire() => ctx.CheckBulletCount();
    public override void OnSelectBullet() => ResetReload();
    public override void ResetReload() => (_isLoaded, ReloadNowTime) = (false, 0);
    public override void ApplyReplayState(float progress, int state) => (_isLoaded, ReloadNowTime) = (progress >= 1, Math.Clamp(progress, 0, 1) * Duration);
}
