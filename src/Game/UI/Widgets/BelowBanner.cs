using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Attached property for elements at the top of a screen: the advertising banner pushes them down.</summary>
public abstract class BelowBanner
{
    public static readonly AttachedProperty<bool> IsOnProperty = AvaloniaProperty.RegisterAttached<BelowBanner, Control, bool>("IsOn");

    static BelowBanner() => IsOnProperty.Changed.AddClassHandler<Control>(static (element, _) =>
    {
        element.AttachedToVisualTree += (_, _) => BannerOffsetHelper.Register(element);
        element.DetachedFromVisualTree += (_, _) => BannerOffsetHelper.Unregister(element);
    });

    public static bool GetIsOn(Control element) => element.GetValue(IsOnProperty);

    /// <summary>Must be called before the element is put on a screen.</summary>
    public static void SetIsOn(Control element, bool value) => element.SetValue(IsOnProperty, value);
}
