namespace Vantrel.Core;

/// <summary>Thermal vision of a unit's camera.</summary>
public sealed class CameraThermalState
{
    public event Action<bool>? OnThermalVisionChanged;

    /// <summary>Raised when the player switches thermal vision, and not when a change of optics does.</summary>
    public event Action<bool>? OnUserToggleThermalVision;

    public bool IsActive { get; private set; }

    public void Change(Camera? camera, ThermalVisionProfile? profile, bool on)
    {
        IsActive = on;
        OnThermalVisionChanged?.Invoke(on);
        ThermalVisionUtil.ToggleThermal(camera, on, profile);
    }

    public void UserToggle(Camera? camera, ThermalVisionProfile? profile)
    {
        Change(camera, profile, !IsActive);
        OnUserToggleThermalVision?.Invoke(IsActive);
    }

    /// <summary>Switches the state off and removes all listeners. The camera's picture stays as it is.</summary>
    public void Clear()
    {
        IsActive = false;
        OnThermalVisionChanged = null;
        OnUserToggleThermalVision = null;
    }
}
