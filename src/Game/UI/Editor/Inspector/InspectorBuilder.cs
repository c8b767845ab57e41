using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Builds a form of an editor: sections, texts, values and buttons. To rebuild the form, the owner adds all rows between
/// <see cref="Begin"/> and <see cref="End"/>. Rows are reused, and can be searched.
/// </summary>
public sealed class InspectorBuilder : IDisposable
{
    /// <summary>Above this number of choices, a list replaces the stepper.</summary>
    private const int DropdownThreshold = 8;

    /// <summary>Change of the value for a drag over the window's whole width at normal sensitivity, in metres or degrees.</summary>
    public const float PositionDragScale = 2, AngleDragScale = 180;

    private const float PropertyDragScale = 20;

    private readonly UdocRowPool _section, _title, _content, _help, _number, _vector3, _slider, _toggle, _enum, _text, _color, _button, _actions;
    private readonly UdocRowPool[] _pools;
    private readonly List<InspectorFieldRef> _fields = [];
    private readonly List<InspectorSectionRow> _sections = [];

    private readonly Panel _container;
    private RowCursor _root;
    private InspectorActionRow? _openActions;

    /// <summary>Index in <see cref="_fields"/> of the row to which <see cref="AddAction"/> adds buttons.</summary>
    private int _openActionsIndex;

    private string _openActionsSearch = "";

    /// <param name="templates">Finds a template by name, as <see cref="UDocUIUtil.SharedTemplate"/> does.</param>
    /// <param name="container">Parent of the form.</param>
    public InspectorBuilder(Func<string, TemplateSlot?> templates, Panel container)
    {
        (_container, _root) = (container, new RowCursor(container));
        _pools =
        [
            _section = Pool("section"), _title = Pool("title"), _content = Pool("content"), _help = Pool("help"), _number = Pool("number"),
            _vector3 = Pool("vector3"), _slider = Pool("slider"), _toggle = Pool("toggle"), _enum = Pool("enum"), _text = Pool("text"),
            _color = Pool("color"), _button = Pool("button"), _actions = Pool("actions")
        ];

        UdocRowPool Pool(string kind) => new(templates($"tpl-insp-{kind}")!, container);
    }

    /// <summary>Sensitivity of dragging numbers, a setting of the player.</summary>
    public Func<float>? scrubSensitivityProvider { get; set; }

    /// <summary>Whether any row of a section is visible.</summary>
    public static bool HasVisibleRow(Panel body) => body.Children.Any(static row => row.IsVisible);

    public void Begin()
    {
        foreach (UdocRowPool pool in _pools)
            pool.Reset();
        _fields.Clear();
        _sections.Clear();
        _openActions = null;
        _root = new RowCursor(_container);
        Array.ForEach(_pools, pool => pool.SetCursor(_root));
    }

    /// <summary>Removes rows of the old form that were not reused.</summary>
    public void End()
    {
        EndSection();
        foreach (UdocRowPool pool in _pools)
            pool.End();
    }

    /// <summary>Starts a section: the rows that are added next stand below its title. Sections do not nest.</summary>
    public Control BeginSection(string title)
    {
        EndSection();
        InspectorSectionRow section = _section.Get(static row => new InspectorSectionRow(row), out Control element);
        section.title.Text = title;
        _sections.Add(section);
        SetCursor(new RowCursor(section.body));
        return element;
    }

    public void EndSection()
    {
        EndActions();
        SetCursor(_root);
    }

    public TextBlock AddTitle(string text) => AddLabel(_title, text);
    public TextBlock AddContent(string text) => AddLabel(_content, text);
    public TextBlock AddHelp(string text) => AddLabel(_help, text);

    /// <param name="whole">Whether the number is an integer.</param>
    /// <param name="isOn">State of the row's switch; null for no switch.</param>
    /// <param name="hasField">False for a row with only a switch.</param>
    public InspectorNumberRow AddNumber(string searchKey, string labelText, bool whole, bool? isOn = null, bool hasField = true)
    {
        InspectorNumberRow row = Add(_number, static clone => new InspectorNumberRow(clone), searchKey, labelText);
        Prepare(row.scrub, PropertyDragScale, whole, isOn != false);
        row.scrub.isRelative = true;
        Prepare(row, isOn);
        row.SetInputVisible(hasField);
        return row;
    }

    /// <param name="dragScale">See <see cref="NumberScrubControl.dragScale"/>.</param>
    public InspectorVector3Row AddVector3(string searchKey, string labelText, float dragScale = PositionDragScale)
    {
        InspectorVector3Row row = Add(_vector3, static clone => new InspectorVector3Row(clone), searchKey, labelText);
        foreach (NumberScrubControl axis in (ReadOnlySpan<NumberScrubControl>)[row.x, row.y, row.z])
            Prepare(axis, dragScale, whole: false, isOn: true);
        row.onReset = null;
        row.SetResetVisible(false);
        return row;
    }

    public InspectorSliderRow AddSlider(string searchKey, string labelText, float value, float min, float max, bool whole)
    {
        InspectorSliderRow row = Add(_slider, static clone => new InspectorSliderRow(clone), searchKey, labelText);
        row.SetRange(min, max, whole);
        row.SetValue(value);
        return row;
    }

