namespace Vantrel.Engine;

public static partial class Physics
{
    /// <summary>Seconds between two steps.</summary>
    public const float FixedStep = SceneHost.PhysicsStep;

    /// <summary>In metres per second squared.</summary>
    public static Vector3 Gravity
    {
        get => World.Gravity;
        set => World.Gravity = value;
    }

    private static PhysicsWorld World => SceneHost.Current.Service<PhysicsWorld>();

    /// <summary>Applies changed transforms to the colliders. Call it between moving objects and querying them; steps do so themselves.</summary>
    public static void SyncTransforms() => World.SyncTransforms();
}
