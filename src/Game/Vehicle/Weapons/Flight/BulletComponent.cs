namespace Vantrel.Core;

/// <summary>A projectile that active protection may shoot down.</summary>
public interface IDestructibleBullet
{
    long BulletUid { get; }

    /// <summary>Ends the flight at a point, without any damage.</summary>
    void ForceExplodeAt(Vector3 point);
}

/// <summary>
/// A projectile in flight. Follows the trajectory of its initial velocity; after a ricochet, a straight
/// line. Its <see cref="BulletData"/> decides what a hit does. Missiles, flames and the like derive from it.
/// </summary>
public partial class BulletComponent : IRecyable, IDestructibleBullet
{
    /// <summary>Dispersion in standard deviations: 95 % of the shots stay within this many.</summary>
    private const float SigmasInSpread = 1.96f;
    /// <summary>Distance in metres at which dispersion is measured.</summary>
    private const float SpreadDistance = 100;
    /// <summary>Maximum deviation of a shot, in standard deviations.</summary>
    private const float MaxSigmas = 3.2f;
    /// <summary>Search length for hits while a shell has not moved, in metres.</summary>
    private const float FirstLook = 50;

    private WeaponHandle _fireOwner;
    private Quaternion _lastRotation = Quaternion.Identity;
    // Where the last two moves really ended: at a hit, or at the end of the move.
    private Vector3 _reached;
    private Vector3 _lastReached;
    private double _lastMoveTime;
    private float _gravity;

    // Initialize already uses these values, so set them before.
    public Vector3 Position;
    public Quaternion Rotation = Quaternion.Identity;
    /// <summary>Whether the projectile does no damage itself.</summary>
    public bool IsFakeBullet;
    /// <summary>
    /// Whether the projectile does no damage to ground and buildings, and leaves no smoke:
    /// for test shots, and for replays that contain these effects themselves.
    /// </summary>
    public bool IgnoresEnvironment;
    public bool UseGravity = true;
    /// <summary>Deviation that 95 % of the shots stay within, in metres at 100 metres; 0 for an exact shot.</summary>
    public float Dispersion;
    /// <summary>Deviation: to the right, upwards, and the distance at which it is measured. Zero to draw one at random.</summary>
    public Vector3 DispersionDir;
    /// <summary>Metres added to the distance flown when a hit is evaluated.</summary>
    public float ExtraDistance;

    /// <summary>Raised when the shot ends, at <see cref="Position"/>. Listeners are removed afterwards.</summary>
    public event Action<BulletComponent>? Ending;

    /// <summary>Position before the last move.</summary>
    public Vector3 LastPosition { get; private set; }
    /// <summary>Interpolated pose for rendering.</summary>
    public Vector3 SmoothedPosition { get; private set; }
    public Quaternion SmoothedRotation { get; private set; } = Quaternion.Identity;
    public long BulletUid { get; private set; }
    public BulletData BulletData { get; private set; } = null!;
    /// <summary>The weapon to which the shot belongs; null once it is gone.</summary>
    public IBaseFireSystem? FireOwner => _fireOwner.Weapon;
    /// <summary>Whether the projectile is in flight: true from its launch to its end.</summary>
    public bool IsInitialized { get; private set; }
    /// <summary>Whether a replay sets the pose: the projectile then neither moves nor hits by itself.</summary>
    public bool IsPoseDriven { get; private set; }
    /// <summary>Seconds since the launch, and the time at which the projectile explodes by itself.</summary>
    public float T { get; private set; }
    public float LifeTime { get; private set; }
    /// <summary>Position at launch.</summary>
    public Vector3 P0 { get; private set; }
    /// <summary>The shell's rated speed, in the direction of launch.</summary>
    public Vector3 Velocity { get; private set; }
    /// <summary>The number of ricochets.</summary>
    public int RicochetTimer { get; private set; }
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    /// <summary>Whether each move begins with the common test for ground, walls and armour.</summary>
    protected virtual bool IsEnableRayCommand => true;
    /// <summary>Whether water stops the projectile.</summary>
    protected virtual bool CanRayHitInteractWater => true;

    /// <summary>Launches the projectile. It tests for hits at once, so it may be gone when this returns: check <see cref="IsFlying"/>.</summary>
    /// <param name="bulletUid">The id of this shot.</param>
    /// <param name="fireOwner">The weapon.</param>
    /// <param name="bulletData">The shell.</param>
    /// <param name="firePoint">Start of the path, such as the muzzle, or zero. The shell may appear ahead of it, but hits anything in between.</param>
    public void Initialize(long bulletUid, IBaseFireSystem fireOwner, BulletData bulletData, Vector3 firePoint)
    {
        BulletUid = bulletUid;
        _fireOwner = new WeaponHandle(fireOwner);
        BulletData = bulletData;
        BulletManager.Instance.RegisterComponent(this);

        P0 = SmoothedPosition = Position;
        LastPosition = _reached = _lastReached = firePoint == Vector3.Zero ? Position : firePoint;
        _gravity = UseGravity ? bulletData.GetGravityDamper() : 0;
        Velocity = bulletData.velocity * Forward;
        if (Dispersion != 0 && DispersionDir == Vector3.Zero)
            SampleDispersion();
        if (DispersionDir != Vector3.Zero)
            Velocity = Vector3.Transform(Vector3.Normalize(DispersionDir) * bulletData.velocity, Rotation);
        LifeTime = bulletData.GetMaxLifeTime();
        IsInitialized = true;

        OnLaunched();
        SmoothedRotation = _lastRotation = Rotation;
        ShowModel();

        BulletSpawnedEvent launch = RecyclableVtrEvent.Get<BulletSpawnedEvent>();
        launch.Bullet = this;
        VtrEventManager.DispatchEvent(launch);
        if (IsFlying(bulletUid))
            BulletManager.Instance.TickStep(this);
    }

