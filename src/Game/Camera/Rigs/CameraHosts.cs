namespace Vantrel.Core;

/// <summary>A camera plugin that lends its camera to a cinematic.</summary>
public interface ICinematicCameraHost
{
    double FrameTimeSeconds { get; }
    float FrameDeltaTime { get; }
    Transform? CameraTransform { get; }

    /// <summary>Called before a cinematic moves the camera.</summary>
    void DetachCameraForCinematic();
}

/// <summary>The host of the killcam.</summary>
public interface IDeathCameraHost : ICinematicCameraHost
{
    /// <summary>A point of the unit, to which the place of the hit is fixed.</summary>
    Transform? GetPawnAnchor();
    void ToggleXRay(bool enabled);

    /// <summary>Shows or hides how the shell went through the unit.</summary>
    void ToggleReplayXRay(bool enabled);
}

/// <summary>The host of the intro.</summary>
public interface IIntroCameraHost : ICinematicCameraHost
{
    Transform? IntroBodyTransform { get; }
    void OnIntroEnter();
    float GetIntroStartDistance();

    /// <summary>The pose where the usual view begins. It changes when the unit moves.</summary>
    void GetIntroEndPose(out Vector3 position, out Quaternion rotation);
    void OnIntroExit();
    void OnIntroCompleted();
}
