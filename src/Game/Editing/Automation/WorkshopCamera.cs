/*
 * Reads and changes the camera of whichever workshop is open, for vehicles or for maps. Each
 * command first calls TryGet, which finds the camera through the current game mode, and fails with
 * its error if there is none. Commands that succeed end with Describe, so the reply shows the
 * camera's values after the change.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.GameMode;

/// <summary>Controls the open workshop's camera for automation tools.</summary>
public static class WorkshopCamera
{
    /// <summary>
    /// The error is empty on success, and the camera is null exactly when the result is false.
    /// </summary>
    public static bool TryGet([NotNullWhen(true)] out FreeCamera? camera, out string error)
    {
        // IsValid is checked before Instance is used, so a missing manager ends in the normal
        // error.
        BaseGameMode? mode = GameModeManager.IsValid ? GameModeManager.Instance.GetGameMode() : null;
        camera = ((mode as VehicleDIYGameMode)?.FreeCamSystem ?? (mode as MapDIYGameMode)?.FreeCamSystem)?.CameraController;
        error = camera is null ? "workshop camera is not ready." : "";
        return camera is not null;
    }

    public static WorkshopOpResult Describe()
    {
        if (!TryGet(out FreeCamera? camera, out string error))
            return WorkshopOpResult.Fail(error);

        // A camera without a target reports its pivot as (0.00,0.00,0.00).
        return WorkshopOpResult.Success(
            $"""
            pivot:{WorkshopFormat.Vector3(camera.target?.Position ?? default)}
            distance:{camera.GetDistance():F2}
            yaw:{camera.YawDeg:F1} pitch:{camera.PitchDeg:F1} roll:{camera.roll:F1}
            mode:{camera.currentMode}
            orthographic:{camera.IsOrthographic} orthoSize:{camera.OrthographicSize:F2}
            fov:{camera.Camera.FieldOfView:F1}
            rendererSlot:{camera.RendererSlot}
            """);
    }

    /// <summary>
    /// Changes the camera; null leaves a value as it is. If the mode is invalid,
    /// the command fails after it has changed position, distance and angles.
    /// </summary>
    public static WorkshopOpResult Set(Vector3? pivot, float? distance, float? yaw, float? pitch, float? roll, string? mode, bool? orthographic, float? orthoSize, float? fov)
    {
        if (!TryGet(out FreeCamera? camera, out string error))
            return WorkshopOpResult.Fail(error);

        if (pivot is { } place)
            camera.MoveTo(place);
        if (distance is { } far)
            camera.SetDistance(far);
        // SetOrbit needs both angles, so a missing one is filled with the current value: yaw 90
        // alone, at a pitch of 30, gives SetOrbit(90, 30).
        if (yaw is not null || pitch is not null)
            camera.SetOrbit(yaw ?? camera.YawDeg, pitch ?? camera.PitchDeg);
        if (roll is { } tilt)
            camera.roll = tilt;
        // An empty mode counts as unchanged, just like null.
        if (!string.IsNullOrEmpty(mode) && !TrySetMode(camera, mode, out error))
            return WorkshopOpResult.Fail(error);

        if (orthographic is { } isOrthographic)
            camera.SetOrthographic(isOrthographic);
        if (orthoSize is { } size)
            camera.SetOrthographicSize(size);
        if (fov is { } angle)
            camera.Camera.FieldOfView = angle;
        // Comes after all changes, so that one call covers them together.
        camera.SnapPose();
        return Describe();
    }

    public static WorkshopOpResult Orbit(float yawDelta, float pitchDelta, float distanceDelta)
    {
        if (!TryGet(out FreeCamera? camera, out string error))
            return WorkshopOpResult.Fail(error);

        camera.AddOrbit(yawDelta, pitchDelta, distanceDelta);
        return Describe();
    }

    /// <summary>
    /// Here a mode is required: null or an empty name fails, unlike in Set.
    /// </summary>
    public static WorkshopOpResult Preset(string? modeName)
    {
        if (!TryGet(out FreeCamera? camera, out string error) || !TrySetMode(camera, modeName, out error))
            return WorkshopOpResult.Fail(error);

        camera.SnapPose();
        return Describe();
    }

    private static bool TrySetMode(FreeCamera camera, string? name, out string error)
    {
        // TryParse also accepts numbers, so "99" would pass as a mode without the IsDefined check.
        bool isKnown = Enum.TryParse(name, ignoreCase: true, out FreeCamera.CameraMode mode) && Enum.IsDefined(mode);
        error = isKnown ? "" : $"unknown mode '{name}'. Valid: {string.Join(", ", Enum.GetNames<FreeCamera.CameraMode>())}";
        if (isKnown)
            camera.currentMode = mode;
        return isKnown;
    }
}
