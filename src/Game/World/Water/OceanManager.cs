namespace Vantrel.Core;

/// <summary>The water of the map: one level for the whole of it.</summary>
public sealed class OceanManager : IManager<OceanManager>
{
    private const float ColliderSize = 100_000;
    private const float ColliderThickness = 0.1f;

    /// <summary>What a map without water answers: nothing is ever this deep.</summary>
    private const float NoSea = -9999;

    private SceneObject? _collider;

    public bool IsOceanEnabled { get; private set; }
    public Vector3 Position { get; private set; }
    public Quaternion Rotation { get; private set; } = Quaternion.Identity;

    /// <summary>Fills the map. A second call for the same map does nothing.</summary>
    public void Initialize(Vector3 position, Quaternion rotation)
    {
        if (IsOceanEnabled)
            return;

        Position = position;
        Rotation = rotation;
        IsOceanEnabled = true;
        if (!_collider.IsAlive())
        {
            _collider = Scene.Create("OceanCollider");
            _collider.Layer = SceneLayers.WaterLayer;
            _collider.Add<BoxCollider>(static box =>
            {
                box.Size = new Vector3(ColliderSize, ColliderThickness, ColliderSize);
                box.Center = new Vector3(0, -ColliderThickness / 2, 0);
            });
        }

        _collider.Transform.SetPose(position, rotation);
    }

    public void Clear()
    {
        SceneNodeManager.ObjectDestroy(_collider);
        _collider = null;
        IsOceanEnabled = false;
    }

    public float GetSeaLevel() => IsOceanEnabled ? Position.Y : NoSea;

    /// <summary>Waves do not count.</summary>
    public bool IsUnderSea(Vector3 point) => point.Y < GetSeaLevel();
}
