using Avalonia.Controls;
using Avalonia.Markup.Xaml.Templates;
using Avalonia.Metadata;

namespace Vantrel.Engine;

/// <summary>A template in markup that code clones any number of times: a row, a card, a marker. The slot itself is invisible.</summary>
public sealed class TemplateSlot : Control
{
    private Control? _prototype;

    public TemplateSlot() => IsVisible = false;

    [Content, TemplateContent]
    public object? Template { get; set; }

    /// <summary>A hidden instance in the slot, for bindings that lead into the template. It is not one of the clones.</summary>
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
