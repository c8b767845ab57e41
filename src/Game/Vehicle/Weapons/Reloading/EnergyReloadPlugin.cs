/*
 * Decides when an energy weapon may fire: some charge must be left and the interval since the last
 * shot must have passed. TickReload recharges an empty weapon over Duration and takes one unit
 * from the stock as the charge is loaded, so OnPreFire only drains energy and OnPostFire has
 * nothing to pay. CurTotalEnergy selects the phase: at 0, progress and time left describe the
 * recharge, otherwise the pause between shots.
 */
namespace Vantrel.Core;

/// <summary>An energy charge that is drained by shots and recharged only when empty. Each charge costs one unit of the stock.</summary>
public sealed class EnergyReloadPlugin : BaseReloadPlugin
{
    /// <summary>Replays store the charge multiplied by this factor, as an integer.</summary>
    private const float ReplayScale = 1000;

    /// <summary>
    /// Infinitely long ago, so that the first shot waits for no interval.
    /// </summary>
    private double _lastFireTime = double.NegativeInfinity;

    public EnergyReloadPlugin(IReloadContext ctx, TankFireParameter.EnergyFire fireConfig) : base(ctx)
    {
        FireConfig = fireConfig;
        EnergyReloadNowTime = FirstReloadTime(Duration);
    }

    public StableEvent OnEnergyReloaded { get; } = new();
    public TankFireParameter.EnergyFire FireConfig { get; }
    /// <summary>The energy that is left. Never below 0, although the last shot may need more than is left.</summary>
    public float CurTotalEnergy { get; private set; }
    /// <summary>Elapsed seconds of the current recharge.</summary>
    public float EnergyReloadNowTime { get; private set; }
    public float SinceLastShot => (float)(GameTime.Exact - _lastFireTime);

    /// <summary>
    /// The stock paid when the charge was loaded, so the rest of it can be fired even if the stock
    /// is now 0.
    /// </summary>
    public override bool HoldsPaidShots => !IsEnergyEmpty();

    private float Duration => ctx.GetReloadSpeedBuffedValue(ctx.BaseReloadTime);

    public bool IsEnergyEmpty() => CurTotalEnergy <= 0;

    public override bool IsReloaded() => !IsEnergyEmpty() && SinceLastShot >= FireConfig.perShotInterval;

    public override float GetReloadProgress() =>
        IsReloaded() ? 1 : IsEnergyEmpty() ? Share(EnergyReloadNowTime, Duration) : Share(SinceLastShot, FireConfig.perShotInterval);

    public override float GetReloadLeftTime() => MathF.Max(0, IsEnergyEmpty() ? Duration - EnergyReloadNowTime : FireConfig.perShotInterval - SinceLastShot);

    public override void TickReload()
    {
        if (!IsEnergyEmpty())
            return;

        // The tick that reaches Duration only adds time; the next one loads the charge.
        if (EnergyReloadNowTime < Duration)
        {
            EnergyReloadNowTime += ctx.GetBuffedDeltaTime();
            return;
        }

        EnergyReloadNowTime = 0;
        CurTotalEnergy = FireConfig.totalEnergy;
        ctx.ConsumeBullet();
        ctx.CheckBulletCount();
        OnEnergyReloaded.Invoke();
    }

    public override void OnPreFire()
    {
        // A charge of 100 at 30 a shot goes to 70, 40, 10 and 0, so it gives four shots.
        CurTotalEnergy = MathF.Max(0, CurTotalEnergy - FireConfig.perShotEnergy);
        _lastFireTime = GameTime.Exact - GetExcessTime(SinceLastShot, FireConfig.perShotInterval);
    }

    public override void OnPostFire() { }

    public override void ResetReload() => CurTotalEnergy = EnergyReloadNowTime = 0;

    public override int GetReplayState() => IntMath.Round(CurTotalEnergy * ReplayScale);

    public override void ApplyReplayState(float progress, int state)
    {
        float fraction = Math.Clamp(progress, 0, 1);
        // Must be set first, because IsEnergyEmpty below reads it and selects which of the two
        // times the progress restores.
        CurTotalEnergy = state / ReplayScale;
        EnergyReloadNowTime = IsEnergyEmpty() ? fraction * Duration : 0;
        if (!IsEnergyEmpty())
            _lastFireTime = GameTime.Exact - fraction * FireConfig.perShotInterval;
    }

    private static float Share(float part, float whole) => whole > 0 ? Math.Clamp(part / whole, 0, 1) : 0;
}
