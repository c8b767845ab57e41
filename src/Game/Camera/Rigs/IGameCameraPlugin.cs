namespace Vantrel.Core;

/// <summary>Controls the shared game camera while attached. Each kind of unit has its own plugin.</summary>
public interface IGameCameraPlugin
{
    GameCameraController? Controller { get; }
    bool IsAttached { get; }

    /// <summary>Whether a replay moves the camera.</summary>
    bool IsPlaybackControlled { get; }
    EPlayerCameraMode CameraMode { get; }
    Transform? CameraPoseRoot { get; }
    bool IsThermalVisionActive { get; }
    void OnAttach(GameCameraController controller);
    void OnDetach();

    /// <summary>Called when the game ends with the plugin attached. Its listeners must not receive events of the next game.</summary>
    void OnQuit();
    void TickFrame(float deltaTime);
    void TickFixed(float fixedDeltaTime);
    void TickLate();
    PlayerCameraControlState CaptureControlState();
    void BeginPlaybackControl();
    void ApplyPlaybackControl(in PlayerCameraControlState state, in PlayerCameraFrameContext frame);
    void EndPlaybackControl();
}

/// <summary>A unit that a player can look out of.</summary>
public interface IPlayerCameraRigProvider
{
    GameCameraRig CreatePlayerCameraRig();
}

/// <summary>Anything that the player can look through: a unit's rig, the free camera, or the observer's director.</summary>
public interface IPlayerCameraStateSource
{
    Camera? OutputCamera { get; }
    BaseInitSystem? ViewTarget { get; }
    Transform? CameraPoseRoot { get; }
    EPlayerCameraMode CameraMode { get; }
    bool IsThermalVisionActive { get; }
    PlayerCameraControlState CaptureControlState();
}
