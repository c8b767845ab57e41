using Avalonia;
using Avalonia.Controls;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>In the supervised edition, masks banned words as they are typed: <c>core:SafeInputFieldComponent.IsOn="True"</c> on a field.</summary>
public abstract class SafeInputFieldComponent
{
    public static readonly AttachedProperty<bool> IsOnProperty = AvaloniaProperty.RegisterAttached<SafeInputFieldComponent, TextField, bool>("IsOn");

    static SafeInputFieldComponent() =>
        IsOnProperty.Changed.AddClassHandler<TextField>(static (field, _) => field.Filter = GetIsOn(field) ? Censor : null);

    public static bool GetIsOn(Control field) => field.GetValue(IsOnProperty);
    public static void SetIsOn(Control field, bool isOn) => field.SetValue(IsOnProperty, isOn);

    private static string Censor(string text)
    {
        if (!GameDataManager.isSupervisedVersion || NetworkDelegateUtil.FilterCensorWordDelegate is not { } filter)
            return text;

        string masked = filter(text, out bool isCensorWords);
        return isCensorWords ? masked : text;
    }
}