    public InspectorToggleRow AddToggle(string searchKey, string labelText, bool value)
    {
        InspectorToggleRow row = Add(_toggle, static clone => new InspectorToggleRow(clone), searchKey, labelText);
        row.SetValue(value);
        return row;
    }

    /// <param name="choices">Names of the choices; null if the owner supplies the text.</param>
    /// <param name="index">Index of the current choice.</param>
    /// <param name="currentText">Text that the stepper shows instead of the current choice's name.</param>
    /// <param name="isOn">State of the row's switch; null for no switch.</param>
    public InspectorEnumRow AddEnum(string searchKey, string labelText, IReadOnlyList<string>? choices, int index, string? currentText = null, bool? isOn = null)
    {
        InspectorEnumRow row = Add(_enum, static clone => new InspectorEnumRow(clone), searchKey, labelText);
        (row.onPrev, row.onNext) = (null, null);
        Prepare(row, isOn);
        row.SetInteract(isOn != false);
        if (choices?.Count > DropdownThreshold)
            row.UseDropdown(choices, index);
        else
            row.UseStepper(currentText ?? choices?.ElementAtOrDefault(index) ?? "");
        return row;
    }

    public InspectorTextRow AddText(string searchKey, string labelText, string? value)
    {
        InspectorTextRow row = Add(_text, static clone => new InspectorTextRow(clone), searchKey, labelText);
        row.SetValue(value);
        return row;
    }

    public InspectorColorRow AddColor(string searchKey, string labelText, Color color)
    {
        InspectorColorRow row = Add(_color, static clone => new InspectorColorRow(clone), searchKey, labelText);
        row.onClicked = null;
        row.SetColor(color);
        return row;
    }

    public InspectorButtonRow AddButton(string searchKey, string labelText, string buttonText)
    {
        InspectorButtonRow row = Add(_button, static clone => new InspectorButtonRow(clone), searchKey, labelText);
        UDocUIUtil.SetCaption(row.button, buttonText);
        row.onClicked = null;
        return row;
    }

    /// <summary>
    /// Adds a button beside the one that was added last, four to a row. <see cref="EndActions"/> completes the row.
    /// </summary>
    public void AddAction(string text, Action onClicked, bool danger = false)
    {
        if (_openActions is null or { IsFull: true })
        {
            EndActions();
            _openActions = _actions.Get(static clone => new InspectorActionRow(clone), out Control element);
            _openActions.Reset();
            (_openActionsIndex, _openActionsSearch) = (_fields.Count, "");
            _fields.Add(new InspectorFieldRef("", element));
        }

        _openActions.Add(text, onClicked, danger);
        _openActionsSearch = _openActionsSearch.Length == 0 ? text : $"{_openActionsSearch} {text}";
    }

    public void EndActions()
    {
        if (_openActions is null)
            return;

        _openActions.HideSpares();
        _fields[_openActionsIndex] = _fields[_openActionsIndex] with { FieldName = _openActionsSearch };
        _openActions = null;
    }

    /// <summary>Hides the rows of values and buttons that do not match the search. Returns the number of matching rows.</summary>
    public int Filter(string? searchText)
    {
        int visible = _fields.Count(field => field.ApplyFilter(searchText));
        foreach (InspectorSectionRow section in _sections)
            section.root.IsVisible = string.IsNullOrWhiteSpace(searchText) || HasVisibleRow(section.body);
        return visible;
    }

    public void Dispose()
    {
        Begin();
        Array.ForEach(_pools, static pool => pool.Dispose());
    }

    private static void Prepare(InspectorSwitchRow row, bool? isOn)
    {
        (row.onEnableChanged, row.onReset) = (null, null);
        row.SetEnableVisible(isOn is not null);
        row.enable.SetQuietly(isOn == true);
        row.SetResetVisible(false);
        row.SetOff(isOn == false);
    }

    private static TextBlock AddLabel(UdocRowPool pool, string text)
    {
        TextBlock label = pool.Get(static clone => new InspectorLabelRow(clone), out _).label;
        label.Text = text;
        return label;
    }

    private void Prepare(NumberScrubControl scrub, float dragScale, bool whole, bool isOn)
    {
        scrub.ResetCallbacks();
        scrub.SetInteract(isOn);
        (scrub.isWholeNumber, scrub.dragScale, scrub.sensitivityProvider) = (whole, dragScale, scrubSensitivityProvider);
    }

    private T Add<T>(UdocRowPool pool, Func<Control, T> create, string searchKey, string labelText) where T : InspectorLabelRow
    {
        T row = pool.Get(create, out Control element);
        row.label.Text = labelText;
        _fields.Add(new InspectorFieldRef(searchKey, element));
        return row;
    }

    /// <summary>Sets where new rows are added. New sections are always added to the form itself, as they do not nest.</summary>
    private void SetCursor(RowCursor cursor)
    {
        foreach (UdocRowPool pool in _pools)
        {
            if (pool != _section)
                pool.SetCursor(cursor);
        }
    }
}
