namespace Vantrel.Core;

/// <summary>The last step before the picture is drawn, after everything that moves cameras.</summary>
[FrameOrder(32000)]
public sealed class CameraOutputHook : SceneComponent
{
    public PlayerCameraManager? CameraManager;

    protected override void OnLateFrame(float dt) => CameraManager!.TickOutput(dt);
}
