namespace Vantrel.Core;

/// <summary>How a building is destroyed. Maps store the numbers.</summary>
public enum BuildingDestroyType
{
    /// <summary>The building falls over in the direction in which it is pushed.</summary>
    ByCollapseAnimator = 0,
    /// <summary>A ruin takes its place. The only kind that shells bring down.</summary>
    ByModelReplace = 1,
    Static = 2,
    /// <summary>The building bursts into pieces.</summary>
    ByPhysics = 3,
    /// <summary>The building plays its own clip.</summary>
    ByCollapseAnimation = 4
}

/// <summary>Effect shown when a building goes down. The names are those of the pooled effects.</summary>
public enum BuildingDestroyEffectType { None = 1, BuildingDestroy = 2 }

/// <summary>Raised when a building, a fence or a tree begins to go down.</summary>
public sealed class BuildingFellEvent : IVtrEvent
{
    public Vector3 Place;

    /// <summary>Velocity of the vehicle that pushed the building, in m/s. Zero if nothing did, or if a ruin takes the building's place.</summary>
    public Vector3 Push;

    /// <summary>In km/h.</summary>
    public float Speed;
}

/// <summary>An object of a map with a number of its own.</summary>
public class SceneObjectWithSerializedID : SceneComponent
{
    public int SerializedID;
}

/// <summary>
/// A building, fence, tree or similar object of a map, which may be destructible. Its parts are below its first child, and are found
/// by name.
/// </summary>
public sealed class Building : SceneObjectWithSerializedID, ITriggerHooks
{
    public const string BUILDING_DESTROY_SPAWN_NAME = "BuildingDestroy";
    public const int COLLAPSE_ANIMATOR_SHUTDOWN_MS = 10_000;

    /// <summary>Minimum forward speed in km/h of a vehicle that throws a building down. Below it, the building falls over slowly.</summary>
    public const float FastCollapseSpeed = 10;

    /// <summary>Diagonal of a building, in metres, at which effects have their original size.</summary>
    private const float EffectSize = 13;

    /// <summary>A fall older than this, in seconds, is shown without the flying debris.</summary>
    private const float JustNow = 0.25f;

    /// <summary>Sound of a fall, for objects without a destruction effect that could be heard, such as trees, fences and lamps.</summary>
    private static readonly SoundEventRef Thud = SoundEventRef.Named("weapons/topple");

    public SceneObject? MainModel, DestroyedModel, CollisionTrigger;
    public Animator? CollapseAnimation;
    public AnimationPlayer? CollapseAnimationClip;
    public BuildingDestroyType DestroyType;
    public BuildingDestroyEffectType DestroyEffectType = BuildingDestroyEffectType.None;
    public int Health;

    /// <summary>Whether the building is on a server.</summary>
    public bool isMasterServerObject;
    public BuildingCollapseData? collapseData;

    /// <summary>Offset of the pieces from the building, along the building's own axes.</summary>
    public Vector3 collapseDelta;
    public TriggerProxy?[] triggerProxies = [];
    [NotStored] public bool isDestroyed;

    private int _builtHealth;
    private Quaternion _rotationBefore;

    /// <summary>Incremented by each fall and restoration, so that an earlier fall does not switch the animator off.</summary>
    private int _generation;

    /// <summary>Raised when the building begins to go down, in whatever way, or is restored.</summary>
    public event Action? StandingChanged;

    public bool isCollapseData => DestroyType == BuildingDestroyType.ByPhysics;

    private bool CanFall => !isDestroyed && DestroyType != BuildingDestroyType.Static;

    public void ApplyAmmoHit(int damage)
    {
        if (!CanFall)
            return;

        Health -= damage;
        if (Health < 1 && DestroyType == BuildingDestroyType.ByModelReplace)
            ShowCollapseModel();
    }

