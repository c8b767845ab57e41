namespace Vantrel.Core;

// Dispersion of the gun. Driving, turning, laying the gun and firing widen it; rest narrows it again.
public sealed partial class TankFire
{
    private const float UnsetSpread = 0.35f;
    private const float SpreadOfBots = 0.56f;
    private const float MaxSpread = 100;

    /// <summary>Speed below which a movement does not widen the dispersion: km/h for driving, degrees per second for turning.</summary>
    private const float CalmSpeed = 5;

    private float _spread;
    private bool _isSpreadFired;
    private Vector3 _lastGunForward;

    /// <summary>Deviation that 95 % of the shots stay within while the gun is at rest, in metres at 100 metres.</summary>
    public float GetDispersion()
    {
        float width = GameDataManager.DispersionMode ? tankFireParam!.fireSpread.dispersion : baseDispersion;
        if (width <= 0 && IsBotControl)
            width = SpreadOfBots;
        return BreechDispersionBuffedCoff.GetBuffValue(width);
    }

    /// <summary>How many times larger the dispersion is now than at rest, because of movement and firing.</summary>
    public float GetSpread() => GameDataManager.DispersionMode ? _spread : 1;

    protected override float GetEffectiveDispersion() => GetDispersion() * GetSpread();

    private void OnUpdateSpread(float dt)
    {
        if (!GameDataManager.DispersionMode || dt <= 0 || vehicleInitSystem is not { } vehicle ||
            vehicle.GetRigidbody() is not { } body || vehicle.GetBotPoint() is not { } hull || GetFFPoint() is not { } muzzle)
            return;

        Vector3 forward = hull.DirectionToLocal(muzzle.Forward) with { Y = 0 };
        float gunSpeed = _lastGunForward == Vector3.Zero ? 0 : Turn.Between(forward, _lastGunForward) / dt;
        FireSpreadParameter gunner = tankFireParam!.fireSpread;
        float speed = body.Velocity.Length() * Conversions.KmhPerMetreASecond, turn = body.AngularVelocity.Length() * Turn.ToDegrees;
        float now = gunner.GetSpread(Disturbing(speed), Disturbing(turn), Disturbing(gunSpeed), _isSpreadFired, isDamaged: false);
        _spread = Math.Clamp(MathF.Max(now, _spread * gunner.GetDeclineCoff(dt)), 0, MaxSpread);
        _isSpreadFired = false;
        _lastGunForward = forward;
    }

    private static float Disturbing(float speed) => speed < CalmSpeed ? 0 : speed;

    private void ResetSpread()
    {
        _spread = 0;
        _isSpreadFired = false;
        _lastGunForward = default;
    }
}
