/*
 * Fills a screen with option rows taken from one pool per template. AddRow fetches a row and sets
 * its label; the public Add methods then set the value, subscribe their handlers and append the
 * matching unsubscription to _unhookRows. ClearSettings runs these before the rows go back, so a
 * reused row does not call the handlers of its former use. A dropdown row opens a single shared
 * popup, whose pending choice lives in _confirmOption until OnPopOptionConfirmed delivers it or
 * HideOptions drops it.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// List of options on a canvas screen, with pooled rows, as it is refilled often. All texts are text keys, except the values of statistics
/// and input fields.
/// </summary>
public sealed class UniversalSettingComponent(Control popOptionsBar, TemplateSlot optionTemplate, TemplateSlot sliderTemplate, TemplateSlot dropdownTemplate,
    TemplateSlot buttonTemplate, TemplateSlot titleTemplate, TemplateSlot inputFieldTemplate, TemplateSlot textTemplate, TemplateSlot statsTemplate,
    TemplateSlot vector3Template, TextBlock popTitle) : IDisposable
{
    /// <summary>
    /// Filled on demand by AddRow. The pools outlast ClearSettings, so the next filling can reuse
    /// their rows.
    /// </summary>
    private readonly Dictionary<TemplateSlot, UIPoolComponent> _pools = [];

    /// <summary>Unsubscribe the events of rows that return to their pools.</summary>
    private Action? _unhookRows, _unhookOptions;
    /// <summary>
    /// Delivers the choice pending in the popup; null while no popup is open.
    /// </summary>
    private Action? _confirmOption;

    public void AddTitle(string title) => AddRow(titleTemplate, title);
    public void AddText(string text) => AddRow(textTemplate, text);
    public void AddStats(string label, string value) => AddRow(statsTemplate, label).Part<TextBlock>("value").Text = value;

    public void AddButton(string label, string buttonText, Action onClick)
    {
        Button button = AddRow(buttonTemplate, label).Part<Button>("button");
        UDocUIUtil.SetCaption(button, LocalizationManager.Get(buttonText));
        _unhookRows += Hook(button, onClick);
    }

    /// <param name="onChanged">Called when the player releases the slider.</param>
    public void AddSlider(string label, float value, float min, float max, bool wholeNumbers, Action<float> onChanged)
    {
        Control row = AddRow(sliderTemplate, label);
        CustomSlider slider = row.Part<CustomSlider>("slider");
        TextBlock text = row.Part<TextBlock>("value");
        (slider.Minimum, slider.Maximum, slider.TickFrequency, slider.IsSnapToTickEnabled) = (min, max, 1, wholeNumbers);
        // Set after the range, as a pooled slider still has the range of its last use, which could
        // clip the value.
        slider.SetQuietly(value);
        Show(value);
        // Moving the slider only updates the text; onChanged waits for the release.
        slider.Changed += Show;
        slider.onPointerUp += onChanged;
        _unhookRows += () =>
        {
            slider.Changed -= Show;
            slider.onPointerUp -= onChanged;
        };

        // Whole numbers show no decimals, others at most two: 1.256 becomes "1.26" and 2 stays
        // "2".
        void Show(float shown) => text.Text = shown.ToString(wholeNumbers ? "0" : "0.##", CultureInfo.InvariantCulture);
    }

    public void AddInputField(string label, string value, Action<string> onChanged)
    {
        TextField field = AddRow(inputFieldTemplate, label).Part<TextField>("field");
        field.SetQuietly(value);
        field.Changed += onChanged;
        _unhookRows += () => field.Changed -= onChanged;
    }

    public void AddVector3(string label, Vector3 value, Action<Vector3> onChanged)
    {
        Control row = AddRow(vector3Template, label);
        FloatField[] fields = [row.Part<FloatField>("x"), row.Part<FloatField>("y"), row.Part<FloatField>("z")];
        for (int axis = 0; axis < fields.Length; axis++)
        {
            // A local of the loop body, so each unsubscription keeps its own field. Using
            // fields[axis] in the lambda would read axis after the loop, when it is 3 and out of
            // range.
            FloatField field = fields[axis];
            field.SetWithoutNotify(value[axis]);
            field.Changed += Report;
            _unhookRows += () => field.Changed -= Report;
        }

        // A change of one axis reports the whole vector, read from the three fields.
        void Report(float _) => onChanged(new Vector3(fields[0].Value, fields[1].Value, fields[2].Value));
    }

    /// <summary>Adds a row that opens a popup with its choices. The player must confirm the selection in the popup.</summary>
    public void AddDropdown(string label, string value, IReadOnlyList<string> options, Action<string> onChanged)
    {
        Button button = AddRow(dropdownTemplate, label).Part<Button>("button");
        UDocUIUtil.SetCaption(button, LocalizationManager.Get(value));
        _unhookRows += Hook(button, () => ShowOptions(label, value, options, chosen =>
        {
            // Assigning value makes the next popup start from this choice. The caption is set
            // before onChanged runs, because that callback may refill the list and hand the button
            // to another row.
            UDocUIUtil.SetCaption(button, LocalizationManager.Get(value = chosen));
            onChanged(chosen);
        }));
    }

    /// <summary>
    /// Copies the action first, since HideOptions clears it. The popup is closed before the
    /// callback runs, so the callback may clear the list or open another popup. Without an open
    /// popup, nothing is delivered.
    /// </summary>
    public void OnPopOptionConfirmed()
    {
        Action? confirm = _confirmOption;
        HideOptions();
        confirm?.Invoke();
    }

    /// <summary>
    /// Unsubscribes before the rows return to their pools, and closes the popup, whose choice
    /// belongs to a row that is about to go.
    /// </summary>
    public void ClearSettings()
    {
        HideOptions();
        _unhookRows?.Invoke();
        _unhookRows = null;
        foreach (UIPoolComponent pool in _pools.Values)
            pool.Clear();
    }

    public void Dispose()
    {
        ClearSettings();
        foreach (UIPoolComponent pool in _pools.Values)
            pool.Dispose();
        _pools.Clear();
    }

    /// <summary>Returns an action that unsubscribes the handler.</summary>
    private static Action Hook(Button button, Action onClick)
    {
        // Kept in a variable because -= needs the same delegate that was added; a second,
        // identical lambda would not match it.
        EventHandler<RoutedEventArgs> handler = (_, _) => onClick();
        button.Click += handler;
        return () => button.Click -= handler;
    }

    private void ShowOptions(string title, string value, IReadOnlyList<string> options, Action<string> onConfirmed)
    {
        HideOptions();
        popTitle.Text = LocalizationManager.Get(title);
        popOptionsBar.IsVisible = true;
        popOptionsBar.ClosesOnBack(HideOptions);
        // Captures the parameter itself, which UpdateHighlight overwrites. If the popup opens with
        // A and the player clicks C, confirming delivers C; without a click it delivers A.
        _confirmOption = () => onConfirmed(value);
        (Button Button, string Option)[] choices = [.. options.Select(option => ((Button)AddRow(optionTemplate, option), option))];
        // The choices are held in an array because each enumeration of the bare query would take
        // new rows from the pool.
        foreach ((Button button, string option) in choices)
            _unhookOptions += Hook(button, () => UpdateHighlight(option));
        UpdateHighlight(value);

        void UpdateHighlight(string chosen)
        {
            value = chosen;
            // Compares the raw options, not their translated labels. A value that is not among the
            // options highlights no button.
            foreach ((Button button, string option) in choices)
                button.Classes.Set("g-selected", option == chosen);
        }
    }

    /// <summary>
    /// Closes the popup without delivering its choice, so it also serves as cancel. The option pool
    /// does not exist before the first popup, hence the lookup that tolerates a missing entry.
    /// </summary>
    private void HideOptions()
    {
        popOptionsBar.IsVisible = false;
        _unhookOptions?.Invoke();
        _unhookOptions = _confirmOption = null;
        _pools.GetValueOrDefault(optionTemplate)?.Clear();
    }

    /// <summary>
    /// Returned rows may carry state from an earlier use, so callers must set all that they show
    /// and register an unsubscription for each handler.
    /// </summary>
    private Control AddRow(TemplateSlot template, string label)
    {
        if (!_pools.TryGetValue(template, out UIPoolComponent? pool))
            _pools.Add(template, pool = new UIPoolComponent(template));
        Control row = pool.Get();
        row.Part<TextBlock>("label").Text = LocalizationManager.Get(label);
        return row;
    }
}