    public void OnTriggerEnter(Collider other)
    {
        // Vehicles knock buildings over; soldiers on foot do not.
        if (Enabled && CanFall && other is not CharacterController && other.Transform.Root.Object.GetBelow<BaseInitSystem>() is { } unit)
            RunOver(unit);
    }

    public void OnTriggerExit(Collider other) { }

    /// <summary>Destroys the building as a unit that drives into it would.</summary>
    public void RunOver(BaseInitSystem unit)
    {
        Vector3 push = unit.GetRigidbody()?.Velocity ?? default;
        if (DestroyType is BuildingDestroyType.ByModelReplace or BuildingDestroyType.ByPhysics)
            Fall(push, 0);
        else if (unit is VehicleInitSystem { vehicleComponents.vehicleController.vehicleOutput: { } output })
            Fall(push, output.currentSpeed);
    }

    /// <summary>Destroys the building in the way that its <see cref="BuildingDestroyType"/> says.</summary>
    /// <param name="push">Velocity of the vehicle that hit it.</param>
    /// <param name="speed">In km/h.</param>
    /// <param name="age">Seconds since the fall, which is shown as it looks by now.</param>
    public void Fall(Vector3 push, float speed, float age = 0)
    {
        if (!CanFall)
            return;

        Health = 0;
        if (DestroyType == BuildingDestroyType.ByModelReplace)
            ShowCollapseModel(age);
        else if (DestroyType == BuildingDestroyType.ByPhysics)
            ShowPhysicModel(push, age).Forget($"The collapse of {Name}");
        else
            PlayCollapseAnim(push, speed, age);
    }

    /// <summary>Restores the building as it was built.</summary>
    public void Restore()
    {
        if (!isDestroyed)
            return;

        (isDestroyed, Health) = (false, _builtHealth);
        _generation++;
        Transform.Rotation = _rotationBefore;
        MainModel?.Active = true;
        DestroyedModel?.Active = false;
        CollisionTrigger?.Active = true;
        CollapseAnimation?.Rebind();
        CollapseAnimation?.Enabled = false;
        if (CollapseAnimationClip is { Current: { } fall } player)
        {
            fall.Time = 0;
            player.Sample();
            player.Stop();
            player.Enabled = false;
        }

        StandingChanged?.Invoke();
    }

    /// <summary>Lets the building fall over.</summary>
    /// <param name="speed">In km/h.</param>
    /// <inheritdoc cref="Fall"/>
    public void PlayCollapseAnim(Vector3 direction, float speed, float age = 0)
    {
        MarkDestroyed(direction, speed);
        if (!isMasterServerObject && age <= JustNow && DestroyEffectType == BuildingDestroyEffectType.None && SndxManager.IsValid)
            SndxManager.Instance.AsyncPlayOneShot(Thud, Transform.Position);

        // The push has no direction if the vehicle stands still or comes down from above.
        Vector3 push = direction with { Y = 0 };
        bool isPushed = push.LengthSquared() > 1e-6f;
        if (DestroyType == BuildingDestroyType.ByCollapseAnimator && isMasterServerObject)
        {
            SwapModels();
        }
        else if (DestroyType == BuildingDestroyType.ByCollapseAnimator)
        {
            bool isReversed = Vector3.Dot(push, Transform.Forward) < 0;
            CollisionTrigger?.Active = false;
            if (isPushed)
                Transform.Rotation = Turn.Look(isReversed ? -push : push);
            if (CollapseAnimation is { } animator)
                FallAsync(animator, $"{(isReversed ? "Reverse" : "")}{(speed < FastCollapseSpeed ? "Nature" : "Fast")}Collapse", age).Forget($"The fall of {Name}");
            ShowDestroyEffect(age);
        }
        else if (DestroyType == BuildingDestroyType.ByCollapseAnimation)
        {
            if (isPushed)
                Transform.Rotation = Turn.Look(push);
            PlayClip(age);
        }
    }

