namespace Vantrel.Core;

/// <summary>Tells the cameras of a running battle that the player changed something about them.</summary>
public sealed class SettingCallback
{
    public Action? OnCameraHeightChanged;
    public Action? OnCameraFovChanged;
    public Action? OnCameraExtraDistanceChanged;
    public Action? OnVehicleBlockCameraChanged;
}
