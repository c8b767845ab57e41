namespace Vantrel.Core;

/// <summary>Creates the one shared camera on demand. It is removed with the local player.</summary>
public static class GameCameraSystem
{
    private static GameCameraController? _controller;

    public static GameCameraController? Current => _controller.Exists() ? _controller : null;

    public static Task<GameCameraController> EnsureAsync() => Task.FromResult(Current ?? (_controller = GameCameraFactory.CreateStructure()));

    public static void Destroy()
    {
        if (Current is { } controller)
            SceneNodeManager.ObjectDestroy(controller.RootTransform.Object);
        _controller = null;
    }

    /// <summary>Gives a borrowed camera back to the player's unit, unless the unit has left the scene meanwhile.</summary>
    public static void ResumePossessionView()
    {
        if (LocalPlayerController.Instance?.CameraManager.CurrentRig is { Owner.Entity: not null } rig)
            rig.Unpark();
    }

    /// <summary>The camera that the local player looks through; null if there is none, or it is switched off.</summary>
    public static Camera? ResolveAuthorityCamera() =>
        LocalPlayerController.Instance?.CameraManager.CurrentCameraSource?.OutputCamera is { } camera && camera.Exists() && camera.IsWorking
            ? camera
            : null;
}
