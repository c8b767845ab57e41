namespace Vantrel.Core;

/// <summary>Keeps a body kinematic while its vehicle is being assembled, and remembers its previous state.</summary>
public sealed class DIYAssemblyKinematicGuard : SceneComponent
{
    private bool _wasKinematic;

    public static void Hold(RigidBody body)
    {
        if (body.Object.Get<DIYAssemblyKinematicGuard>() is not null)
            return;

        body.Object.Add<DIYAssemblyKinematicGuard>(guard => guard._wasKinematic = body.IsKinematic);
        body.IsKinematic = true;
    }

    /// <summary>Restores the previous state of the bodies in a vehicle or trailer.</summary>
    public static void RestoreAll(SceneObject root)
    {
        foreach (DIYAssemblyKinematicGuard guard in root.Collect<DIYAssemblyKinematicGuard>(inactive: true))
        {
            guard.Object.Get<RigidBody>()!.IsKinematic = guard._wasKinematic;
            guard.Remove();
        }
    }
}
