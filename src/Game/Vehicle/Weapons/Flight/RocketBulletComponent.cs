namespace Vantrel.Core;

/// <summary>Phases of a missile: motor burning; burnt out; not used; holding its course without a signal; given up.</summary>
public enum EMissilePhase { Boost = 0, Coast = 1, Terminal = 2, Inertial = 3, Ballistic = 4 }

/// <summary>A rocket or missile was launched (<see cref="state"/> is set), or its flight is over.</summary>
public sealed class ATGMEvent : IVtrEvent
{
    /// <summary>
    /// The missile, which is pooled: a listener that keeps this reference must
    /// also keep the id of the shot, and check <see cref="BulletComponent.IsFlying"/>.
    /// </summary>
    public RocketBulletComponent? component;
    public bool state;
    public bool isLocalPlayer;
    public IBaseFireSystem? fireOwner;

    public override void OnRecycled() => (component, fireOwner) = (null, null);
}

/// <summary>A rocket or missile: a motor, random sway, and steering towards the point set by its guidance.</summary>
public class RocketBulletComponent : BulletComponent
{
    /// <summary>A homing missile gives up after this many moves with the target behind it and within this distance in metres.</summary>
    private const int OvershootFrameThreshold = 10;
    private const float OvershootMinDistance = 50;
    /// <summary>Number of last moves without steering: any turn would come too late and be far too sharp.</summary>
    private const int TerminalBlindTicks = 2;
    /// <summary>Minimum speeds as fractions of the top speed: at launch, and without fuel.</summary>
    private const float LaunchSpeed = 0.1f, CoastSpeed = 0.2f;
    /// <summary>Distance in metres to the initial destination, straight ahead.</summary>
    private const float FirstAim = 1000;

    /// <summary>Seconds from the last steered move to the test for a hit on the target.</summary>
    public static float BlindSeconds => (TerminalBlindTicks + 1) * BulletManager.DeltaTime;

    private float _speed;
    private float _fuelTimer;
    private Vector3 _wobble;
    private Vector3 _prevLOS;
    private int _overshootFrames;
    private bool _isLocalPlayer;

    public IRocketTpe? RocketData => BulletData as IRocketTpe;
    public EMissileGuidanceType GuidanceType { get; private set; }
    public EMissilePhase Phase { get; private set; }
    public Vector3 Destination { get; private set; }
    /// <summary>Set this to false to let the missile fly straight on. It must then stay false.</summary>
    public bool IsGuided { get; set; } = true;

    private bool IsSteered => IsGuided && Phase != EMissilePhase.Ballistic;

    public void SetDestination(Vector3 point) => Destination = point;

    /// <summary>Sets the phase, unless the missile has given up.</summary>
    public void ForcePhase(EMissilePhase phase)
    {
        if (Phase != EMissilePhase.Ballistic)
            Phase = phase;
    }

    /// <summary>Whether the missile has a camera in its nose.</summary>
    public bool GetIsTv() => RocketData?.GetIsTv() ?? false;

    public override bool IsSyncTransform() => true;

    public override void OnRecycled()
    {
        base.OnRecycled();
        _speed = _fuelTimer = 0;
        Destination = _wobble = _prevLOS = default;
        _overshootFrames = 0;
        _isLocalPlayer = false;
        GuidanceType = EMissileGuidanceType.ManualLOS;
        Phase = EMissilePhase.Boost;
        IsGuided = true;
    }

    protected override void OnLaunched()
    {
        // Start at least as fast as the aircraft flies, or it would overtake its own rockets.
        _speed = MathF.Max(BulletData.velocity * LaunchSpeed, FireOwner is FlightFireSystem rail ? Vector3.Dot(rail.GetPlaneVelocity(), Forward) : 0);
        _fuelTimer = RocketData!.GetFuelDuration();
        GuidanceType = RocketData.GetGuidanceType();
        _isLocalPlayer = FireOwner?.baseInitSystem?.IsLocalPlayer() == true;
        Destination = Position + Forward * FirstAim;
        Announce(isLaunch: true);
    }

    protected override void Movement(float dt)
    {
        IRocketTpe rocket = RocketData!;
        _fuelTimer = MathF.Max(_fuelTimer - dt, 0);
        bool isBurning = _fuelTimer > 0;
        if (Phase is not (EMissilePhase.Inertial or EMissilePhase.Ballistic))
            Phase = isBurning ? EMissilePhase.Boost : EMissilePhase.Coast;

        if (IsSteered && Phase != EMissilePhase.Inertial)
            Rotation = ComputeGuidedRotation(rocket, dt);

        float top = BulletData.velocity, change = (isBurning ? rocket.GetAcceleration() : rocket.GetDeceleration()) * dt;
        _speed += Math.Clamp((isBurning ? top : top * CoastSpeed) - _speed, -MathF.Abs(change), MathF.Abs(change));

        Vector3 sway = Rand.Game.InSphere() * (top > 0 ? rocket.GetDisturbRange() * _speed / top : 0) - _wobble;
        _wobble += VectorMath.NormalizeOrZero(sway) * MathF.Min(sway.Length(), dt);
        Position += Forward * (_speed * dt) + _wobble;

        if (IsSteered && GuidanceType != EMissileGuidanceType.ManualLOS)
            CheckOvershoot();
    }

    protected override void HandleExpiredLifeTime() => ForceExplodeAt(Position);

    protected override void OnExploding() => Announce(isLaunch: false);

    private Quaternion ComputeGuidedRotation(IRocketTpe rocket, float dt)
    {
        Vector3 offset = Destination - Position;
        if (offset.Length() < TerminalBlindTicks * _speed * dt)
        {
            _prevLOS = Vector3.Zero;
            return Rotation;
        }

        return _isLocalPlayer && GuidanceType == EMissileGuidanceType.ManualLOS
            ? MissileGuidanceUtil.TurnTowards(Rotation, offset, rocket.GetMaxRotateDegree() * dt)
            : MissileGuidanceUtil.ComputeProNav(ref _prevLOS, Position, Rotation, Destination, rocket.GetMaxRotateDegree(), dt, rocket.GetNavigationConstant());
    }

    private void CheckOvershoot()
    {
        Vector3 offset = Destination - Position;
        _overshootFrames = offset.Length() < OvershootMinDistance && Vector3.Dot(offset, Forward) < 0 ? _overshootFrames + 1 : 0;
        if (_overshootFrames >= OvershootFrameThreshold)
            Phase = EMissilePhase.Ballistic;
    }

    private void Announce(bool isLaunch)
    {
        ATGMEvent eventRef = RecyclableVtrEvent.Get<ATGMEvent>();
        eventRef.component = this;
        eventRef.state = isLaunch;
        eventRef.isLocalPlayer = _isLocalPlayer;
        eventRef.fireOwner = FireOwner;
        VtrEventManager.DispatchEvent(eventRef);
    }
}
