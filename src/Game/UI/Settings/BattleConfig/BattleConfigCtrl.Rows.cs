using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

// The rows of the form. Each shows its start value as given, even one that the player could not choose, and reports only what
// the player changes: a form that is confirmed untouched changes nothing.
public sealed partial class BattleConfigCtrl
{
    private const string SelectedClass = "g-selected";

    private readonly MapThumbnailBinder _pictures = new(maxConcurrentLoads: 2);

    /// <summary>A line that explains something.</summary>
    public void AddText(string text) => ((TextBlock)Add("tpl-bc-text")).Text = LocalizationManager.Get(text);

    /// <param name="wholeNumbers">The player chooses among whole numbers only.</param>
    /// <param name="clamp">Limits the dragged value further, by what other rows say.</param>
    public void AddSlider(string label, float value, float min, float max, bool wholeNumbers, Action<float> onChanged, Func<float, float>? clamp = null)
    {
        Control row = AddRow("tpl-bc-slider", label);
        GameSlider slider = Find<GameSlider>(row, "slider");
        TextBlock text = Find<TextBlock>(row, "value");
        slider.SetRange(min, max);
        slider.SetValueWithoutNotify(value);
        text.Text = Format(value, wholeNumbers);

        slider.onValueChanged += dragged =>
        {
            float rounded = wholeNumbers ? MathF.Round(dragged) : dragged;
            float allowed = clamp?.Invoke(rounded) ?? rounded;
            if (allowed != rounded)
                slider.SetValueWithoutNotify(allowed);
            if (allowed == value)
                return;

            value = allowed;
            text.Text = Format(value, wholeNumbers);
            onChanged(value);
        };
        slider.onDragEnded += () => slider.SetValueWithoutNotify(value);
    }

    /// <summary>Two whole offsets, the lower one first. Neither can pass the other.</summary>
    public void AddRangeSlider(string label, float minValue, float maxValue, float low, float high, Action<float> onMinChanged, Action<float> onMaxChanged)
    {
        Control row = AddRow("tpl-bc-range", label);
        TextBlock text = Find<TextBlock>(row, "value");
        ShowRange();
        Follow(Find<GameSlider>(row, "low"), low, value => MathF.Min(value, high), value => onMinChanged(low = value));
        Follow(Find<GameSlider>(row, "high"), high, value => MathF.Max(value, low), value => onMaxChanged(high = value));

        void ShowRange() => text.Text = $"{low:+0;−0;0} … {high:+0;−0;0}";

        void Follow(GameSlider slider, float value, Func<float, float> limit, Action<float> change)
        {
            slider.SetRange(minValue, maxValue);
            slider.SetValueWithoutNotify(value);
            slider.onValueChanged += dragged =>
            {
                float allowed = limit(MathF.Round(dragged));
                if (allowed == value)
                    return;

                change(value = allowed);
                ShowRange();
            };
            slider.onDragEnded += () => slider.SetValueWithoutNotify(value);
        }
    }

    /// <summary>One of several words, with a step to each side.</summary>
    /// <param name="options">Text keys.</param>
    public void AddOptionToggle(string label, IReadOnlyList<string> options, int selectedIndex, Action<int> onChanged)
    {
        Control row = AddRow("tpl-bc-stepper", label);
        TextBlock text = Find<TextBlock>(row, "value");
        Show();
        Find<Button>(row, "before").Click += (_, _) => Step(options.Count - 1);
        Find<Button>(row, "next").Click += (_, _) => Step(1);

        void Show() => text.Text = LocalizationManager.Get(options[selectedIndex]);

        void Step(int by)
        {
            selectedIndex = (selectedIndex + by) % options.Count;
            Show();
            onChanged(selectedIndex);
        }
    }

    /// <summary>On or off.</summary>
    public void AddToggle(string label, bool isOn, Action<bool> onChanged) =>
        AddOptionToggle(label, [nameof(EToggleOption.closed), nameof(EToggleOption.opened)], isOn ? 1 : 0, index => onChanged(index == 1));

    /// <summary>One of several battles, each with the picture of its map. Labels are shown as they are.</summary>
    public void AddRadioGroup(IReadOnlyList<(string Label, MapData Map)> options, int selectedIndex, Action<int> onChanged)
    {
        var list = new WrapPanel();
        _rows.Children.Add(list);
        Button[] choices = [.. options.Select(_ => (Button)GetTemplate("tpl-bc-map")!.CloneInto(list))];
        for (int i = 0; i < choices.Length; i++)
        {
            Find<TextBlock>(choices[i], "name").Text = options[i].Label;
            _pictures.Load(Find<Icon>(choices[i], "picture"), options[i].Map, order: i);
        }

        ChooseOneOf(choices, selectedIndex, onChanged);
    }

    /// <summary>One of several maps, with their pictures.</summary>
    public void AddMapListView(IReadOnlyList<MapData> maps, int selectedIndex, Action<MapData> onSelectionChanged) =>
        AddRadioGroup([.. maps.Select(static map => (map.GetDisplayName(), map))], selectedIndex, index => onSelectionChanged(maps[index]));

    private static void ChooseOneOf(Button[] choices, int selectedIndex, Action<int> onChanged)
    {
        Mark();
        for (int i = 0; i < choices.Length; i++)
        {
            int index = i;
            choices[i].Click += (_, _) =>
            {
                selectedIndex = index;
                Mark();
                onChanged(index);
            };
        }

        void Mark()
        {
            for (int i = 0; i < choices.Length; i++)
                choices[i].Classes.Set(SelectedClass, i == selectedIndex);
        }
    }

    private Control Add(string template) => GetTemplate(template)!.CloneInto(_rows);

    private Control AddRow(string template, string label)
    {
        Control row = Add(template);
        Find<TextBlock>(row, "label").Text = LocalizationManager.Get(label);
        return row;
    }

    private static T Find<T>(Control row, string name) where T : Control => UDocUIUtil.FindElement<T>(row, name)!;

    private static string Format(float value, bool wholeNumbers) => value.ToString(wholeNumbers ? "0" : "0.##", CultureInfo.InvariantCulture);
}
