using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Pair of opposing buttons, which are its two children. The first one is positive, and the only one to count if both are held.</summary>
public sealed class PositiveNegativeUIController : Panel
{
    /// <summary>Raised with 1, -1 or 0 when a button is pressed or released.</summary>
    public event Action<PositiveNegativeUIController, float>? OnPress;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        (PressUIController gas, PressUIController brake) = ((PressUIController)Children[0], (PressUIController)Children[1]);
        gas.OnPressUI += RaisePress;
        brake.OnPressUI += RaisePress;

        void RaisePress(PressUIController pedal, bool isPressed) => OnPress?.Invoke(this, gas.IsPressed ? 1 : brake.IsPressed ? -1 : 0);
    }
}
