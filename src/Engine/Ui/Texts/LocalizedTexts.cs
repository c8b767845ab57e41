using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;

namespace Vantrel.Engine;

/// <summary>
/// The localized texts of one element tree. They are updated when the tree enters a screen and after each change of language. A
/// property that code has set to another text since is left alone.
/// </summary>
internal sealed class LocalizedTexts
{
    private static readonly AvaloniaProperty[] Properties =
    [
        TextBlock.TextProperty, ContentControl.ContentProperty, HeaderedContentControl.HeaderProperty,
        TextBox.PlaceholderTextProperty, ComboBox.PlaceholderTextProperty, ToolTip.TipProperty
    ];

    private readonly List<Place> _places = [];

    private LocalizedTexts(Control root)
    {
        foreach (Control control in Elements.SelfAndDescendants(root))
            Collect(control);
    }

    /// <summary>Finds the keys in an element tree that was just built.</summary>
    public static void Bind(Control root)
    {
        var texts = new LocalizedTexts(root);
        if (texts._places.Count == 0)
            return;

        // Only trees on a screen subscribe, so that closed ones can be collected.
        root.AttachedToVisualTree += (_, _) =>
        {
            texts.Write();
            L10n.Changed += texts.Write;
        };
        root.DetachedFromVisualTree += (_, _) => L10n.Changed -= texts.Write;
    }

    private void Collect(Control control)
    {
        foreach (AvaloniaProperty property in Properties)
        {
            if (AvaloniaPropertyRegistry.Instance.IsRegistered(control, property)
                && control.GetValue(property) is string { Length: > 1 } text && text[0] == '@')
                _places.Add(new Place(control, property, text));
        }
    }

    private void Write()
    {
        foreach (Place place in _places)
            place.Write();
    }

    private sealed class Place(Control control, AvaloniaProperty property, string marked)
    {
        private readonly string _key = marked[1..];
        private object? _written = marked;

        public void Write()
        {
            if (!Equals(control.GetValue(property), _written))
                return;

            string text = L10n.Get(_key);
            if (control is TextBlock label && property == TextBlock.TextProperty)
                L10n.SetRich(label, text);
            else
                control.SetCurrentValue(property, text);
            _written = control.GetValue(property);
        }
    }
}
