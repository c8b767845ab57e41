using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>Shows and hides elements by their scale, which is much cheaper than taking them out of the layout.</summary>
public static class UIExtension
{
    /// <summary>
    /// Transform of hidden elements. Immutable, so that it has no listeners, which would keep removed elements in memory.
    /// </summary>
    private static readonly ITransform Nothing = new ImmutableTransform(Matrix.CreateScale(0, 0));

    public static void SetVisible(this Control element, bool visible) => element.RenderTransform = visible ? null : Nothing;

    public static bool IsVisible(Control element) => element.RenderTransform != Nothing;

    /// <summary>Creates a clone for a pool. It is hidden, and lies in the same panel as its prototype.</summary>
    public static Control ActionOnCreate(TemplateSlot prototype)
    {
        Control clone = prototype.CloneInto((Panel)prototype.Parent!);
        clone.SetVisible(false);
        return clone;
    }

    public static void ActionOnGet(Control clone) => clone.SetVisible(true);

    public static void ActionOnRelease(Control clone)
    {
        clone.SetVisible(false);
        ActionOnDestroy(clone);
    }

    /// <summary>Removes a pooled clone from its panel.</summary>
    public static void ActionOnDestroy(Control clone) => (clone.Parent as Panel)?.Children.Remove(clone);
}
