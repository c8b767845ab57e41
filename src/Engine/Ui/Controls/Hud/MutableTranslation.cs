using Avalonia;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>
/// Translation of an element that moves often. Avalonia's own transform allocates an object for each change of a number, and dozens of markers move in
/// every frame.
/// </summary>
public sealed class MutableTranslation : IMutableTransform
{
    public event EventHandler? Changed;

    public Matrix Value { get; private set; } = Matrix.Identity;

    public void MoveTo(double x, double y)
    {
        if (x == Value.M31 && y == Value.M32)
            return;

        Value = Matrix.CreateTranslation(x, y);
        Changed?.Invoke(this, EventArgs.Empty);
    }
}
