namespace Vantrel.Core;

/// <summary>How a building goes down. The numbers stand in maps.</summary>
public enum BuildingDestroyType
{
    /// <summary>It falls over, the way that it is pushed.</summary>
    ByCollapseAnimator = 0,
    /// <summary>A ruin takes its place. The only kind that shells bring down.</summary>
    ByModelReplace = 1,
    Static = 2,
    /// <summary>It bursts into pieces.</summary>
    ByPhysics = 3,
    /// <summary>It plays its one clip.</summary>
    ByCollapseAnimation = 4
}

/// <summary>The name is that of the pooled effect.</summary>
public enum BuildingDestroyEffectType { None = 1, BuildingDestroy = 2 }

/// <summary>A part of a map that others can name by a number.</summary>
public class SceneObjectWithSerializedID : SceneComponent
{
    public int SerializedID;
}

/// <summary>Something on a map that vehicles knock down or shells destroy, once. Its parts lie below its first child, and are found by their names.</summary>
public sealed class Building : SceneObjectWithSerializedID, ITriggerHooks
{
    public const string BUILDING_DESTROY_SPAWN_NAME = "BuildingDestroy";
    public const int COLLAPSE_ANIMATOR_SHUTDOWN_MS = 10_000;

    /// <summary>In km/h. What is pushed more slowly sinks over; from here on it is thrown down.</summary>
    public const float FastCollapseSpeed = 10;

    /// <summary>Effects are made for a building with a diagonal of so many metres.</summary>
    private const float EffectSize = 13;

    public SceneObject? MainModel, DestroyedModel, CollisionTrigger;
    public Animator? CollapseAnimation;
    public AnimationPlayer? CollapseAnimationClip;
    public BuildingDestroyType DestroyType;
    public BuildingDestroyEffectType DestroyEffectType = BuildingDestroyEffectType.None;
    public int Health;

    /// <summary>Nobody watches: it shows no effect and no movement.</summary>
    public bool isMasterServerObject;
    public BuildingCollapseData? collapseData;

    /// <summary>Where the pieces lie, along the building's own axes.</summary>
    public Vector3 collapseDelta;
    public TriggerProxy?[] triggerProxies = [];
    [NotStored] public bool isDestroyed;

    /// <summary>It has just begun to go down, in whatever way.</summary>
    public event Action? Collapsed;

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
        // Nobody on foot knocks a barn over.
        if (CanFall && other is not CharacterController && other.Transform.Root.Object.GetBelow<BaseInitSystem>() is { } unit)
            RunOver(unit);
    }

    public void OnTriggerExit(Collider other) { }

    /// <summary>A unit has driven into it.</summary>
    public void RunOver(BaseInitSystem unit)
    {
        if (!CanFall)
            return;

        Health = 0;
        if (DestroyType == BuildingDestroyType.ByModelReplace)
            ShowCollapseModel();
        else if (DestroyType == BuildingDestroyType.ByPhysics)
            ShowPhysicModel(unit.GetRigidbody()?.Velocity ?? default).Forget($"The collapse of {Name}");
        else if (unit is VehicleInitSystem { vehicleComponents.vehicleController.vehicleOutput: { } output })
            PlayCollapseAnim(unit.GetRigidbody()?.Velocity ?? default, output.currentSpeed);
    }

    /// <param name="speed">In km/h.</param>
    public void PlayCollapseAnim(Vector3 direction, float speed)
    {
        MarkDestroyed();

        // A vehicle may stand still, or come down from above.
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
                FallAsync(animator, $"{(isReversed ? "Reverse" : "")}{(speed < FastCollapseSpeed ? "Nature" : "Fast")}Collapse").Forget($"The fall of {Name}");
            ShowDestroyEffect();
        }
        else if (DestroyType == BuildingDestroyType.ByCollapseAnimation)
        {
            if (isPushed)
                Transform.Rotation = Turn.Look(push);
            PlayClip();
        }
    }

    public void ShowCollapseModel()
    {
        MarkDestroyed();
        SwapModels();
        ShowDestroyEffect();
    }

    /// <param name="push">The velocity of what has hit it.</param>
    public async Task ShowPhysicModel(Vector3 push = default)
    {
        MarkDestroyed();
        MainModel?.Active = false;
        CollisionTrigger?.Active = false;
        ShowDestroyEffect();
        Vector3 place = Transform.Position + Vector3.Transform(collapseDelta, Transform.Rotation);
        if (!await BuildingCollapseManager.Instance.LoadAsset(collapseData, place, Transform.Rotation, push) && !IsGone)
            Spawn(BUILDING_DESTROY_SPAWN_NAME);
    }

    protected override void OnCreated()
    {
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

    private void MarkDestroyed()
    {
        isDestroyed = true;
        Collapsed?.Invoke();
    }

    private void SwapModels()
    {
        MainModel?.Active = false;
        DestroyedModel?.Active = true;
        CollisionTrigger?.Active = false;
    }

    /// <summary>What lies still needs no animator.</summary>
    private async Task FallAsync(Animator animator, string state)
    {
        animator.Enabled = true;
        animator.Play(state);
        await Frame.Delay(COLLAPSE_ANIMATOR_SHUTDOWN_MS / 1000f, Object.Token);
        animator.Enabled = false;
    }

    private void PlayClip()
    {
        if (CollapseAnimationClip is not { Clips: [var clip, ..] } player)
            return;

        player.Enabled = true;
        player.Play(clip.Name);
        player.Current!.Time = 0;
        player.Sample();
    }

    private void ShowDestroyEffect()
    {
        if (!isMasterServerObject && DestroyEffectType != BuildingDestroyEffectType.None)
            Spawn(DestroyEffectType.ToString());
    }

    /// <summary>The dust must hide the moment at which a house of any size becomes its ruin.</summary>
    private void Spawn(string effect)
    {
        float size = MainModel?.Get<MeshRenderer>()?.Mesh?.Bounds.Size.Length() ?? EffectSize;
        PoolManager.CreateObject(effect, Transform.Position, Turn.Angles(Transform.Rotation))?.Transform.LocalScale = new Vector3(Math.Clamp(size / EffectSize, 0.5f, 3));
    }
}
