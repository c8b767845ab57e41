namespace Vantrel.Core;

/// <summary>A projectile that active protection may shoot down.</summary>
public interface IDestructibleBullet
{
    long BulletUid { get; }

    /// <summary>Ends its flight at that point, without any harm done.</summary>
    void ForceExplodeAt(Vector3 point);
}

/// <summary>
/// A shell in flight. It follows the trajectory of its first speed; after it has bounced off something, a straight line. What a
/// hit does is the business of its <see cref="BulletData"/>. Missiles, flames and the like derive from it.
/// </summary>
public partial class BulletComponent : IRecyable, IDestructibleBullet
{
    /// <summary>Spread is given as the width in which 95 of 100 shots lie.</summary>
    private const float SigmasInSpread = 1.96f;
    /// <summary>Spread is measured so many metres ahead.</summary>
    private const float SpreadDistance = 100;
    /// <summary>No shot strays farther.</summary>
    private const float MaxSigmas = 3.2f;
    /// <summary>Where a projectile that has not moved yet looks for hits, in metres.</summary>
    private const float FirstLook = 50;

    private WeaponHandle _fireOwner;
    private Quaternion _lastRotation = Quaternion.Identity;
    // How far the shell really came in the last two moves: to a hit, or to the end of the move.
    private Vector3 _reached;
    private Vector3 _lastReached;
    private double _lastMoveTime;
    private float _gravity;

    // Set before Initialize.
    public Vector3 Position;
    public Quaternion Rotation = Quaternion.Identity;
    /// <summary>It only shows a shot, and harms nobody.</summary>
    public bool IsFakeBullet;
    /// <summary>It leaves ground and houses alone: a trial shot.</summary>
    public bool IgnoresEnvironment;
    public bool UseGravity = true;
    /// <summary>The shell draws within this width how far it strays; 0 if it flies where it is aimed.</summary>
    public float Dispersion;
    /// <summary>How it strays: to the right, upwards, and the distance at which that is measured. Zero if it has to draw.</summary>
    public Vector3 DispersionDir;
    /// <summary>It hits as if it had flown so many metres more.</summary>
    public float ExtraDistance;

    /// <summary>This shot ends, at <see cref="Position"/>. Listeners are forgotten with it.</summary>
    public event Action<BulletComponent>? Ending;

    /// <summary>Where it was before its last move.</summary>
    public Vector3 LastPosition { get; private set; }
    /// <summary>Where it is drawn.</summary>
    public Vector3 SmoothedPosition { get; private set; }
    public Quaternion SmoothedRotation { get; private set; } = Quaternion.Identity;
    public long BulletUid { get; private set; }
    public BulletData BulletData { get; private set; } = null!;
    /// <summary>Null once the shooter has left the battle.</summary>
    public IBaseFireSystem? FireOwner => _fireOwner.Weapon;
    /// <summary>From its launch to its end.</summary>
    public bool IsInitialized { get; private set; }
    /// <summary>A replay says where it is: it neither moves nor hits by itself.</summary>
    public bool IsPoseDriven { get; private set; }
    /// <summary>Seconds since it was fired, and until it bursts by itself.</summary>
    public float T { get; private set; }
    public float LifeTime { get; private set; }
    /// <summary>Where it was fired.</summary>
    public Vector3 P0 { get; private set; }
    /// <summary>With which it was fired.</summary>
    public Vector3 Velocity { get; private set; }
    /// <summary>How often it has bounced off something.</summary>
    public int RicochetTimer { get; private set; }
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    /// <summary>Ground, walls and armour on its way stop it.</summary>
    protected virtual bool IsEnableRayCommand => true;
    /// <summary>So does water.</summary>
    protected virtual bool CanRayHitInteractWater => true;

    /// <summary>
    /// Fires it. It looks for its first hits at once, so it may be gone when this returns: ask <see cref="IsFlying"/>.
    /// </summary>
    /// <param name="bulletUid">The id of this shot.</param>
    /// <param name="fireOwner">The weapon.</param>
    /// <param name="bulletData">The shell.</param>
    /// <param name="firePoint">The muzzle, or zero. The shell may appear a little ahead of it, but hits what is in between.</param>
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

    /// <summary>Whether this is still the shot with that id. Projectiles are pooled.</summary>
    public bool IsFlying(long bulletUid) => IsInitialized && BulletUid == bulletUid;

    /// <summary>Other players' games cannot reckon its way, and must be told where it is.</summary>
    public virtual bool IsSyncTransform() => false;

    /// <summary>In metres per second, over its last move.</summary>
    public Vector3 GetVelocityVector() =>
        Vector3.DistanceSquared(Position, LastPosition) > 1e-6f && T > 0 ? (Position - LastPosition) / BulletManager.DeltaTime : Velocity;

    public int GetCaliber() => IsInitialized ? BulletData.caliber : 0;

    public BulletWarHead GetWarHead() => IsInitialized ? BulletData.GetWarHead() : BulletWarHead.AP;

    public float GetInitialVelocity() => IsInitialized ? BulletData.velocity : 0;

    public float GetMass() => IsInitialized ? BulletData.moduleData.mass : 0;

    /// <summary>To be called before <see cref="Initialize"/>.</summary>
    public void BeginPoseDriven() => IsPoseDriven = true;

    public void DrivePlaybackPose(Vector3 position, Quaternion rotation)
    {
        Position = LastPosition = _reached = _lastReached = position;
        Rotation = _lastRotation = rotation;
        Draw(position, rotation);
    }

    /// <summary>Looks for hits on the way of the last move, then makes the next one.</summary>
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

        // Nothing can stop it halfway, so it is drawn without waiting for a look at its way.
        if (!IsEnableRayCommand)
            (_lastReached, _reached) = (LastPosition, Position);
        if (T > LifeTime)
            HandleExpiredLifeTime();
    }

    /// <summary>Moves what is drawn between the last two places.</summary>
    internal virtual void OnVisualUpdated()
    {
        float fraction = Math.Clamp((float)(GameTime.Exact - _lastMoveTime) / BulletManager.DeltaTime, 0, 1);
        Draw(Vector3.Lerp(_lastReached, _reached, fraction), Quaternion.Slerp(_lastRotation, Rotation, fraction));
    }

    /// <summary>The end of the flight, wherever the shell is. One that has ended already stays so.</summary>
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

    /// <summary>It knows its shell and its weapon, and has not moved yet.</summary>
    protected virtual void OnLaunched() { }

    /// <summary>Before each move: whatever finds a target in other ways than by flying into it.</summary>
    protected virtual void TickPhysicInteraction() { }

    /// <summary>Sets <see cref="Position"/> and <see cref="Rotation"/> for the time <see cref="T"/>.</summary>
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

    /// <summary>The last moment in which it knows its shell and its weapon.</summary>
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
