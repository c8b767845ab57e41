using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>Shows and hides elements by their scale, which is much cheaper than taking them out of the layout.</summary>
public static class UIExtension
{
    /// <summary>Nobody listens to one that cannot change, so it holds no element that is gone.</summary>
    private static readonly ITransform Nothing = new ImmutableTransform(Matrix.CreateScale(0, 0));

    public static void SetVisible(this Control element, bool visible) => element.RenderTransform = visible ? null : Nothing;

    public static bool IsVisible(Control element) => element.RenderTransform != Nothing;

    /// <summary>What a pool does with its clones: a new one waits unseen beside its prototype.</summary>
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

    /// <summary>An element is gone once nothing holds it.</summary>
    public static void ActionOnDestroy(Control clone) => (clone.Parent as Panel)?.Children.Remove(clone);
}
