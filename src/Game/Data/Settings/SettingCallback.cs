namespace Vantrel.Core;

/// <summary>Notifies the game when the player has changed settings.</summary>
public sealed class SettingCallback
{
    public Action? OnCameraHeightChanged;
    public Action? OnCameraFovChanged;
    public Action? OnCameraExtraDistanceChanged;
    public Action? OnVehicleBlockCameraChanged;

    /// <summary>Raised when the settings have been closed and applied. Code that reads a setting only once has to read it again.</summary>
    public StableEvent OnSettingsClosed { get; } = new();
}
