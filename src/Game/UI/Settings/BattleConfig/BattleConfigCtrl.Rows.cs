using System.Globalization;
using Avalonia.Controls;
using Avalonia.Layout;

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
    /// <param name="clamp">Limits the value further, by what other rows say.</param>
    public void AddSlider(string label, float value, float min, float max, bool wholeNumbers, Action<float> onChanged, Func<float, float>? clamp = null)
    {
        Control row = AddRow("tpl-bc-slider", label);
        SliderField slider = row.Part<SliderField>("slider");
        TextBlock text = row.Part<TextBlock>("value");
        (slider.Minimum, slider.Maximum, slider.TickFrequency, slider.IsSnapToTickEnabled) = (min, max, 1, wholeNumbers);
        slider.SetQuietly(value);
        text.Text = Format(value, wholeNumbers);

        slider.Changed += chosen =>
        {
            float allowed = clamp?.Invoke(chosen) ?? chosen;
            if (allowed != chosen)
                slider.SetQuietly(allowed);
            if (allowed == value)
                return;

            value = allowed;
            text.Text = Format(value, wholeNumbers);
            onChanged(value);
            Validate();
        };
    }

    /// <summary>Two whole offsets on one track, which goes from <paramref name="low"/> to <paramref name="high"/>.</summary>
    public void AddRangeSlider(string label, float minValue, float maxValue, float low, float high, Action<float> onMinChanged, Action<float> onMaxChanged)
    {
        Control row = AddRow("tpl-bc-range", label);
        RangeSlider slider = row.Part<RangeSlider>("slider");
        TextBlock text = row.Part<TextBlock>("value");
        slider.SetQuietly(minValue, maxValue, low, high);
        slider.MinChanged += onMinChanged + ShowRange;
        slider.MaxChanged += onMaxChanged + ShowRange;
        ShowRange(0);

        void ShowRange(float _)
        {
            text.Text = $"{slider.MinValue:+0;−0;0} … {slider.MaxValue:+0;−0;0}";
            Validate();
        }
    }

    /// <summary>One of several words, with a step to each side.</summary>
    /// <param name="options">Text keys.</param>
    public void AddOptionToggle(string label, IReadOnlyList<string> options, int selectedIndex, Action<int> onChanged)
    {
        Control row = AddRow("tpl-bc-stepper", label);
        TextBlock text = row.Part<TextBlock>("value");
        Show();
        row.Part<Button>("before").Click += (_, _) => Step(options.Count - 1);
        row.Part<Button>("next").Click += (_, _) => Step(1);

        void Show() => text.Text = LocalizationManager.Get(options[selectedIndex]);

        void Step(int by)
        {
            selectedIndex = (selectedIndex + by) % options.Count;
            Show();
            onChanged(selectedIndex);
            Validate();
        }
    }

    /// <summary>On or off.</summary>
    public void AddToggle(string label, bool isOn, Action<bool> onChanged) =>
        AddOptionToggle(label, [nameof(EToggleOption.closed), nameof(EToggleOption.opened)], isOn ? 1 : 0, index => onChanged(index == 1));

    public void AddButton(string label, string buttonText, Action onClick)
    {
        Button button = AddRow("tpl-bc-button", label).Part<Button>("button");
        button.Content = LocalizationManager.Get(buttonText);
        button.Click += (_, _) => onClick();
    }

    /// <summary>Something to read. The value is shown as it stands.</summary>
    public void AddStats(string label, string value) => AddRow("tpl-bc-stats", label).Part<TextBlock>("value").Text = value;
    public void AddStats(string label, int value) => AddStats(label, LocalizationManager.Number(value));
    public void AddStats(string label, long value) => AddStats(label, value.ToString(CultureInfo.InvariantCulture));
    public void AddStats(string label, float value) => AddStats(label, value.ToString(CultureInfo.InvariantCulture));

    /// <param name="onChanged">Hears of every letter.</param>
    public void AddTextField(string label, string value, Action<string> onChanged)
    {
        TextField field = AddRow("tpl-bc-field", label).Part<TextField>("field");
        field.SetQuietly(value);
        field.Changed += onChanged + (_ => Validate());
    }

    /// <summary>One of many texts, which are shown as they stand.</summary>
    public void AddDropdown(string label, string currentValue, IReadOnlyList<string> options, Action<string> onChanged)
    {
        Dropdown dropdown = AddRow("tpl-bc-dropdown", label).Part<Dropdown>("dropdown");
        string[] choices = [.. options];
        dropdown.PlaceholderText = currentValue;
        dropdown.SetChoices(choices);
        dropdown.SetQuietly(Array.IndexOf(choices, currentValue));
        dropdown.Changed += index =>
        {
            onChanged(choices[index]);
            Validate();
        };
    }

    /// <summary>Room among the rows for elements of the caller's own.</summary>
    public Panel AddEmbeddedContainer(string name)
    {
        var container = new StackPanel { Name = name, Spacing = 8, Margin = new Avalonia.Thickness(12, 4) };
        _rows.Children.Add(container);
        return container;
    }

    /// <summary>One of several texts, which are shown as they stand.</summary>
    public void AddRadioGroup(IReadOnlyList<string> labels, int selectedIndex, Action<int> onChanged)
    {
        var list = (Panel)Add("tpl-bc-choices");
        ChooseOneOf([.. labels.Select(label => AddChoice(list, label))], selectedIndex, onChanged);
    }

    /// <summary>One of several battles, each with the picture of its map. Labels are shown as they are.</summary>
    public void AddMapRadioGroup(IReadOnlyList<(string Label, MapData Map)> options, int selectedIndex, Action<int> onChanged)
    {
        var list = new WrapPanel();
        _rows.Children.Add(list);
        Button[] choices = [.. options.Select(_ => (Button)GetTemplate("tpl-bc-map")!.CloneInto(list))];
        for (int i = 0; i < choices.Length; i++)
        {
            choices[i].Part<TextBlock>("name").Text = options[i].Label;
            LoadInSight(choices[i].Part<Icon>("picture"), options[i].Map, order: i);
        }

        _chosenMap = options.ElementAtOrDefault(selectedIndex).Map;
        ChooseOneOf(choices, selectedIndex, index =>
        {
            onChanged(index);
            _chosenMap = options[index].Map;
            InvalidateRegion(WeatherRegion);
        });
    }

    /// <summary>Workshops have hundreds of maps, and a picture takes a megabyte.</summary>
    private void LoadInSight(Icon picture, MapData map, int order)
    {
        picture.EffectiveViewportChanged += OnViewportChanged;

        void OnViewportChanged(object? sender, EffectiveViewportChangedEventArgs e)
        {
            if (!e.EffectiveViewport.Intersects(new Avalonia.Rect(picture.Bounds.Size)))
                return;
            picture.EffectiveViewportChanged -= OnViewportChanged;
            _pictures.Load(picture, map, order);
        }
    }

    /// <summary>One of several maps, with their pictures.</summary>
    public void AddMapListView(IReadOnlyList<MapData> maps, int selectedIndex, Action<MapData> onSelectionChanged) =>
        AddMapRadioGroup([.. maps.Select(static map => (map.GetDisplayName(), map))], selectedIndex, index =>
        {
            WorkshopUpdateNotice.Show(maps[index]);
            onSelectionChanged(maps[index]);
        });

    private void ChooseOneOf(Button[] choices, int selectedIndex, Action<int> onChanged)
    {
        UpdateHighlight();
        for (int i = 0; i < choices.Length; i++)
        {
            int index = i;
            choices[i].Click += (_, _) =>
            {
                selectedIndex = index;
                UpdateHighlight();
                onChanged(index);
                Validate();
            };
        }

        void UpdateHighlight()
        {
            for (int i = 0; i < choices.Length; i++)
                choices[i].Classes.Set(SelectedClass, i == selectedIndex);
        }
    }

    private Button AddChoice(Panel list, string text)
    {
        var choice = (Button)GetTemplate("tpl-bc-choice")!.CloneInto(list);
        choice.Content = text;
        return choice;
    }

    private Control Add(string template) => GetTemplate(template)!.CloneInto(_rows);

    private Control AddRow(string template, string label)
    {
        Control row = Add(template);
        row.Part<TextBlock>("label").Text = LocalizationManager.Get(label);
        return row;
    }

    private static string Format(float value, bool wholeNumbers) => value.ToString(wholeNumbers ? "0" : "0.##", CultureInfo.InvariantCulture);
}