    /// <summary>Replaces the building by its ruin.</summary>
    /// <inheritdoc cref="Fall"/>
    public void ShowCollapseModel(float age = 0)
    {
        MarkDestroyed(default, 0);
        SwapModels();
        ShowDestroyEffect(age);
    }

    /// <summary>Lets the building burst into pieces.</summary>
    /// <inheritdoc cref="Fall"/>
    public async Task ShowPhysicModel(Vector3 push = default, float age = 0)
    {
        MarkDestroyed(push, 0);
        MainModel?.Active = false;
        CollisionTrigger?.Active = false;
        if (age > JustNow)
            return;

        ShowDestroyEffect(age);
        Vector3 position = Transform.Position + Vector3.Transform(collapseDelta, Transform.Rotation);
        if (!await BuildingCollapseManager.Instance.LoadAsset(collapseData, position, Transform.Rotation, push) && !IsGone)
            Spawn(BUILDING_DESTROY_SPAWN_NAME);
    }

    protected override void OnCreated()
    {
        _builtHealth = Health;
        if (Transform.Children is [var parts, ..])
            (MainModel, DestroyedModel, CollisionTrigger) = (Find(nameof(MainModel)), Find(nameof(DestroyedModel)), Find(nameof(CollisionTrigger)));

        DestroyedModel?.Active = false;
        CollapseAnimation?.Enabled = false;
        if (CollapseAnimationClip is { } player)
        {
            player.Stop();
            (player.PlaysAtStart, player.Enabled) = (false, false);
        }

        SceneObject? Find(string name) => Transform.Children[0].Find(name)?.Object;
    }

    protected override void OnFirstFrame()
    {
        foreach (TriggerProxy? proxy in triggerProxies)
        {
            if (proxy is null)
                GameLog.Error(LogModule.System, $"Failed to find trigger proxy on {Name}");
            else
                proxy.triggerEnterAction += OnTriggerEnter;
        }
    }

    private void MarkDestroyed(Vector3 push, float speed)
    {
        if (!isDestroyed)
            _rotationBefore = Transform.Rotation;
        isDestroyed = true;
        _generation++;
        StandingChanged?.Invoke();
        VtrEventManager.DispatchEvent(new BuildingFellEvent { Place = Transform.Position, Push = push, Speed = speed });
    }

    private void SwapModels()
    {
        MainModel?.Active = false;
        DestroyedModel?.Active = true;
        CollisionTrigger?.Active = false;
    }

    /// <summary>Plays the fall, and switches the animator off some seconds later.</summary>
    private async Task FallAsync(Animator animator, string state, float age)
    {
        int fall = _generation;
        animator.Enabled = true;
        animator.Play(state);
        if (age > 0)
            animator.Advance(age);
        await Frame.Delay(MathF.Max(0, COLLAPSE_ANIMATOR_SHUTDOWN_MS / 1000f - age), Object.Token);
        if (fall == _generation)
            animator.Enabled = false;
    }

    private void PlayClip(float age)
    {
        if (CollapseAnimationClip is not { Clips: [var clip, ..] } player)
            return;

        player.Enabled = true;
        player.Play(clip.Name);
        player.Current!.Time = MathF.Min(age, clip.Length);
        player.Sample();
    }

    private void ShowDestroyEffect(float age)
    {
        if (!isMasterServerObject && age <= JustNow && DestroyEffectType != BuildingDestroyEffectType.None)
            Spawn(DestroyEffectType.ToString());
    }

    /// <summary>Shows an effect in the size of the building: the dust must hide the moment at which a house becomes its ruin.</summary>
    private void Spawn(string effect)
    {
        float size = MainModel?.Get<MeshRenderer>()?.Mesh?.Bounds.Size.Length() ?? EffectSize;
        PoolManager.CreateObject(effect, Transform.Position, Turn.Angles(Transform.Rotation))?.Transform.LocalScale = new Vector3(Math.Clamp(size / EffectSize, 0.5f, 3));
    }
}
