namespace Vantrel.Core;

/// <summary>Tells the cameras and displays of a running battle that the player changed something about them.</summary>
public sealed class SettingCallback
{
    public Action? OnCameraHeightChanged;
    public Action? OnCameraFovChanged;
    public Action? OnCameraExtraDistanceChanged;
    public Action? OnVehicleBlockCameraChanged;

    /// <summary>The player has closed the settings. Displays read theirs when they open.</summary>
    public Action? OnSettingsClosed;
}
