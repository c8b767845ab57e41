namespace Vantrel.Core;

/// <summary>Marks the rig of a walker: the object with its animator.</summary>
public sealed class MechAnimatorController : SceneComponent
{
    /// <summary>The sound of a step, played at each event "WalkSound" of an animation.</summary>
    public SoundEventRef walkSound;

    protected override void OnCreated() => Object.Get<Animator>()?.EventPassed += WalkSound;

    private void WalkSound(ClipEvent moment)
    {
        if (moment.Name == nameof(WalkSound) && SndxManager.IsValid)
            SndxManager.Instance.AsyncPlayOneShot(walkSound, Transform.Position);
    }
}

/// <summary>A foot. Its trigger reports what it touches.</summary>
public sealed class MechLegEndPoint : SceneComponent, ITriggerHooks
{
    public event Action<Collider>? OnCollisionEnterTriggered;

    void ITriggerHooks.OnTriggerEnter(Collider other) => OnCollisionEnterTriggered?.Invoke(other);
}

/// <summary>The flame of one jump jet.</summary>
public sealed class MechFireBurst : SceneComponent
{
    private const string StandardFlame = "MechJet";

    /// <summary>Whether the flame grows while the jet pushes, through the lifetime of its particles.</summary>
    public bool isControlBurstLifeTime;
    public float maxLifeTime = 2;
    public float minLifeTime = 1;

    /// <summary>Change of the lifetime in a second.</summary>
    public float sizeDelta = 1;
    public bool isOverrideFireBurstVFX;
    public SceneObject? overrideFireBurstVFX;

    private ParticleSystem? _mainParticle;
    private SceneObject? _borrowedFlame;
    private float _currentLifeTime;

    /// <summary>
    /// The template until <see cref="Initialize"/>, then the flame
    /// itself. A jet without one takes the standard flame from the pool.
    /// </summary>
    public SceneObject? fireBurstVFX { get; set; }
    public bool isBurstThrust { get; set; }
    public bool isBurst { get; private set; }

    public void Initialize()
    {
        fireBurstVFX = (isOverrideFireBurstVFX ? overrideFireBurstVFX : fireBurstVFX) is { } template ? Scene.Instantiate(template) : null;
        fireBurstVFX?.Transform.SetParent(Transform, keepWorldPose: false);
        fireBurstVFX?.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        _mainParticle = isControlBurstLifeTime ? fireBurstVFX?.GetBelow<ParticleSystem>(inactive: true) : null;
        ToggleBurst(false);
    }

    public void ToggleBurst(bool state)
    {
        isBurst = state;
        fireBurstVFX?.Active = state;
        if (_borrowedFlame is not null)
            PoolManager.RecycleObject(StandardFlame, _borrowedFlame);
        _borrowedFlame = state && fireBurstVFX is null ? PoolManager.CreateObject(StandardFlame, Transform.Position, recycleOldest: false) : null;
    }

    protected override void OnLateFrame(float dt)
    {
        if (_borrowedFlame is { IsGone: false })
            _borrowedFlame.Transform.SetPose(Transform.Position, Transform.Rotation);
    }

    protected override void OnDisabled() => ToggleBurst(false);

    protected override void OnFrame(float dt)
    {
        if (!isBurst || _mainParticle is null)
            return;

        _currentLifeTime = MathF.Min(MathF.Max(_currentLifeTime + (isBurstThrust ? sizeDelta : -sizeDelta) * dt, minLifeTime), maxLifeTime);
        _mainParticle.Lifetime = _currentLifeTime;
    }
}

/// <summary>Makes a part of a model follow another one, such as a turret or gun on the animated rig.</summary>
public sealed class MechTurretSync : SceneComponent
{
    /// <summary>For authoring tools: the turret that this object represents, and which part of the turret.</summary>
    public int bindTurretId = -1;
    public SyncPart syncPart;
    public bool isSyncPosition;
    public bool isSyncRotation;

    /// <summary>Whether to copy the whole rotation, not only the direction.</summary>
    public bool isSyncRotationAxis;
    public Transform? syncTarget;

    public enum SyncPart { Turret = 0, Gun = 1, Dym = 2 }

    protected override void OnFrame(float dt)
    {
        if (syncTarget is not { } target)
            return;

        if (isSyncPosition)
            Transform.Position = target.Position;
        if (isSyncRotation)
            Transform.Rotation = isSyncRotationAxis ? target.Rotation : Turn.Look(target.Forward, Transform.Up);
    }
}
