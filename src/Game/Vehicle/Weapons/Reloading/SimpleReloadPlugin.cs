namespace Vantrel.Core;

/// <summary>Shell by shell.</summary>
public sealed class SimpleReloadPlugin : BaseReloadPlugin
{
    public SimpleReloadPlugin(IReloadContext ctx) : base(ctx) => ReloadNowTime = FirstReloadTime(Duration);

    /// <summary>Raised with the gun.</summary>
    public StableEvent<IBaseFireSystem> OnReloaded { get; } = new();

    /// <summary>Seconds of the present reload.</summary>
    public float ReloadNowTime { get; private set; }

    private float Duration => ctx.GetReloadSpeedBuffedValue(ctx.BaseReloadTime);

    public override bool IsReloaded() => ReloadNowTime >= Duration;
    public override float GetReloadProgress() => IsReloaded() ? 1 : ReloadNowTime / Duration;
    public override float GetReloadLeftTime() => Math.Clamp(Duration - ReloadNowTime, 0, Duration);

    public override void TickReload()
    {
        if (IsReloaded())
            return;

        ReloadNowTime += ctx.GetBuffedDeltaTime();
        if (IsReloaded())
            OnReloaded.Invoke(ctx);
    }

    public override void OnPreFire()
    {
        ReloadNowTime = Overrun(ReloadNowTime, Duration);
        ctx.ConsumeBullet();
    }

    public override void OnPostFire() => ctx.CheckBulletCount();
    public override void OnSelectBullet() => ReloadNowTime = 0;
    public override void ResetReload() => ReloadNowTime = 0;
    public override void ApplyReplayState(float progress, int state) => ReloadNowTime = Math.Clamp(progress, 0, 1) * Duration;
}