    /// <summary>Whether this is still the shot with that id: projectiles are pooled, and serve other shots later.</summary>
    public bool IsFlying(long bulletUid) => IsInitialized && BulletUid == bulletUid;

    /// <summary>Whether other clients cannot predict the projectile's path, and must be sent its position.</summary>
    public virtual bool IsSyncTransform() => false;

    /// <summary>Mean velocity over the last move.</summary>
    public Vector3 GetVelocityVector() =>
        Vector3.DistanceSquared(Position, LastPosition) > 1e-6f && T > 0 ? (Position - LastPosition) / BulletManager.DeltaTime : Velocity;

    public int GetCaliber() => IsInitialized ? BulletData.caliber : 0;

    public BulletWarHead GetWarHead() => IsInitialized ? BulletData.GetWarHead() : BulletWarHead.AP;

    public float GetInitialVelocity() => IsInitialized ? BulletData.velocity : 0;

    public float GetMass() => IsInitialized ? BulletData.moduleData.mass : 0;

    /// <summary>Lets a replay set the pose from now on.</summary>
    public void BeginPoseDriven() => IsPoseDriven = true;

    public void DrivePlaybackPose(Vector3 position, Quaternion rotation)
    {
        Position = LastPosition = _reached = _lastReached = position;
        Rotation = _lastRotation = rotation;
        Draw(position, rotation);
    }

    /// <summary>Tests the path of the last move for hits, then makes the next move.</summary>
    internal void Move(float dt)
    {
        if (!IsInitialized || IsPoseDriven)
            return;

        long uid = BulletUid;
        _lastReached = _reached;
        if (IsEnableRayCommand)
            SweepForHits();
        if (IsFlying(uid))
            TickPhysicInteraction();
        if (!IsFlying(uid))
            return;

        _lastMoveTime = GameTime.Exact;
        T += dt;
        LastPosition = Position;
        _lastRotation = Rotation;
        Movement(dt);

        // Without the common test for hits, the projectile is drawn along its whole move.
        if (!IsEnableRayCommand)
            (_lastReached, _reached) = (LastPosition, Position);
        if (T > LifeTime)
            HandleExpiredLifeTime();
    }

    /// <summary>Interpolates the drawn pose between the last two moves.</summary>
    internal virtual void OnVisualUpdated()
    {
        float fraction = Math.Clamp((float)(GameTime.Exact - _lastMoveTime) / BulletManager.DeltaTime, 0, 1);
        Draw(Vector3.Lerp(_lastReached, _reached, fraction), Quaternion.Slerp(_lastRotation, Rotation, fraction));
    }

    /// <summary>Ends the flight at the current position. Does nothing if it has already ended.</summary>
    public void Explode()
    {
        if (!IsInitialized)
            return;

        IsInitialized = false;
        try
        {
            Ending?.Invoke(this);
            OnExploding();
            BulletData.OnExploded(this);
        }
        finally
        {
            BulletManager.Instance.RecycleBullet(this);
        }
    }

    public void ForceExplode() => Explode();

    public void ForceExplodeAt(Vector3 point)
    {
        if (!IsInitialized)
            return;

        ShowHitOnArmour(point, -Forward, isRicochet: false);
        ExplodeAtHitPoint(point);
    }

    public virtual void OnRecycled()
    {
        HideModel();
        Position = P0 = SmoothedPosition = LastPosition = _reached = _lastReached = default;
        Rotation = SmoothedRotation = _lastRotation = Quaternion.Identity;
        Velocity = DispersionDir = default;
        IsFakeBullet = IgnoresEnvironment = IsInitialized = IsPoseDriven = false;
        UseGravity = true;
        Dispersion = ExtraDistance = T = LifeTime = _gravity = 0;
        _lastMoveTime = 0;
        RicochetTimer = 0;
        BulletUid = 0;
        BulletData = null!;
        _fireOwner = default;
        Ending = null;
    }

    /// <summary>Called before the first move, when shell and weapon are set.</summary>
    protected virtual void OnLaunched() { }

    /// <summary>Called before each move. Overrides search for targets in their own way.</summary>
    protected virtual void TickPhysicInteraction() { }

    /// <summary>
    /// Sets <see cref="Position"/> and <see cref="Rotation"/> for the time <see cref="T"/>.
    /// After a ricochet, the projectile only moves straight on.
    /// </summary>
    protected virtual void Movement(float dt)
    {
        if (RicochetTimer > 0)
        {
            Position += Forward * (BulletData.velocity * dt);
            return;
        }

        Position = P0 + BallisticSolver.Position(T, _gravity, Velocity, BulletData.GetDrag());
        Rotation = Turn.Look(Position - LastPosition);
    }

    protected virtual void HandleExpiredLifeTime() => Explode();

    /// <summary>Called at the end of the flight, while shell and weapon are still set.</summary>
    protected virtual void OnExploding() { }

    protected void ExplodeAtHitPoint(Vector3 point)
    {
        Position = _reached = _lastReached = point;
        Draw(point, Rotation);
        Explode();
    }

    private void Draw(Vector3 position, Quaternion rotation)
    {
        (SmoothedPosition, SmoothedRotation) = (position, rotation);
        _model?.Transform.SetPose(position, rotation);
    }

    private void SampleDispersion()
    {
        float sigma = Dispersion / SigmasInSpread;
        float distance = Math.Clamp(BoxMullerSampling.GetRandom(0, sigma), -MaxSigmas * sigma, MaxSigmas * sigma);
        (float sin, float cos) = MathF.SinCos(Rand.Game.Range(0, MathF.PI));
        DispersionDir = new Vector3(sin * distance, cos * distance, SpreadDistance);
    }
}
