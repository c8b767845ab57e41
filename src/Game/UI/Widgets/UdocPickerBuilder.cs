using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Builds a small stepper: the selected text between two buttons, and a dot for each choice.</summary>
public static class UdocPickerBuilder
{
    private const string PickerTemplate = "tpl-picker", DotTemplate = "tpl-picker-dot";
    private const string DotActiveClass = "g-picker-dot-active";

    /// <param name="wrap">Parent of the picker; cleared first.</param>
    /// <param name="templates">Finds templates by name.</param>
    /// <param name="displayTexts">The choices, at least one.</param>
    /// <param name="selectedIndex">The choice to begin with.</param>
    /// <param name="onChanged">Called with the index of each new choice.</param>
    public static void BuildPicker(
        Panel wrap, Func<string, TemplateSlot?> templates, IReadOnlyList<string> displayTexts, int selectedIndex, Action<int>? onChanged)
    {
        wrap.Children.Clear();
        Control picker = templates(PickerTemplate)!.CloneInto(wrap);
        TextBlock value = picker.Part<TextBlock>("picker-value");
        Panel dots = picker.Part<Panel>("picker-dots");
        TemplateSlot dot = templates(DotTemplate)!;
        for (int i = 0; i < displayTexts.Count; i++)
            dot.CloneInto(dots);

        int current = selectedIndex;
        Show();
        picker.Part<Button>("picker-prev").Click += (_, _) => Step(-1);
        picker.Part<Button>("picker-next").Click += (_, _) => Step(1);

        void Step(int step)
        {
            current = (current + step + displayTexts.Count) % displayTexts.Count;
            Show();
            onChanged?.Invoke(current);
        }

        void Show()
        {
            value.Text = displayTexts[current];
            for (int i = 0; i < dots.Children.Count; i++)
                dots.Children[i].Classes.Set(DotActiveClass, i == current);
        }
    }
}
