using Avalonia.Controls;
using Avalonia.Markup.Xaml.Templates;
using Avalonia.Metadata;

namespace Vantrel.Engine;

/// <summary>Markup that code shows any number of times: a row, a card, a marker. The slot itself is never seen.</summary>
public sealed class TemplateSlot : Control
{
    private Control? _prototype;

    public TemplateSlot() => IsVisible = false;

    [Content, TemplateContent]
    public object? Template { get; set; }

    /// <summary>
    /// A hidden instance that stays in the slot, for bindings that lead into it. It shows how the clones are made and is none itself.
    /// </summary>
    public Control Prototype
    {
        get
        {
            if (_prototype is null)
            {
                _prototype = Clone();
                LogicalChildren.Add(_prototype);
                VisualChildren.Add(_prototype);
            }

            return _prototype;
        }
    }

    public Control Clone()
    {
        if (TemplateContent.Load(Template)?.Result is not { } clone)
            throw new InvalidOperationException($"The template '{Name}' is empty.");

        LocalizedTexts.Bind(clone);
        return clone;
    }

    /// <summary>Adds a clone as the last child of a panel.</summary>
    public Control CloneInto(Panel parent)
    {
        Control clone = Clone();
        parent.Children.Add(clone);
        return clone;
    }
}
