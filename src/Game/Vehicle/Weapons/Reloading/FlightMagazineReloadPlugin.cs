namespace Vantrel.Core;

/// <summary>For aircraft weapons, which count their shots themselves and get all of them back some time after the last one.</summary>
public sealed class FlightMagazineReloadPlugin(IReloadContext ctx, int capacity) : BaseReloadPlugin(ctx)
{
    private float _reloadNowTime;

    public int Capacity => capacity;

    private float Duration => ctx.GetReloadSpeedBuffedValue(ctx.BaseReloadTime);

    public override bool IsReloaded() => !ctx.IsBulletOut(0);
    public override float GetReloadProgress() => IsReloaded() ? 1 : MathF.Min(_reloadNowTime / Duration, 1);
    public override float GetReloadLeftTime() => IsReloaded() ? 0 : MathF.Max(0, Duration - _reloadNowTime);
    public override void OnPostFire() { }
    public override void ResetReload() => _reloadNowTime = 0;
    public override void ApplyReplayState(float progress, int state) => _reloadNowTime = Math.Clamp(progress, 0, 1) * Duration;

    public override void TickReload()
    {
        if (!IsReloaded())
            _reloadNowTime += ctx.GetBuffedDeltaTime();
    }

    /// <summary>Returns true once, when the weapon may refill itself.</summary>
    public bool TryCompleteMagazineReload()
    {
        if (IsReloaded() || _reloadNowTime < Duration)
            return false;

        ResetReload();
        return true;
    }
}
