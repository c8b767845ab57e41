namespace Vantrel.Core;

/// <summary>A falling bomb. Starts with the velocity of its carrier, and slowly turns its nose into the direction of flight.</summary>
public sealed class BombBulletComponent : BulletComponent
{
    /// <summary>Below this speed of the carrier, the bomb starts in the carrier's attitude. In metres per second, squared.</summary>
    private const float MinSpeedSquared = 15;
    /// <summary>Smoothing rate of the turn (1/s).</summary>
    private const float TurnRate = 2;

    private Vector3 _defaultVelocity;

    public override void OnRecycled()
    {
        base.OnRecycled();
        _defaultVelocity = Vector3.Zero;
    }

    protected override void OnLaunched()
    {
        _defaultVelocity = FireOwner?.baseInitSystem?.GetRigidbody()?.Velocity ?? Vector3.Zero;
        if (_defaultVelocity.LengthSquared() > MinSpeedSquared)
            Rotation = Turn.Look(_defaultVelocity);
    }

    protected override void Movement(float dt)
    {
        Vector3 fall = -Vector3.UnitY * (BulletData.GetGravityDamper() * T);
        Position = P0 + (_defaultVelocity + fall / 2) * T;

        Vector3 velocity = _defaultVelocity + fall;
        if (velocity.LengthSquared() > 0.001f)
            Rotation = Quaternion.Slerp(Rotation, Turn.Look(velocity, Vector3.Transform(Vector3.UnitY, Rotation)), TurnRate * dt);
    }
}
