using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>A background as high as its text plus <see cref="ExtraHeight"/>, however much space there is.</summary>
public sealed class ContentFitSizeText : Border
{
    public ContentFitSizeText()
    {
        VerticalAlignment = Avalonia.Layout.VerticalAlignment.Top;
        ExtraHeight = 10;
    }

    /// <summary>Additional height: half above the text, half below.</summary>
    public double ExtraHeight
    {
        get => Padding.Top + Padding.Bottom;
        set => Padding = new Thickness(Padding.Left, value / 2, Padding.Right, value / 2);
    }
}
