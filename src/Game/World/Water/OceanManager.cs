namespace Vantrel.Core;

/// <summary>
/// The water of the map: one level for the whole of it. Waves are rendered by
/// <see cref="WaterSystem"/>, and never affect a battle.
/// </summary>
public sealed class OceanManager : IManager<OceanManager>
{
    private const string RigName = "waterrig.prefab";
    private const float ColliderSize = 100_000;
    private const float ColliderThickness = 0.1f;
    private const float FullWeight = 15;

    /// <summary>Sea level of a map without water: no position is below it.</summary>
    private const float NoSea = -9999;

    private SceneObject? _collider, _rig;

    /// <summary>Number of the current rig: one that is loaded too late is dropped.</summary>
    private int _generation;

    public bool IsOceanEnabled { get; private set; }
    public Vector3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    /// <summary>Whether the map shows its water itself, so there are no waves.</summary>
    public bool IsReuseSceneObject { get; private set; }

    /// <summary>
    /// Creates the water of the map. The level is valid at once, even while the waves are still loading. Does nothing if
    /// there is water already.
    /// </summary>
    public void AsyncInitialize(Vector3 position, Quaternion rotation, bool reuseSceneObject)
    {
        if (IsOceanEnabled)
            return;

        (Position, Rotation, IsReuseSceneObject, IsOceanEnabled) = (position, rotation, reuseSceneObject, true);
        PlaceCollider();
        if (!WaterSystem.IsValid)
            return;

        WaterSystem.Instance.SetSeaLevel(position.Y);
        if (!reuseSceneObject)
            SpawnRigAsync(++_generation).Forget("Bringing the sea");
    }

    public void Clear()
    {
        _generation++;
        if (WaterSystem.IsValid)
            WaterSystem.Instance.Deactivate();

        // Objects are removed at the end of the frame. Switch them off now, or a catalogue that is loaded before that would find the rig.
        foreach (SceneObject? part in (ReadOnlySpan<SceneObject?>)[_rig, _collider])
        {
            if (!part.Exists())
                continue;
            part.Active = false;
            SceneNodeManager.ObjectDestroy(part);
        }

        (_rig, _collider, IsOceanEnabled) = (null, null, false);
    }

    /// <summary>Makes waves around a point.</summary>
    public void CreateInteractWave(Vector3 position, WaveInteractParameter parameter)
    {
        if (IsOceanEnabled && WaterSystem.IsValid)
            WaterSystem.Instance.AddDisturb(position, Math.Clamp(parameter.weight / FullWeight, -1, 1), parameter.radius);
    }

    public float GetSeaLevel() => IsOceanEnabled ? Position.Y : NoSea;

    /// <summary>Height of the water at a point. The level is the same everywhere.</summary>
    public float SampleSeaLevel(Vector3 point) => GetSeaLevel();

    /// <summary>Whether a point is below the water level. Waves do not count.</summary>
    public bool IsUnderSea(Vector3 point) => point.Y < GetSeaLevel();

    /// <summary>Whether a camera below the surface shows the underwater effects.</summary>
    public bool HasUnderWater() => WaterSystem.IsReady;

    private void PlaceCollider()
    {
        if (!_collider.Exists())
        {
            _collider = Scene.Create("OceanCollider");
            _collider.Layer = SceneLayers.WaterLayer;
            _collider.Add<BoxCollider>(static box =>
            {
                box.Size = new Vector3(ColliderSize, ColliderThickness, ColliderSize);
                box.Center = new Vector3(0, -ColliderThickness / 2, 0);
            });
        }

        _collider.Transform.SetPose(Position, Rotation);
    }

    private async Task SpawnRigAsync(int generation)
    {
        SceneObject? template;
        try
        {
            template = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(RigName);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.ErrorWithCause(LogModule.Resource, $"[Water] rig {RigName} failed to load: {e.Message}", e);
            return;
        }

        // A stale rig must never stand in the scene: it would take the place of the right one.
        if (template is null || generation != _generation || IsGone)
            return;

        _rig = Scene.Instantiate(template, Position, Rotation);
        await WaterSystem.Instance.ActivateAsync();
    }
}
