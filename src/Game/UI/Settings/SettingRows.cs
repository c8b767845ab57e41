using System.Globalization;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;

namespace Vantrel.Core;

/// <summary>Fills a list with settings, a row each, and hands on what the player changes. Labels and choices are text keys.</summary>
public sealed class SettingRows(Panel list, Action save)
{
    /// <summary>More choices than this are a list to open: nobody wants to step through them.</summary>
    private const int MostToStepThrough = 5;

    /// <summary>The rows of the last section, if there is one.</summary>
    private Panel? _section;

    /// <summary>Puts the rows that follow on a card of their own.</summary>
    public void AddSection(string title)
    {
        Control section = Template("SettingSection").CloneInto(list);
        UDocUIUtil.FindElement<TextBlock>(section, "title")!.Text = LocalizationManager.Get(title);
        _section = UDocUIUtil.FindElement<Panel>(section, "rows")!;
    }

    /// <param name="format">How the value is written. Without places behind the point there are whole numbers only.</param>
    public void AddSlider(string label, float value, float lowest, float highest, Action<float> change, string format = "0.0")
    {
        Control row = AddRow("SettingSlider", label);
        SliderField slider = UDocUIUtil.FindElement<SliderField>(row, "slider")!;
        TextBlock text = UDocUIUtil.FindElement<TextBlock>(row, "value")!;
        slider.Minimum = lowest;
        slider.Maximum = highest;
        slider.SetQuietly(value);
        text.Text = value.ToString(format, CultureInfo.InvariantCulture);
        slider.Changed += moved =>
        {
            float chosen = format == "0" ? MathF.Round(moved) : moved;
            slider.SetQuietly(chosen);
            text.Text = chosen.ToString(format, CultureInfo.InvariantCulture);
            change(chosen);
            save();
        };
    }

    /// <param name="choices">What to choose from; all there is if none is given.</param>
    public void AddOption<T>(string label, T value, Action<T> change, params T[] choices) where T : struct, Enum
    {
        T[] offered = choices.Length > 0 ? choices : Enum.GetValues<T>();
        string[] texts = [.. offered.Select(static choice => LocalizationManager.Get(choice.ToString()))];
        int chosen = Math.Max(0, Array.IndexOf(offered, value));
        Panel place = UDocUIUtil.FindElement<Panel>(AddRow("SettingOption", label), "control")!;
        if (offered.Length <= MostToStepThrough)
        {
            UdocPickerBuilder.BuildPicker(place, Template, texts, chosen, Choose);
            return;
        }

        var dropdown = new Dropdown { HorizontalAlignment = HorizontalAlignment.Stretch, VerticalAlignment = VerticalAlignment.Center };
        dropdown.SetChoices(texts);
        dropdown.SetQuietly(chosen);
        dropdown.Changed += Choose;
        place.Children.Add(dropdown);

        void Choose(int index)
        {
            change(offered[index]);
            save();
        }
    }

    /// <summary>Adds a row of the caller's own.</summary>
    public void Add(Control row) => (_section ?? list).Children.Add(row);

    private static TemplateSlot Template(string name) => (TemplateSlot)Application.Current!.FindResource(name)!;

    private Control AddRow(string template, string label)
    {
        Control row = Template(template).Clone();
        UDocUIUtil.FindElement<TextBlock>(row, "label")!.Text = LocalizationManager.Get(label);
        Add(row);
        return row;
    }
}
