using System.Globalization;
using Avalonia.Controls;
using Avalonia.Layout;

namespace Vantrel.Core;

/// <summary>Reference to a stored setting, as in <c>() => ref setting.isMinimap</c>.</summary>
public delegate ref T SettingField<T>();

/// <summary>
/// Builds a list of setting rows. After every change, all rows show the stored values, and groups are shown or hidden. Labels are text
/// keys. The elements of a row "Vsync" are named "gen_VsyncLabel" and "gen_VsyncDropdown".
/// </summary>
/// <param name="apply">Applies the changed settings. Also called while a slider moves; the profile is saved when it is released.</param>
public sealed class SettingRows(Panel list, Action? apply = null)
{
    /// <summary>Above this number, a drop-down list replaces the stepper.</summary>
    private const int MaxStepperChoices = 5;

    private readonly List<Action> _refreshers = [];

    /// <summary>Parents of the next section and the next row.</summary>
    private Panel _sections = list, _rows = list;

    /// <summary>Shows the stored values.</summary>
    public void Refresh() => _refreshers.ForEach(static refresh => refresh());

    /// <summary>Calls the action now and at every refresh.</summary>
    public void AddRefresher(Action refresh)
    {
        _refreshers.Add(refresh);
        refresh();
    }

    /// <summary>Starts a card, which contains the following rows.</summary>
    public void AddSection(string name, string title)
    {
        Control section = UDocUIUtil.SharedTemplate("SettingSection").Clone();
        Name<TextBlock>(section, "title", $"{name}Title").Text = LocalizationManager.Get(title);
        _rows = section.Part<Panel>("rows");
        _sections.Children.Add(section);
    }

    /// <summary>Adds rows that are shown only under a condition.</summary>
    public void AddGroup(string name, Func<bool> isShown, Action addRows)
    {
        Panel rows = _rows;
        _rows = AddPanel(rows, name, isShown);
        addRows();
        _rows = rows;
    }

    /// <summary>Adds sections that are shown only under a condition.</summary>
    public void AddSections(string name, Func<bool> isShown, Action addSections)
    {
        Panel sections = _sections;
        StackPanel group = AddPanel(sections, name, isShown);
        group.Spacing = 8;
        _sections = group;
        addSections();
        _sections = _rows = sections;
    }

    /// <summary>Adds an explanatory text.</summary>
    public void AddText(string name, string text)
    {
        var line = (TextBlock)UDocUIUtil.SharedTemplate("SettingText").Clone();
        (line.Name, line.Text) = ($"gen_{name}", LocalizationManager.Get(text));
        Add(line);
    }

    /// <param name="format">Number format of the value. With "0", only whole numbers can be selected.</param>
    public void AddSlider(string name, string label, SettingField<float> field, float lowest, float highest, string format = "0.0") =>
        AddSlider(name, label, () => field(), value => field() = value, lowest, highest, format);

    public void AddSlider(string name, string label, Func<float> read, Action<float> write, float lowest, float highest, string format)
    {
        Control row = MakeRow("SettingSlider", name, label);
        CustomSlider slider = Name<CustomSlider>(row, "slider", $"{name}Slider");
        TextBlock text = Name<TextBlock>(row, "value", $"{name}Value");
        (slider.Minimum, slider.Maximum) = (lowest, highest);
        Add(row);
        AddRefresher(() =>
        {
            slider.SetQuietly(read());
            text.Text = read().ToString(format, CultureInfo.InvariantCulture);
        });
        slider.onPointerUp += static _ => CommonDataManager.Instance.SaveStorage();
        slider.Changed += moved =>
        {
            write(format == "0" ? MathF.Round(moved) : moved);
            Commit(isFinal: !slider.IsHeld);
        };
    }

    /// <param name="then">Called after a change.</param>
    /// <param name="choices">The available choices; null for all values.</param>
    public void AddOption<T>(string name, string label, SettingField<T> field, Action? then = null, T[]? choices = null) where T : struct, Enum =>
        AddChoice(name, label, () => field(), value =>
        {
            field() = value;
            then?.Invoke();
        }, [.. (choices ?? Enum.GetValues<T>()).Select(static choice => (choice, TextOf(choice)))]);

