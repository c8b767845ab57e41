namespace Vantrel.Core;

/// <summary>Tells the cameras and displays of a running battle that the player changed something about them.</summary>
public sealed class SettingCallback
{
    public Action? OnCameraHeightChanged;
    public Action? OnCameraFovChanged;
    public Action? OnCameraExtraDistanceChanged;
    public Action? OnVehicleBlockCameraChanged;

    /// <summary>
    /// The settings have closed, and what they showed is in force: whoever reads one when it begins hears this and reads it again.
    /// </summary>
    public StableEvent OnSettingsClosed { get; } = new();
}
