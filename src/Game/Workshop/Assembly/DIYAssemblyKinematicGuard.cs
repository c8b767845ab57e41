namespace Vantrel.Core;

/// <summary>Holds a body still while the vehicle around it is being put together, and remembers whether it may move afterwards.</summary>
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

    /// <summary>Lets go of every body of a vehicle.</summary>
    public static void RestoreAll(SceneObject root)
    {
        foreach (DIYAssemblyKinematicGuard guard in root.Collect<DIYAssemblyKinematicGuard>(inactive: true))
        {
            guard.Object.Get<RigidBody>()!.IsKinematic = guard._wasKinematic;
            guard.Remove();
        }
    }
}
