using System.Globalization;
using Avalonia.Controls;
using Avalonia.Layout;

namespace Vantrel.Core;

/// <summary>Where a setting is kept, as in <c>() => ref setting.isMinimap</c>.</summary>
public delegate ref T SettingField<T>();

/// <summary>
/// Fills a list with settings, a row each. After every change all rows show what is stored then, and groups come or go.
/// Labels and choices are text keys. The elements of a row called "Vsync" are "gen_VsyncLabel" and "gen_VsyncDropdown".
/// </summary>
/// <param name="apply">Makes the changed settings hold. It is called while a slider moves; the profile is saved when it is let go.</param>
public sealed class SettingRows(Panel list, Action? apply = null)
{
    /// <summary>More choices than this are a list to open: nobody wants to step through them.</summary>
    private const int MaxStepperChoices = 5;

    private readonly List<Action> _refreshers = [];

    /// <summary>Where the next section goes, and where the next row does.</summary>
    private Panel _sections = list, _rows = list;

    /// <summary>Shows what is stored now.</summary>
    public void Refresh() => _refreshers.ForEach(static refresh => refresh());

    /// <summary>Calls this now and at every refresh.</summary>
    public void AddRefresher(Action refresh)
    {
        _refreshers.Add(refresh);
        refresh();
    }

    /// <summary>Puts the rows that follow on a card of their own.</summary>
    public void AddSection(string name, string title)
    {
        Control section = UDocUIUtil.SharedTemplate("SettingSection").Clone();
        Name<TextBlock>(section, "title", $"{name}Title").Text = LocalizationManager.Get(title);
        _rows = section.Part<Panel>("rows");
        _sections.Children.Add(section);
    }

    /// <summary>Rows that are there only while they mean something.</summary>
    public void AddGroup(string name, Func<bool> isShown, Action addRows)
    {
        Panel rows = _rows;
        _rows = AddPanel(rows, name, isShown);
        addRows();
        _rows = rows;
    }

    /// <summary>The same for whole sections.</summary>
    public void AddSections(string name, Func<bool> isShown, Action addSections)
    {
        Panel sections = _sections;
        StackPanel group = AddPanel(sections, name, isShown);
        group.Spacing = 8;
        _sections = group;
        addSections();
        _sections = _rows = sections;
    }

    /// <summary>A line that explains the row above it.</summary>
    public void AddText(string name, string text)
    {
        var line = (TextBlock)UDocUIUtil.SharedTemplate("SettingText").Clone();
        (line.Name, line.Text) = ($"gen_{name}", LocalizationManager.Get(text));
        Add(line);
    }

    /// <param name="format">How the value is written. Without places behind the point there are whole numbers only.</param>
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

    /// <param name="then">What else has to follow a change.</param>
    /// <param name="choices">What to choose from; all there is if none is given.</param>
    public void AddOption<T>(string name, string label, SettingField<T> field, Action? then = null, T[]? choices = null) where T : struct, Enum =>
        AddChoice(name, label, () => field(), value =>
        {
            field() = value;
            then?.Invoke();
        }, [.. (choices ?? Enum.GetValues<T>()).Select(static choice => (choice, TextOf(choice)))]);

    /// <summary>On or off, for what is kept as a plain flag. It answers the row.</summary>
    public Control AddSwitch(string name, string label, Func<bool> read, Action<bool> write) =>
        AddChoice(name, label, read, write, [(false, TextOf(EToggleOption.closed)), (true, TextOf(EToggleOption.opened))]);

    /// <summary>One of several things whose names are shown as they stand. A stored value that is not among them is shown too.</summary>
    /// <param name="isList">A list to open however few they are: for choices that are too dear to step through.</param>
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

    /// <summary>Three numbers. One that lies farther from 0 than <paramref name="limit"/> is not taken.</summary>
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

    /// <summary>Adds a row of the caller's own.</summary>
    public void Add(Control row) => _rows.Children.Add(row);

    /// <summary>What follows every change, also one that a button of the caller's has made.</summary>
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

    /// <summary>Only before the row stands in the list: an element on the screen keeps its name.</summary>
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
