using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Simulates smoke grenades, and keeps the clouds that hide vehicles for a while.</summary>
public sealed class SmokeAreaManager : IManager<SmokeAreaManager>
{
    private const string GRENADE_SPAWN_NAME = "SmokeGrenade";
    private const string GRENADE_BURST_SPAWN_NAME = "SmokeGrenade-Explode";
    private const string GRENADE_LAUNCH_SPAWN_NAME = "Muzzle_Smoke";
    private const string Template = "smokearea.prefab";

    /// <summary>Maximum number of clouds; beyond it the oldest is removed.</summary>
    private const int MaxClouds = 256;

    private const float GrenadeElevation = 32;
    private const float GrenadeGravity = 9.81f;

    /// <summary>Degrees a second.</summary>
    private const float GrenadeSpinSpeed = 540;

    /// <summary>Seconds until a grenade that has hit nothing bursts in the air.</summary>
    private const float GrenadeMaxFlyTime = 6;

    /// <summary>Distance from the hit surface at which a grenade bursts.</summary>
    private const float GrenadeBurstOffset = 0.35f;

    private static readonly QueryParameters Obstacles = new() { LayerMask = SceneLayers.EnvironmentMasks, Triggers = TriggerMode.Ignore };

    private readonly List<SmokeGrenade> _grenades = [];

    /// <summary>Pooled clouds.</summary>
    private readonly Stack<SceneObject> _smokeStack = new();

    /// <summary>Incremented when all clouds are cleared, so that a cloud still being created is dropped.</summary>
    private int _generation;

    public StableEvent<ThrowSmokeParameter> OnSmokeThrown { get; } = new();
    public StableEvent<CreateSmokeParameter> OnSmokeCreated { get; } = new();

    /// <summary>All present clouds.</summary>
    public List<ISmokeAreaComponent> SmokeAreaComponents { get; } = [];

    public void ThrowSmoke(ThrowSmokeParameter parameter)
    {
        Quaternion rotation = Turn.Look(parameter.Direction);
        PoolManager.CreateObject(GRENADE_LAUNCH_SPAWN_NAME, parameter.Position, Turn.Angles(rotation));

        // Range of a throw on level ground: v² sin 2α / g.
        (float sin, float cos) = MathF.SinCos(GrenadeElevation * Turn.ToRadians);
        float speed = MathF.Sqrt(parameter.Distance * GrenadeGravity / (2 * sin * cos));
        _grenades.Add(new SmokeGrenade
        {
            Visual = PoolManager.CreateObject(GRENADE_SPAWN_NAME, parameter.Position, Turn.Angles(rotation), recycleOldest: false),
            Position = parameter.Position,
            Velocity = speed * (parameter.Direction * cos + Vector3.UnitY * sin) + parameter.InheritVelocity,
            Rotation = rotation,
            SpinAxis = Vector3.Transform(Vector3.UnitZ, Turn.Look(Rand.Game.InSphere())),
            Vehicle = parameter.Vehicle,
            Duration = parameter.Duration,
            Scale = parameter.Scale
        });
        OnSmokeThrown.Invoke(parameter);
    }

    /// <summary>Lays a cloud. The first ones have to wait for their template.</summary>
    public async Task CreateSmoke(CreateSmokeParameter parameter)
    {
        int clearings = _generation;
        if (_smokeStack.TryPop(out SceneObject? node))
        {
            node.Transform.SetPose(parameter.Position, Quaternion.Identity);
            node.Active = true;
        }
        else if (await SimpleResourceManager.Instance.LoadPersistentAssetAsync<SceneObject>(Template) is { } template && clearings == _generation)
        {
            node = Scene.Instantiate(template, parameter.Position, Quaternion.Identity);
            node.KeepAcrossScenes();
        }

        if (node?.Get<ISmokeAreaComponent>() is { } area)
        {
            if (SmokeAreaComponents.Count == MaxClouds)
            {
                Clear(SmokeAreaComponents[0]);
                SmokeAreaComponents.RemoveAt(0);
            }

            area.SetSmoke(parameter.Time, parameter.Duration, parameter.Scale);
            SmokeAreaComponents.Add(area);
            AsyncRemoveSmoke(node, parameter.Duration - parameter.Time).Forget("Clearing smoke");
        }

        OnSmokeCreated.Invoke(parameter);
    }

