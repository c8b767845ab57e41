using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>
/// An element that paints itself: scopes, maps, sights. If that fails, it is reported and this element stays empty. The toolkit
/// alone would try again and again and show nothing new of any screen.
/// </summary>
public abstract class PaintedElement : Control
{
    public sealed override void Render(DrawingContext context)
    {
        try
        {
            Paint(context);
        }
        catch (Exception e)
        {
            EngineLog.Error($"{GetType().Name} '{Name}' could not be painted: {e.Message}", e);
        }
    }

    /// <summary>Paints the area of <see cref="Avalonia.Visual.Bounds"/>, from (0, 0). Call InvalidateVisual when the data has changed.</summary>
    protected abstract void Paint(DrawingContext context);
}
