/*
 * Moves a torpedo in two stages: Drop follows a falling curve until the running depth is reached,
 * then Movement carries it level along its heading. OnLaunched stores the velocity and headings
 * that both stages read, so it must run before the first move. OnVisualUpdated extends the wake
 * while IsInWater is true, and LeaveWake hands it over on recycling.
 */
namespace Vantrel.Core;

/// <summary>A torpedo: drops into the sea, and runs straight on just below the surface.</summary>
public sealed class TorpedoBulletComponent : BulletComponent
{
    /// <summary>Rate at which the nose dips as it falls (1/s).</summary>
    private const float DipRate = 0.1f;

    private static readonly Quaternion Down = Turn.Euler(90, 0, 0);

    private WaterWakeTrail _wake = new();
    private Vector3 _initialForward;
    private Vector3 _defaultVelocity;
    private Vector3 _seaLevelForward;

    public bool IsInWater { get; private set; }

    protected override bool CanRayHitInteractWater => false;

    private TorpedoBullet Torpedo => (TorpedoBullet)BulletData;

    public override void OnRecycled()
    {
        LeaveWake();
        base.OnRecycled();
        IsInWater = false;
        _initialForward = _defaultVelocity = _seaLevelForward = Vector3.Zero;
    }

    internal override void OnVisualUpdated()
    {
        base.OnVisualUpdated();
        // A pose-driven torpedo takes its state from its height in each frame, so it can also
        // return to false.
        if (IsPoseDriven)
            IsInWater = OceanManager.Instance.IsOceanEnabled && Position.Y < OceanManager.Instance.GetSeaLevel();
        if (!IsInWater || WaterSystem.ActiveInteraction is not { } sea)
            return;

        WaterTuning tuning = sea.Tuning;
        _wake.Push(SmoothedPosition, GameTime.Now, weight: 1, tuning.wakeTorpedoSeconds, tuning.wakeLength);
        sea.AddTorpedoWake(_wake, tuning.wakeTorpedoWidth * Torpedo.waterFoamSize);
    }

    protected override void OnLaunched()
    {
        _defaultVelocity = FireOwner?.baseInitSystem?.GetRigidbody()?.Velocity ?? Vector3.Zero;
        _initialForward = Forward;
        _seaLevelForward = VectorMath.NormalizeOrZero(Forward with { Y = 0 });
    }

    protected override void Movement(float dt)
    {
        if (!IsInWater)
            Drop(dt);
        // Not an else: the move that enters the water also makes a full step of the run.
        if (IsInWater)
            Position += _seaLevelForward * (BulletData.velocity * dt);
    }

    /// <summary>Leaves the foam where the torpedo has run.</summary>
    private void LeaveWake()
    {
        if (_wake.Mesh is not null && WaterSystem.ActiveInteraction is { } sea)
        {
            sea.KeepTorpedoWake(_wake, sea.Tuning.wakeTorpedoWidth * Torpedo.waterFoamSize);
            // The old trail was handed to the sea, so a reused torpedo must not push points into
            // it.
            _wake = new WaterWakeTrail();
        }
        else
        {
            _wake.Release(WaterSystem.ActiveInteraction);
        }
    }

    private void Drop(float dt)
    {
        float push = Torpedo.ejectVelocity * MathF.Exp(-T * Torpedo.ejectVelocityDrag);
        // Computed from the launch point and the total time, not from the last position. With a
        // damper of 10, the gravity term is 20 m after two seconds.
        Position = P0 + (_initialForward * push + _defaultVelocity) * T - Vector3.UnitY * (BulletData.GetGravityDamper() * T * T / 2);
        Rotation = Quaternion.Slerp(Rotation, Down, DipRate * dt);

        OceanManager ocean = OceanManager.Instance;
        float depth = ocean.GetSeaLevel() + Torpedo.waterLevel;
        if (!ocean.IsOceanEnabled || Position.Y > depth)
            return;

        IsInWater = true;
        // Undoes any overshoot of the last step. The run has no Y part, so this height holds.
        Position.Y = depth;
        Rotation = Turn.Look(_seaLevelForward);
    }
}
