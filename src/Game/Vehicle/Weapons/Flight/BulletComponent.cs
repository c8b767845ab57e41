namespace Vantrel.Core;

/// <summary>
/// A shell in flight. It follows the trajectory of its first speed; after it has bounced off something, a straight line. What a
/// hit does is the business of its <see cref="BulletData"/>.
/// </summary>
public sealed partial class BulletComponent : IRecyable
{
    /// <summary>Spread is given as the width in which 95 of 100 shots lie.</summary>
    private const float SigmasInSpread = 1.96f;

    /// <summary>Spread is measured so many metres ahead.</summary>
    private const float SpreadDistance = 100;

    /// <summary>No shot strays farther.</summary>
    private const float MostSigmas = 3.2f;

    /// <summary>Where a projectile that has not moved yet looks for hits, in metres.</summary>
    private const float FirstLook = 50;

    private Shooter _fireOwner;
    private Vector3 _lastPosition;
    private Quaternion _lastRotation = Quaternion.Identity;

    // How far the shell really came in the last two moves: to a hit, or to the end of the move.
    private Vector3 _reached;
    private Vector3 _lastReached;
    private float _lastMoveTime;
    private Vector3 _velocity;
    private float _gravity;
    private bool _isInitialized;

    // Set before Initialize.
    public Vector3 Position;
    public Quaternion Rotation = Quaternion.Identity;

    /// <summary>It only shows a shot, and harms nobody.</summary>
    public bool IsFakeBullet;
    public bool UseGravity = true;

    /// <summary>The shell draws within this width how far it strays; 0 if it flies where it is aimed.</summary>
    public float Dispersion;

    /// <summary>How it strays: to the right, upwards, and the distance at which that is measured. Zero if it has to draw.</summary>
    public Vector3 DispersionDir;

    /// <summary>Where it is drawn.</summary>
    public Vector3 SmoothedPosition { get; private set; }
    public Quaternion SmoothedRotation { get; private set; } = Quaternion.Identity;

    public long BulletUid { get; private set; }
    public BulletData BulletData { get; private set; } = null!;

    /// <summary>Null once the shooter has left the battle.</summary>
    public IBaseFireSystem? FireOwner => _fireOwner.Weapon;

    /// <summary>Seconds since it was fired, and until it bursts by itself.</summary>
    public float T { get; private set; }
    public float LifeTime { get; private set; }

    /// <summary>Where it was fired.</summary>
    public Vector3 P0 { get; private set; }

    /// <summary>How often it has bounced off something.</summary>
    public int RicochetTimer { get; private set; }

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    /// <summary>
    /// Fires it. It looks for its first hits at once, so it may be gone when this returns: ask <see cref="IsFlying"/>.
    /// </summary>
    /// <param name="bulletUid">The id of this shot.</param>
    /// <param name="fireOwner">The weapon.</param>
    /// <param name="bulletData">The shell.</param>
    /// <param name="firePoint">The muzzle. The shell may appear a little ahead of it, but hits what is in between.</param>
    public void Initialize(long bulletUid, IBaseFireSystem fireOwner, BulletData bulletData, Vector3 firePoint)
    {
        BulletUid = bulletUid;
        _fireOwner = new Shooter(fireOwner);
        BulletData = bulletData;
        BulletManager.Instance.RegisterComponent(this);

        P0 = SmoothedPosition = Position;
        SmoothedRotation = _lastRotation = Rotation;
        ShowModel();
        _lastPosition = _reached = _lastReached = firePoint;
        _gravity = UseGravity ? bulletData.GetGravityDamper() : 0;
        _velocity = bulletData.velocity * Forward;
        if (Dispersion != 0 && DispersionDir == Vector3.Zero)
            DrawDispersion();
        if (DispersionDir != Vector3.Zero)
            _velocity = Vector3.Transform(Vector3.Normalize(DispersionDir) * bulletData.velocity, Rotation);
        LifeTime = bulletData.GetMaxLifeTime();
        _isInitialized = true;

        BulletSpawnedEvent launch = RecyclableVtrEvent.Get<BulletSpawnedEvent>();
        launch.Bullet = this;
        VtrEventManager.DispatchEvent(launch);
        if (IsFlying(bulletUid))
            BulletManager.Instance.TickStep(this);
    }

    /// <summary>Whether this is still the shot with that id. Projectiles are pooled.</summary>
    public bool IsFlying(long bulletUid) => _isInitialized && BulletUid == bulletUid;

    /// <summary>Looks for hits on the way of the last move, then makes the next one.</summary>
    internal void Move(float dt)
    {
        long uid = BulletUid;
        LookForHits();
        if (!IsFlying(uid))
            return;

        _lastMoveTime = Physics.Time;
        T += dt;
        _lastPosition = Position;
        _lastRotation = Rotation;
        if (RicochetTimer > 0)
        {
            Position += Forward * (BulletData.velocity * dt);
        }
        else
        {
            Position = P0 + BallisticSolver.Position(T, _gravity, _velocity, BulletData.GetDrag());
            Rotation = Turn.Look(Position - _lastPosition);
        }

        if (T > LifeTime)
            Explode();
    }

    /// <summary>Moves what is drawn between the last two places.</summary>
    internal void OnVisualUpdated()
    {
        float share = Math.Clamp((GameTime.Now - _lastMoveTime) / BulletManager.DeltaTime, 0, 1);
        SmoothedPosition = Vector3.Lerp(_lastReached, _reached, share);
        SmoothedRotation = Quaternion.Slerp(_lastRotation, Rotation, share);
        _model?.Transform.SetPose(SmoothedPosition, SmoothedRotation);
    }

    /// <summary>The end of the flight, wherever the shell is.</summary>
    public void Explode()
    {
        BulletData.OnExploded(this);
        BulletManager.Instance.RecycleBullet(this);
    }

    public void OnRecycled()
    {
        HideModel();
        Position = P0 = SmoothedPosition = _lastPosition = _reached = _lastReached = default;
        Rotation = SmoothedRotation = _lastRotation = Quaternion.Identity;
        _velocity = DispersionDir = default;
        IsFakeBullet = _isInitialized = false;
        UseGravity = true;
        Dispersion = T = LifeTime = _gravity = _lastMoveTime = 0;
        RicochetTimer = 0;
        BulletUid = 0;
        BulletData = null!;
        _fireOwner = default;
    }

    private void DrawDispersion()
    {
        float sigma = Dispersion / SigmasInSpread;
        float distance = Math.Clamp(BoxMullerSampling.GetRandom(0, sigma), -MostSigmas * sigma, MostSigmas * sigma);
        (float sin, float cos) = MathF.SinCos(Rand.Game.Range(0, MathF.PI));
        DispersionDir = new Vector3(sin * distance, cos * distance, SpreadDistance);
    }

    private void ExplodeAtHitPoint(Vector3 point)
    {
        Position = _reached = _lastReached = point;
        Explode();
    }
}
