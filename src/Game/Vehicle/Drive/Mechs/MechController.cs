namespace Vantrel.Core;

public struct MechControllerConfig
{
    public VehicleInitSystem? vehicleInitSystem;
    public Transform? rigTransform;
    public Animator? animator;
    public CharacterController? characterController;
}

/// <summary>The drive of walkers. On the ground, the root motion of the walking animation moves the rig; in the air, the drive does.</summary>
public sealed partial class MechController : BaseVehicleController<MechControllerConfig>, IUpdatable, IFixedUpdatable, IQuarterTickable
{
    private const float FallSpeed = 9.8f;
    private const string WalkParticle = "MechWalk";

    private static readonly AnimatorProperty TurnParam = AnimatorProperty.Id("Turn"), WalkParam = AnimatorProperty.Id("Walk");

    /// <summary>X steers, Y is the throttle; both are scaled by the engine's power.</summary>
    private Vector2 _input;
    private float _curTurn, _curWalk;
    private Vector3 _lastPosition;
    private float _lastDelta;
    private Vector3 _velocity;

    public override int UpdateOrder => ComponentOrder.Physics;
    public MechParameter mechParameter => Config.vehicleInitSystem!.vehicleTextData!.MechParameter;
    public bool isDestroyed { get; set; }

    private Transform Rig => Config.rigTransform!;
    private Animator Animator => Config.animator!;
    private CharacterController Character => Config.characterController!;
    private VehicleComponentsReferenceManager Parts => Config.vehicleInitSystem!.referenceManager!;
    /// <summary>Whether a recording or another client sets the position.</summary>
    private bool IsOnlyShown => Config.vehicleInitSystem is { IsReplayed: true } || Config.vehicleInitSystem!.basePawn?.IsRemoteControlled.Get() == true;
    private float SpeedShare => (_input.Y < 0 ? MinSpeedBuffedCoff : MaxSpeedBuffedCoff).GetBuffValue(1);
    private bool IsSteered => !isDestroyed && IsManned;

    public override void AddListeners()
    {
        base.AddListeners();
        foreach (MechLegEndPoint foot in mechParameter.hasWalkParticle ? Parts.mechLegEndPointList : [])
        {
            Action<Collider> handler = _ => SpawnWalkParticle(foot.Transform);
            Listen(() => foot.OnCollisionEnterTriggered += handler, () => foot.OnCollisionEnterTriggered -= handler);
        }
    }

    public void Update(float dt)
    {
        Animator.StaysInPlace = IsOnlyShown;
        MeasureVelocity(dt);
        UpdateInput(dt);
        if (IsOnlyShown)
        {
            ShowFlight();
            return;
        }

        if (mechParameter.isFlyable)
            UpdateFlight(dt);
        if (!isFlying && !Character.IsGrounded)
            Character.Move(new Vector3(0, -FallSpeed * dt, 0));
    }

    /// <summary>Makes an empty move, since a standing mech makes no others: only a move detects whether there is still ground below.</summary>
    public void QuarterTick(float interval)
    {
        if (!isFlying && !IsOnlyShown)
            Character.Move(Vector3.Zero);
    }

    /// <summary>Sets the velocity of the body, which is kinematic and does not measure its own.</summary>
    public void FixedUpdate(float step)
    {
        if (!IsOnlyShown)
            vehicleState!.rigid!.Velocity = _velocity;
    }

    /// <summary>Nothing to do: the drive reads its input in every frame.</summary>
    public override void Initialize() { }

    /// <inheritdoc cref="Initialize"/>
    public override void Stop() { }

    public override Transform GetTransform() => Rig;

    public void SpawnWalkParticle(Transform foot) => PoolManager.CreateObject(
        WalkParticle, mechParameter.overrideWalkParticles, foot.Position + Rig.Up * mechParameter.walkParticleYOffset, Turn.Angles(foot.Rotation), out _);

    public override void OnRecycled()
    {
        base.OnRecycled();
        isDestroyed = false;
        _input = Vector2.Zero;
        _curTurn = _curWalk = _lastDelta = 0;
        _lastPosition = _velocity = Vector3.Zero;
        ResetFlight();
    }

    private void UpdateInput(float dt)
    {
        float power = EnginePowerBuffedCoff.GetBuffValue(1) * TransmissionPowerBuffedCoff.GetBuffValue(1);
        _input = IsSteered ? new Vector2(vehicleInput!.steerG, vehicleInput.accelG) * power : Vector2.Zero;

        // Turning and walking follow the input with some delay, or the legs would jump from one pose to another.
        float most = dt / MathF.Max(mechParameter.timeToFullyTurn, 1e-3f);
        Vector2 wanted = isFlying ? Vector2.Zero : _input;
        _curTurn += Math.Clamp(wanted.X - _curTurn, -most, most);
        _curWalk += Math.Clamp(wanted.Y - _curWalk, -most, most);
        Animator.Speed = SpeedShare;
        Animator.SetFloat(TurnParam, (_curTurn + 1) / 2);
        Animator.SetFloat(WalkParam, _curWalk);
    }

    /// <summary>Updates the velocity. The body is kinematic, but lead marks, cameras and ramming read its velocity.</summary>
    private void MeasureVelocity(float dt)
    {
        if (IsOnlyShown)
            _velocity = vehicleState!.rigid!.Velocity;
        else if (_lastDelta > 0)
            _velocity = (Rig.Position - _lastPosition) / _lastDelta;
        (_lastPosition, _lastDelta) = (Rig.Position, dt);
        vehicleState!.rigid!.Velocity = _velocity;
        vehicleOutput!.currentSpeed = Vector3.Dot(_velocity, Rig.Forward) * Conversions.KmhPerMetreASecond;
        vehicleOutput.reversing = _input.Y < 0;
        vehicleOutput.rpmPercentage = isFlying ? 100 : 100 * MathF.Max(MathF.Abs(_curWalk), MathF.Abs(_curTurn));
    }
}
