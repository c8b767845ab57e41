namespace Vantrel.Core;

/// <summary>Input of a part of an aircraft: an axis and a button.</summary>
public sealed class InputController
{
    public eInputSource InputSource;

    /// <summary>Whether to invert the input, for parts that work in reverse, such as rudders.</summary>
    public bool Invert;
    public float ManualInput;
    public bool ManualButtonPressed;

    [NotStored] private bool _wasPressed;

    public enum eInputSource { Manual = 0 }

    private bool IsManual => InputSource == eInputSource.Manual;

    public void SetInputSource(eInputSource source) => InputSource = source;

    public void SetManualInputMinusOneToOne(float value)
    {
        ManualInput = value;
        if (!IsManual)
            GameLog.Info(LogModule.Vehicle, "InputController - Setting manual input when not in manual input mode.");
    }

    public void SetManualInputButtonPressed(bool isPressed) => ManualButtonPressed = isPressed;

    public float GetAxisInput() => IsManual ? Math.Clamp(Invert ? -ManualInput : ManualInput, -1, 1) : 0;

    public bool GetButton() => _wasPressed = (IsManual && ManualButtonPressed) ^ Invert;

    /// <summary>Whether the button is pressed, but was not when last read.</summary>
    public bool GetButtonPressed()
    {
        bool wasPressed = _wasPressed;
        return GetButton() && !wasPressed;
    }
}
