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

    /// <summary>After moving objects by hand, before querying them or letting bodies touch them. Each step begins with it.</summary>
    public static void SyncTransforms() => World.SyncTransforms();
}
