using Avalonia;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>
/// Where a mark over the world stands. The toolkit's own transform tells of each of its numbers with an object, and dozens of marks
/// move in every frame.
/// </summary>
internal sealed class MutableTranslation : IMutableTransform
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
