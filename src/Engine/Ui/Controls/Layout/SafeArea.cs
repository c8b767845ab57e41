using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// A panel that avoids notches and rounded corners. Its parent must fill the screen. Elements that follow a point of the scene
/// must be outside of it.
/// </summary>
public sealed class SafeArea : Panel
{
    /// <summary>Name of the safe area that a screen's content is moved into.</summary>
    public const string WrapperName = "__safe-area";

    /// <summary>
    /// Children of a screen's root with this class are kept out of the safe area, and drawn below it: images, and marks on the
    /// scene.
    /// </summary>
    public const string WholeScreenClass = "g-whole-screen";

    private UiHost? _ui;

    /// <summary>Whether the top and bottom edges are kept clear, too. If not, only the left and right ones are.</summary>
    public bool KeepsTopAndBottomClear { get; set; }

    /// <summary>Moves the content of a screen into a safe area. The root itself, and so its background, still covers everything.</summary>
    public static void Wrap(Panel root)
    {
        if (root.Children.Any(static child => child.Name == WrapperName))
            return;

        Control[] content = [.. root.Children.Where(static child => !child.Classes.Contains(WholeScreenClass))];
        root.Children.RemoveAll(content);
        var wrapper = new SafeArea { Name = WrapperName, KeepsTopAndBottomClear = true, ClipToBounds = true };
        wrapper.Children.AddRange(content);
        root.Children.Add(wrapper);
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _ui = UiHost.Of(this);
        if (_ui is null)
            return;

        _ui.SafeInsetsChanged += Apply;
        Apply(_ui.SafeInsets);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        _ui?.SafeInsetsChanged -= Apply;
        _ui = null;
        base.OnDetachedFromVisualTree(e);
    }

    private void Apply(Thickness insets) => Margin = KeepsTopAndBottomClear ? insets : new Thickness(insets.Left, 0, insets.Right, 0);
}
