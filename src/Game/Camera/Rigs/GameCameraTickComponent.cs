/*
 * Passes the update, fixed and late phases on to the plugin that is active on the configured
 * controller, and skips all three without a controller or during playback.
 */
namespace Vantrel.Core;

public struct GameCameraTickConfig
{
    public GameCameraController? controller;
}

/// <summary>Moves the shared camera after the units have moved. Does nothing while a replay moves the camera.</summary>
public sealed class GameCameraTickComponent : GameComponent<GameCameraTickConfig>, IUpdatable, IFixedUpdatable, ILateUpdatable
{
    public override int UpdateOrder => ComponentOrder.Camera;

    public void Update(float dt)
    {
        if (Config.controller is not { IsPlaybackControlled: false } controller)
            return;

        // Both values are stored before the plugin runs, because HostedCameraPlugin reads them
        // back from the controller, even in TickLate, which receives no delta.
        controller.FrameTimeSeconds = GameTime.Exact;
        controller.FrameDeltaTime = dt;
        controller.ActivePlugin?.TickFrame(dt);
    }

    public void FixedUpdate(float step)
    {
        if (Config.controller is not { IsPlaybackControlled: false } controller)
            return;

        controller.FixedFrameDeltaTime = step;
        controller.ActivePlugin?.TickFixed(step);
    }

    public void LateUpdate(float dt)
    {
        if (Config.controller is { IsPlaybackControlled: false } controller)
            controller.ActivePlugin?.TickLate();
    }
}
