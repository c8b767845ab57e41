/*
 * Builds the rows of the form, mostly by cloning a template into _rows and connecting its controls
 * to the caller's callbacks. Where a row needs its current value, it keeps it in a captured
 * parameter, and initial values are set quietly so that building the form reports no change. After
 * a player's change the callback runs before Validate, so validation sees the new value. The radio
 * button variants all end in ChooseOneOf, which holds the selection.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Layout;

namespace Vantrel.Core;

// Rows of the form. A row shows its initial value unchanged, even one outside the player's choices, and reports only the player's changes.
public sealed partial class BattleConfigCtrl
{
    private const string SelectedClass = "g-selected";

    private readonly MapThumbnailBinder _pictures = new(maxConcurrentLoads: 2);

    /// <summary>Adds an explanatory text.</summary>
    public void AddText(string text) => ((TextBlock)Add("tpl-bc-text")).Text = LocalizationManager.Get(text);

    /// <param name="wholeNumbers">Whether only whole numbers can be selected.</param>
    /// <param name="clamp">Limits the value further, depending on other rows.</param>
    public void AddSlider(string label, float value, float min, float max, bool wholeNumbers, Action<float> onChanged, Func<float, float>? clamp = null)
    {
        Control row = AddRow("tpl-bc-slider", label);
        SliderField slider = row.Part<SliderField>("slider");
        TextBlock text = row.Part<TextBlock>("value");
        (slider.Minimum, slider.Maximum, slider.TickFrequency, slider.IsSnapToTickEnabled) = (min, max, 1, wholeNumbers);
        slider.SetQuietly(value);
        // Written from the value and not from the slider: an initial 15 on a slider from 0 to 10
        // still reads 15.
        text.Text = Format(value, wholeNumbers);

        slider.Changed += chosen =>
        {
            // Suppose clamp allows at most 7 and the value is 7. Dragging to 9 gives 7, the handle
            // is moved back, and as 7 is already the value, nothing is reported. Because value is
            // updated below, the comparison is with the last accepted value and not the initial
            // one.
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

    /// <summary>Adds a slider with two handles for a range of whole numbers, from <paramref name="low"/> to <paramref name="high"/>.</summary>
    public void AddRangeSlider(string label, float minValue, float maxValue, float low, float high, Action<float> onMinChanged, Action<float> onMaxChanged)
    {
        Control row = AddRow("tpl-bc-range", label);
        RangeSlider slider = row.Part<RangeSlider>("slider");
        TextBlock text = row.Part<TextBlock>("value");
        slider.SetQuietly(minValue, maxValue, low, high);
        // Delegates run in the order they are added, so the caller has stored the new end before
        // ShowRange validates.
        slider.MinChanged += onMinChanged + ShowRange;
        slider.MaxChanged += onMaxChanged + ShowRange;
        // The argument is ignored, as ShowRange reads both ends from the slider; this call draws
        // the initial text.
        ShowRange(0);

        void ShowRange(float _)
        {
            // The three sections format positive, negative and zero numbers, so a range from -2 to
            // 3 reads "−2 … +3" and zero has no sign.
            text.Text = $"{slider.MinValue:+0;−0;0} … {slider.MaxValue:+0;−0;0}";
            Validate();
        }
    }

    /// <summary>Adds a stepper for one of several choices.</summary>
    /// <param name="options">Text keys.</param>
    public void AddOptionToggle(string label, IReadOnlyList<string> options, int selectedIndex, Action<int> onChanged)
    {
        // The options must not be empty and selectedIndex must be valid, because Show reads the
        // selected text at once.
        Control row = AddRow("tpl-bc-stepper", label);
        TextBlock text = row.Part<TextBlock>("value");
        Show();
        // Going back adds Count - 1 so that the remainder is never negative: with three options,
        // index 0 goes to (0 + 2) % 3 = 2, the last one.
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

    /// <summary>Adds an on/off stepper.</summary>
    public void AddToggle(string label, bool isOn, Action<bool> onChanged) =>
        AddOptionToggle(label, [nameof(EToggleOption.closed), nameof(EToggleOption.opened)], isOn ? 1 : 0, index => onChanged(index == 1));

    /// <summary>
    /// The click only runs the callback. Unlike a change in a value row, it does not lead to
    /// Validate here.
    /// </summary>
    public void AddButton(string label, string buttonText, Action onClick)
    {
        Button button = AddRow("tpl-bc-button", label).Part<Button>("button");
        button.Content = LocalizationManager.Get(buttonText);
        button.Click += (_, _) => onClick();
    }

    /// <summary>Adds a read-only value, which is shown unchanged.</summary>
    public void AddStats(string label, string value) => AddRow("tpl-bc-stats", label).Part<TextBlock>("value").Text = value;
    /// <summary>
    /// The overload decides the format: an int goes through LocalizationManager.Number, while a
    /// long or a float is written in the invariant culture, so 1.5 keeps its point in each
    /// language.
    /// </summary>
    public void AddStats(string label, int value) => AddStats(label, LocalizationManager.Number(value));
    public void AddStats(string label, long value) => AddStats(label, value.ToString(CultureInfo.InvariantCulture));
    public void AddStats(string label, float value) => AddStats(label, value.ToString(CultureInfo.InvariantCulture));

    /// <param name="onChanged">Called after each change of the text.</param>
    public void AddTextField(string label, string value, Action<string> onChanged)
    {
        TextField field = AddRow("tpl-bc-field", label).Part<TextField>("field");
        field.SetQuietly(value);
        field.Changed += onChanged + (_ => Validate());
    }

    /// <summary>Adds a list of choices, which are shown unchanged.</summary>
    public void AddDropdown(string label, string currentValue, IReadOnlyList<string> options, Action<string> onChanged)
    {
        Dropdown dropdown = AddRow("tpl-bc-dropdown", label).Part<Dropdown>("dropdown");
        // Copied so that a reported index still finds the right text if the caller changes the
        // list later.
        string[] choices = [.. options];
        // If the current value is not among the choices, IndexOf gives -1 and nothing is selected;
        // the placeholder then still shows the value.
        dropdown.PlaceholderText = currentValue;
        dropdown.SetChoices(choices);
        dropdown.SetQuietly(Array.IndexOf(choices, currentValue));
        dropdown.Changed += index =>
        {
            onChanged(choices[index]);
            Validate();
        };
    }

    /// <summary>Adds a container for the caller's own elements.</summary>
    public Panel AddEmbeddedContainer(string name)
    {
        var container = new StackPanel { Name = name, Spacing = 8, Margin = new Avalonia.Thickness(12, 4) };
        _rows.Children.Add(container);
        return container;
    }

    /// <summary>Adds radio buttons. Their texts are shown unchanged.</summary>
    public void AddRadioGroup(IReadOnlyList<string> labels, int selectedIndex, Action<int> onChanged)
    {
        var list = (Panel)Add("tpl-bc-choices");
        ChooseOneOf([.. labels.Select(label => AddChoice(list, label))], selectedIndex, onChanged);
    }

    /// <summary>Adds radio buttons with map images. Their texts are shown unchanged.</summary>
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

        // An index outside the list, such as -1 for no selection, gives a default entry here and
        // does not throw.
        _chosenMap = options.ElementAtOrDefault(selectedIndex).Map;
        ChooseOneOf(choices, selectedIndex, index =>
        {
            onChanged(index);
            // Assigned before the weather region is invalidated, so that a rebuild of the region
            // finds the new map.
            _chosenMap = options[index].Map;
            InvalidateRegion(WeatherRegion);
        });
    }

    /// <summary>Loads an image only once it comes into view: workshops have hundreds of maps, and an image takes a megabyte.</summary>
    private void LoadInSight(Icon picture, MapData map, int order)
    {
        picture.EffectiveViewportChanged += OnViewportChanged;

        void OnViewportChanged(object? sender, EffectiveViewportChangedEventArgs e)
        {
            // The viewport is given in the picture's own coordinates, so it is compared with a
            // rectangle at the origin. For a picture 300 below the top of a view 200 high, the
            // viewport spans -300 to -100 and misses it.
            if (!e.EffectiveViewport.Intersects(new Avalonia.Rect(picture.Bounds.Size)))
                return;
            // Detached before loading, so that further scrolling does not request the same image
            // again.
            picture.EffectiveViewportChanged -= OnViewportChanged;
            _pictures.Load(picture, map, order);
        }
    }

    /// <summary>Adds radio buttons for maps.</summary>
    public void AddMapListView(IReadOnlyList<MapData> maps, int selectedIndex, Action<MapData> onSelectionChanged) =>
        AddMapRadioGroup([.. maps.Select(static map => (map.GetDisplayName(), map))], selectedIndex, index =>
        {
            // Runs only on a click; the initially selected map brings up no notice.
            WorkshopUpdateNotice.Show(maps[index]);
            onSelectionChanged(maps[index]);
        });

    private void ChooseOneOf(Button[] choices, int selectedIndex, Action<int> onChanged)
    {
        // An index that matches no button leaves them all without highlight, which is how a list
        // without a selection appears.
        UpdateHighlight();
        for (int i = 0; i < choices.Length; i++)
        {
            // A for loop has one variable for all its rounds, so handlers that captured i would
            // all see its final value, choices.Length.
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

    /// <summary>
    /// The label is a text key, and a template used here must contain a TextBlock part named
    /// "label". Rows without a label go through Add directly.
    /// </summary>
    private Control AddRow(string template, string label)
    {
        Control row = Add(template);
        row.Part<TextBlock>("label").Text = LocalizationManager.Get(label);
        return row;
    }

    /// <summary>
    /// Without whole numbers, up to two decimals are shown and trailing zeros dropped: 0.756 gives
    /// "0.76" and 3 gives "3".
    /// </summary>
    private static string Format(float value, bool wholeNumbers) => value.ToString(wholeNumbers ? "0" : "0.##", CultureInfo.InvariantCulture);
}