    /// <summary>Adds an on/off choice for a boolean. Returns the row.</summary>
    public Control AddSwitch(string name, string label, Func<bool> read, Action<bool> write) =>
        AddChoice(name, label, read, write, [(false, TextOf(EToggleOption.closed)), (true, TextOf(EToggleOption.opened))]);

    /// <summary>Adds a choice whose texts are shown unchanged. A stored value that is not among the choices is shown, too.</summary>
    /// <param name="isList">Always use a drop-down list, for choices that are too expensive to step through.</param>
    public Control AddChoice<T>(string name, string label, Func<T> read, Action<T> write, IEnumerable<(T Value, string Text)> choices, bool isList = false) where T : notnull
    {
        Control row = MakeRow("SettingOption", name, label);
        Panel host = Name<Panel>(row, "control", $"{name}Dropdown");
        List<(T Value, string Text)> offered = [.. choices];
        int shown = -1;
        Add(row);
        AddRefresher(() =>
        {
            int stored = offered.FindIndex(choice => choice.Value.Equals(read()));
            if (stored < 0)
            {
                stored = offered.Count;
                offered.Add((read(), TextOf(read())));
            }

            if (stored != shown)
                BuildPicker(host, offered.ConvertAll(static choice => choice.Text), shown = stored, Choose, isList);
        });
        return row;

        void Choose(int index)
        {
            write(offered[shown = index].Value);
            Commit(isFinal: true);
        }
    }

    public void AddButton(string name, string label, string caption, Action onClick)
    {
        Control row = MakeRow("SettingButton", name, label);
        Button button = Name<Button>(row, "button", $"{name}Button");
        button.Content = LocalizationManager.Get(caption);
        button.Click += (_, _) => onClick();
        Add(row);
    }

    /// <summary>Adds a vector of three numbers. Rejects numbers whose absolute value exceeds <paramref name="limit"/>.</summary>
    public void AddVector(string name, string label, SettingField<Vector3> field, float limit, Action then)
    {
        Control row = MakeRow("SettingVector", name, label);
        foreach ((int axis, char letter) in "XYZ".Index())
        {
            FloatField number = Name<FloatField>(row, $"{letter}", $"{name}{letter}");
            AddRefresher(() => number.SetWithoutNotify(field()[axis]));
            number.Changed += value =>
            {
                if (MathF.Abs(value) <= limit)
                {
                    field()[axis] = value;
                    then();
                }

                Commit(isFinal: true);
            };
        }

        Add(row);
    }

    /// <summary>Adds a row that the caller has built.</summary>
    public void Add(Control row) => _rows.Children.Add(row);

    /// <summary>Applies a change, and saves it if it is final. Call this after changes by the caller's own buttons, too.</summary>
    public void Commit(bool isFinal)
    {
        apply?.Invoke();
        Refresh();
        if (isFinal)
            CommonDataManager.Instance.SaveStorage();
    }

    private static string TextOf<T>(T value) where T : notnull => LocalizationManager.Get(value.ToString()!);

    private static void BuildPicker(Panel host, List<string> texts, int chosen, Action<int> onChosen, bool isList)
    {
        if (!isList && texts.Count <= MaxStepperChoices)
        {
            UdocPickerBuilder.BuildPicker(host, UDocUIUtil.SharedTemplate, texts, chosen, onChosen);
            return;
        }

        var dropdown = new Dropdown { HorizontalAlignment = HorizontalAlignment.Stretch, VerticalAlignment = VerticalAlignment.Center };
        dropdown.SetChoices(texts);
        dropdown.SetQuietly(chosen);
        dropdown.Changed += onChosen;
        host.Children.Clear();
        host.Children.Add(dropdown);
    }

    private static Control MakeRow(string template, string name, string label)
    {
        Control row = UDocUIUtil.SharedTemplate(template).Clone();
        Name<TextBlock>(row, "label", $"{name}Label").Text = LocalizationManager.Get(label);
        return row;
    }

    /// <summary>Renames a part of a row. Call this before the row is added to the list: on the screen, names can no longer change.</summary>
    private static T Name<T>(Control row, string part, string name) where T : Control
    {
        T element = row.Part<T>(part);
        element.Name = $"gen_{name}";
        return element;
    }

    private StackPanel AddPanel(Panel parent, string name, Func<bool> isShown)
    {
        var group = new StackPanel { Name = $"gen_{name}" };
        parent.Children.Add(group);
        AddRefresher(() => group.IsVisible = isShown());
        return group;
    }
}
