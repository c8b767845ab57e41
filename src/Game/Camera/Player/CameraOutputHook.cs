namespace Vantrel.Core;

/// <summary>Updates the player's view at the end of each frame, after everything that moves cameras.</summary>
[FrameOrder(32000)]
public sealed class CameraOutputHook : SceneComponent
{
    public PlayerCameraManager? CameraManager;

    protected override void OnLateFrame(float dt) => CameraManager!.TickOutput(dt);
}
