namespace Vantrel.Core;

/// <summary>A camera plugin that lends its camera to a short film.</summary>
public interface ICinematicCameraHost
{
    double FrameTimeSeconds { get; }
    float FrameDeltaTime { get; }
    Transform? CameraTransform { get; }

    /// <summary>The camera no longer moves with the unit.</summary>
    void DetachCameraForCinematic();
}

/// <summary>What the film of the player's end needs.</summary>
public interface IDeathCameraHost : ICinematicCameraHost
{
    /// <summary>A point of the wreck to which the place of the hit is fixed.</summary>
    Transform? GetPawnAnchor();
    void ToggleXRay(bool enabled);

    /// <summary>Shows how the shell went through the unit.</summary>
    void ToggleReplayXRay(bool enabled);
}

/// <summary>What the flight to a fresh unit needs.</summary>
public interface IIntroCameraHost : ICinematicCameraHost
{
    Transform? IntroBodyTransform { get; }
    void OnIntroEnter();
    float GetIntroStartDistance();

    /// <summary>Where the usual view begins. The unit may have moved since the last question.</summary>
    void GetIntroEndPose(out Vector3 position, out Quaternion rotation);
    void OnIntroExit();
    void OnIntroCompleted();
}
