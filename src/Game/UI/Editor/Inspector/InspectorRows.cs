/*
 * Wraps the cloned templates of a form's rows in typed objects. A constructor finds the named
 * parts and subscribes to their events once; the events then call the callback properties, which
 * are replaced when InspectorBuilder reuses the row for another value. Setters for values update
 * the controls quietly, so the owner is not told about values it supplied itself. Several setters
 * also clear callbacks, so the owner must assign its own after the builder has returned the row.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Base of a form's rows. Holds a row's elements, and forwards its events to the current user of the recycled row.</summary>
public abstract class InspectorRow
{
    protected InspectorRow(Control clone)
    {
        Clone = clone;
        // The clone itself is searched first, and also serves as the row if no part has the class.
        row = clone.GetSelfAndLogicalDescendants().OfType<Control>().FirstOrDefault(static part => part.Classes.Contains(InspectorFieldRef.RowClass)) ?? clone;
    }

    protected Control Clone { get; }

    /// <summary>Part of the clone that is greyed out while the value is switched off.</summary>
    protected Control row { get; }
}

/// <summary>A row with a label.</summary>
public class InspectorLabelRow : InspectorRow
{
    public InspectorLabelRow(Control clone) : base(clone) => label = Clone.Part<TextBlock>("row-label");

    public TextBlock label { get; }
}

/// <summary>A titled group of rows.</summary>
public sealed class InspectorSectionRow : InspectorRow
{
    public InspectorSectionRow(Control clone) : base(clone) => (title, body) = (Clone.Part<TextBlock>("section-title"), Clone.Part<Panel>("section-body"));

    public Control root => Clone;
    public TextBlock title { get; }
    public Panel body { get; }
}

/// <summary>A row whose value can be switched off and reset to its default.</summary>
public abstract class InspectorSwitchRow : InspectorLabelRow
{
    protected InspectorSwitchRow(Control clone) : base(clone)
    {
        (enable, reset) = (Clone.Part<Toggle>("row-enable"), Clone.Part<Button>("row-reset"));
        ToolTip.SetTip(reset, LocalizationManager.Get("Reset"));
        // The lambdas read the callback when the event occurs; while it is null, as
        // InspectorBuilder leaves it until the owner sets it, the event is dropped.
        enable.Changed += isOn => onEnableChanged?.Invoke(isOn);
        reset.Click += (_, _) => onReset?.Invoke();
    }

    public Toggle enable { get; }
    public Button reset { get; }
    public Action<bool>? onEnableChanged { get; set; }
    public Action? onReset { get; set; }

    public void SetEnableVisible(bool visible) => UDocUIUtil.SetVisible(enable, visible);
    public void SetResetVisible(bool visible) => UDocUIUtil.SetVisible(reset, visible);

    /// <summary>Greys the row out while its value is switched off.</summary>
    public void SetOff(bool off) => row.Classes.Set(InspectorFieldRef.OffClass, off);
}

/// <summary>
/// Row for one number, with an optional switch. The scrub control works on both the drag zone and
/// the field, and stays attached while the row is recycled.
/// </summary>
public sealed class InspectorNumberRow : InspectorSwitchRow
{
    public const string ScrubClass = "g-insp-scrub";

    private readonly Control _scrubZone;

    public InspectorNumberRow(Control clone) : base(clone)
    {
        (_scrubZone, field) = (Clone.Part<Control>("row-scrub"), Clone.Part<TextField>("row-field"));
        scrub = new NumberScrubControl(_scrubZone, field);
        scrub.Attach();
    }

    public TextField field { get; }
    public NumberScrubControl scrub { get; }

    public void SetInputVisible(bool visible)
    {
        UDocUIUtil.SetVisible(field, visible);
        _scrubZone.Classes.Set(ScrubClass, visible);
    }
}

/// <summary>Row for a vector of three numbers.</summary>
public sealed class InspectorVector3Row : InspectorLabelRow
{
    public InspectorVector3Row(Control clone) : base(clone)
    {
        (x, y, z) = (Axis("x"), Axis("y"), Axis("z"));
        reset = Clone.Part<Button>("row-reset");
        ToolTip.SetTip(reset, LocalizationManager.Get("Reset"));
        reset.Click += (_, _) => onReset?.Invoke();
    }

    public NumberScrubControl x { get; }
    public NumberScrubControl y { get; }
    public NumberScrubControl z { get; }
    public Button reset { get; }
    public Action? onReset { get; set; }

    public void SetResetVisible(bool visible) => UDocUIUtil.SetVisible(reset, visible);

    /// <summary>
    /// Needs two parts per axis in the template: for "x" these are row-x-scrub and row-x-field.
    /// </summary>
    private NumberScrubControl Axis(string name)
    {
        var scrub = new NumberScrubControl(Clone.Part<Control>($"row-{name}-scrub"), Clone.Part<TextField>($"row-{name}-field"));
        scrub.Attach();
        return scrub;
    }
}

/// <summary>Row with a slider.</summary>
public sealed class InspectorSliderRow : InspectorLabelRow
{
    public InspectorSliderRow(Control clone) : base(clone)
    {
        (slider, value) = (Clone.Part<CustomSlider>("row-slider"), Clone.Part<TextBlock>("row-value"));
        slider.Changed += OnMoved;
        // onChanged follows each movement, while this runs when the pointer is released, so the
        // owner can finish a drag there.
        slider.onPointerUp += _ => onDragEnded?.Invoke();
    }

    public CustomSlider slider { get; }
    public TextBlock value { get; }
    public bool wholeNumbers { get; private set; }
    public Action<float>? onChanged { get; set; }
    public Action? onDragEnded { get; set; }

    /// <summary>
    /// Call this before SetValue, which formats by wholeNumbers and needs the new range in place,
    /// and before assigning the callbacks, which are cleared here.
    /// </summary>
    public void SetRange(float min, float max, bool whole)
    {
        (onChanged, onDragEnded, wholeNumbers) = (null, null, whole);

        // Avalonia clamps the value to the new range, which must not count as a change by the player.
        (slider.Minimum, slider.Maximum) = (min, max);
    }

    public void SetValue(float current)
    {
        slider.SetQuietly(current);
        // The quiet update does not go through OnMoved, so the text must be written here.
        Write(current);
    }

    private void OnMoved(float moved)
    {
        Write(moved);
        // Whole numbers are cut towards zero, as in the text: 3.9 gives 3 and -3.9 gives -3.
        // Otherwise the owner gets the exact value, such as 2.34, while the text shows one
        // decimal.
        onChanged?.Invoke(wholeNumbers ? MathF.Truncate(moved) : moved);
    }

    private void Write(float current) => value.Text = wholeNumbers ? $"{MathF.Truncate(current):0}" : current.ToString("F1", CultureInfo.CurrentCulture);
}

public sealed class InspectorToggleRow : InspectorLabelRow
{
    public InspectorToggleRow(Control clone) : base(clone)
    {
        toggle = Clone.Part<Toggle>("row-toggle");
        toggle.Changed += isOn => onChanged?.Invoke(isOn);
    }

    public Toggle toggle { get; }
    public Action<bool>? onChanged { get; set; }

    public void SetValue(bool value)
    {
        // The previous owner's callback goes first, so it cannot receive changes to the value
        // shown from now on.
        onChanged = null;
        toggle.SetQuietly(value);
    }
}

/// <summary>Row for one of several choices: a stepper for few, a list for many.</summary>
public sealed class InspectorEnumRow : InspectorSwitchRow
{
    public InspectorEnumRow(Control clone) : base(clone)
    {
        (stepper, prev, next, value) = (Clone.Part<Control>("row-stepper"), Clone.Part<Button>("row-prev"), Clone.Part<Button>("row-next"), Clone.Part<TextBlock>("row-value"));
        dropdown = Clone.Part<Dropdown>("row-dropdown");
        prev.Click += (_, _) => onPrev?.Invoke();
        next.Click += (_, _) => onNext?.Invoke();
        dropdown.Changed += index => onIndexPicked?.Invoke(index);
    }

    public Control stepper { get; }
    public Button prev { get; }
    public Button next { get; }
    public TextBlock value { get; }
    public Dropdown dropdown { get; }
    public Action? onPrev { get; set; }
    public Action? onNext { get; set; }
    public Action<int>? onIndexPicked { get; set; }

    /// <summary>
    /// Covers both presentations, as the row may show either; InspectorBuilder passes false when
    /// the row's switch is off.
    /// </summary>
    public void SetInteract(bool interact) => (prev.IsEnabled, next.IsEnabled, dropdown.IsEnabled) = (interact, interact, interact);

    public void UseStepper(string? current)
    {
        UDocUIUtil.SetVisible(stepper, true);
        UDocUIUtil.SetVisible(dropdown, false);
        value.Text = current;
    }

    public void UseDropdown(IReadOnlyList<string> choices, int index)
    {
        UDocUIUtil.SetVisible(stepper, false);
        UDocUIUtil.SetVisible(dropdown, true);
        // Cleared before the choices change, so that an event raised by the new list cannot reach
        // the previous owner.
        onIndexPicked = null;
        dropdown.SetChoices(choices);
        // An index outside the list selects nothing: with 10 choices, 9 is kept, while 10 and -3
        // become -1.
        dropdown.SetQuietly(index >= 0 && index < choices.Count ? index : -1);
    }
}

public sealed class InspectorTextRow : InspectorLabelRow
{
    public InspectorTextRow(Control clone) : base(clone)
    {
        field = Clone.Part<TextField>("row-field");
        // The relay looks up onChanged at each commit, so it is attached once and serves later
        // owners of the row too.
        var relay = new TextFieldCommitRelay(field) { onCommit = text => onChanged?.Invoke(text) };
        relay.Attach();
    }

    public TextField field { get; }
    public Action<string>? onChanged { get; set; }

    public void SetValue(string? text)
    {
        onChanged = null;
        field.SetQuietly(text ?? "");
    }
}

/// <summary>A colour. A click anywhere on the row opens the picker.</summary>
public sealed class InspectorColorRow : InspectorLabelRow
{
    public InspectorColorRow(Control clone) : base(clone)
    {
        (preview, hex) = (Clone.Part<Border>("row-preview"), Clone.Part<TextBlock>("row-hex"));
        UDocUIUtil.OnClick(clone, () => onClicked?.Invoke());
    }

    public Border preview { get; }
    public TextBlock hex { get; }
    public Action? onClicked { get; set; }

    public void SetColor(Color color)
    {
        preview.Background = HudColors.Brush(color);
        hex.Text = $"#{Channel(color.R):X2}{Channel(color.G):X2}{Channel(color.B):X2}";

        // Clamping keeps each channel within two hex digits: 1.2 gives 255, written FF. A fraction
        // of 0.5 gives 127.5, which rounds to the even 128, written 80.
        static int Channel(float fraction) => (int)MathF.Round(Math.Clamp(fraction, 0, 1) * 255);
    }
}

public sealed class InspectorButtonRow : InspectorLabelRow
{
    public InspectorButtonRow(Control clone) : base(clone)
    {
        button = Clone.Part<Button>("row-button");
        button.Click += (_, _) => onClicked?.Invoke();
    }

    public Button button { get; }
    public Action? onClicked { get; set; }
}

/// <summary>Up to four buttons beside each other.</summary>
public sealed class InspectorActionRow : InspectorRow
{
    public const int Capacity = 4;
    public const string DangerClass = "g-danger-hover";

    /// <summary>
    /// Parallel arrays: a button and its action share an index, and the slots below _used are
    /// taken.
    /// </summary>
    private readonly Button[] _buttons = new Button[Capacity];
    private readonly Action?[] _actions = new Action?[Capacity];
    private int _used;

    public InspectorActionRow(Control clone) : base(clone)
    {
        for (int i = 0; i < Capacity; i++)
        {
            // Each handler needs its own copy; they would all share i, which is 4 after the loop
            // and outside the array.
            int index = i;
            _buttons[i] = Clone.Part<Button>($"row-action-{i}");
            _buttons[i].Click += (_, _) => _actions[index]?.Invoke();
        }
    }

    public bool IsFull => _used == Capacity;

    /// <summary>
    /// Must run before a recycled row is filled again; clearing the actions also releases the old
    /// form's delegates.
    /// </summary>
    public void Reset()
    {
        _used = 0;
        Array.Clear(_actions);
    }

    /// <summary>
    /// Requires IsFull to be false, as a fifth button would exceed the arrays.
    /// InspectorBuilder.AddAction ensures this by opening a new row, so six actions give one row of
    /// four and one of two.
    /// </summary>
    public void Add(string text, Action onClicked, bool danger)
    {
        _buttons[_used].Content = text;
        _buttons[_used].Classes.Set(DangerClass, danger);
        _actions[_used++] = onClicked;
    }

    public void HideSpares()
    {
        // Used buttons are shown explicitly, as an earlier use may have hidden them: after a form
        // with two buttons here, one with three needs the third back.
        for (int i = 0; i < Capacity; i++)
            UDocUIUtil.SetVisible(_buttons[i], i < _used);
    }
}
