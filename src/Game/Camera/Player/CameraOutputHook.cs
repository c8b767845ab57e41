namespace Vantrel.Core;

/// <summary>The last step before the picture: until then everything that moves cameras has run.</summary>
[FrameOrder(32000)]
public sealed class CameraOutputHook : SceneComponent
{
    public PlayerCameraManager? CameraManager;

    protected override void OnLateFrame(float dt) => CameraManager!.TickOutput(dt);
}
