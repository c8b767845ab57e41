using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>A background that is as high as the text on it and a little more, however much room there is.</summary>
public sealed class ContentFitSizeText : Border
{
    public ContentFitSizeText()
    {
        VerticalAlignment = Avalonia.Layout.VerticalAlignment.Top;
        ExtraHeight = 10;
    }

    /// <summary>Half of it lies above the text, half below.</summary>
    public double ExtraHeight
    {
        get => Padding.Top + Padding.Bottom;
        set => Padding = new Thickness(Padding.Left, value / 2, Padding.Right, value / 2);
    }
}