    /// <summary>
    /// Removes all grenades and clouds. The clouds do not return to their pool: their delayed removal would add them a second time.
    /// </summary>
    public void ClearSmokes()
    {
        _generation++;
        _grenades.ForEach(static grenade => PoolManager.RecycleObject(GRENADE_SPAWN_NAME, grenade.Visual));
        _grenades.Clear();
        foreach (ISmokeAreaComponent area in SmokeAreaComponents)
        {
            Clear(area);
            area.SmokeTransform.Object.Destroy();
        }

        SmokeAreaComponents.Clear();
    }

    protected override void OnFrame(float dt)
    {
        for (int i = _grenades.Count - 1; i >= 0; i--)
        {
            SmokeGrenade grenade = _grenades[i];
            if (!AssetBundleManager.IsLoadingScene && Fly(ref grenade, dt))
            {
                _grenades[i] = grenade;
                continue;
            }

            _grenades.RemoveAt(i);
            PoolManager.RecycleObject(GRENADE_SPAWN_NAME, grenade.Visual);
            if (!AssetBundleManager.IsLoadingScene)
                Detonate(grenade);
        }
    }

    /// <returns>False if the grenade has reached the point where it bursts.</returns>
    private static bool Fly(ref SmokeGrenade grenade, float dt)
    {
        Vector3 step = grenade.Velocity * dt;
        float length = step.Length();
        if (length > 0 && Physics.Raycast(grenade.Position, step / length, out RayHit hit, length, Obstacles))
        {
            grenade.Position = hit.Point + hit.Normal * GrenadeBurstOffset;
            return false;
        }

        grenade.Position += step;
        grenade.Velocity.Y -= GrenadeGravity * dt;
        grenade.Rotation *= Quaternion.CreateFromAxisAngle(grenade.SpinAxis, GrenadeSpinSpeed * Turn.ToRadians * dt);
        grenade.FlyTime += dt;
        if (grenade.Visual.Exists())
            grenade.Visual.Transform.SetPose(grenade.Position, grenade.Rotation);
        return grenade.FlyTime < GrenadeMaxFlyTime;
    }

    private void Detonate(in SmokeGrenade grenade)
    {
        if (PoolManager.CreateObject(GRENADE_BURST_SPAWN_NAME, grenade.Position) is { } burst)
            burst.Transform.LocalScale = new Vector3(grenade.Scale);

        if (grenade.Duration <= 0)
            return;

        var cloud = new CreateSmokeParameter { Vehicle = grenade.Vehicle, Position = grenade.Position, Duration = grenade.Duration, Scale = grenade.Scale };
        CreateSmoke(cloud).Forget("Laying smoke");
    }

    private async Task AsyncRemoveSmoke(SceneObject node, float seconds)
    {
        await Frame.Delay(seconds, node.Token);
        ISmokeAreaComponent area = node.Get<ISmokeAreaComponent>()!;
        if (SmokeAreaComponents.Remove(area))
            Clear(area);

        // If all clouds were cleared in this frame, the node has been destroyed, and must not return to the pool.
        if (!node.IsPendingDestroy)
            _smokeStack.Push(node);
    }

    private static void Clear(ISmokeAreaComponent area)
    {
        area.SmokeTransform.Object.Active = false;
        (area as IRecyable)?.OnRecycled();
    }

    private struct SmokeGrenade
    {
        /// <summary>The visible grenade. Null if the effect was not loaded; the grenade flies all the same.</summary>
        public SceneObject? Visual;
        public Vector3 Position;
        public Vector3 Velocity;
        public Quaternion Rotation;
        public Vector3 SpinAxis;
        public float FlyTime;
        public BaseInitSystem? Vehicle;
        public float Duration;
        public float Scale;
    }
}
