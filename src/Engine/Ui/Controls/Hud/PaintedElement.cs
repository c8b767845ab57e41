using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>
/// Base class for elements that paint themselves: scopes, charts, sights. If painting fails, the error is logged and this element
/// stays incomplete. The toolkit alone would retry endlessly, and no screen would be updated any more.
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

    /// <summary>
    /// Paints the element's area, from (0, 0) to the size of <see cref="Avalonia.Visual.Bounds"/>. Call InvalidateVisual when the
    /// data has changed.
    /// </summary>
    protected abstract void Paint(DrawingContext context);
}
