/*
 * Keeps the snapping state in three fields, the switch and the two steps, and sends it through
 * Apply to the gizmo, the grid and the bar itself. The constructor reads the starting steps from
 * the buttons that the layout marks as selected. Attach hooks the handlers and applies the state.
 * After that, each toggle or step click changes one field and applies everything again.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>The snapping bar: a switch, and buttons for the step sizes, whose texts are their values.</summary>
public sealed class WorkshopSnapControl : IDisposable
{
    private const string SelectedClass = WorkshopGizmoModeBar.SelectedClass, DegreeSign = "°";

    private readonly Toggle? _toggle;
    private readonly TextBlock? _label;
    private readonly Control? _steps, _gridRow, _angleRow;
    private string _title = "";
    private bool _enabled;
    private float _gridStep, _angleStep;

    public WorkshopSnapControl(Control root)
    {
        _toggle = UDocUIUtil.FindElement<Toggle>(root, "snap-toggle");
        _label = UDocUIUtil.FindElement<TextBlock>(root, "snap-label");
        _steps = UDocUIUtil.FindElement<Control>(root, "snap-steps");
        _gridRow = UDocUIUtil.FindElement<Control>(root, "snap-grid-row");
        _angleRow = UDocUIUtil.FindElement<Control>(root, "snap-angle-row");
        _gridStep = ReadMarkedStep(_gridRow, 1);
        _angleStep = ReadMarkedStep(_angleRow, 15);
    }

    public void SetTitle(string title)
    {
        _title = title;
        RefreshLabel();
    }

    public void Attach()
    {
        // Set before the handler is added, so that restoring the switch does not run HandleToggle.
        _toggle?.SetQuietly(_enabled);
        _toggle?.Changed += HandleToggle;
        foreach (Button button in ButtonsOf(_gridRow).Concat(ButtonsOf(_angleRow)))
            button.Click += HandleStep;
        Apply();
    }

    public void Detach()
    {
        _toggle?.Changed -= HandleToggle;
        foreach (Button button in ButtonsOf(_gridRow).Concat(ButtonsOf(_angleRow)))
            button.Click -= HandleStep;
    }

    /// <summary>Turns snapping off and resets the grid.</summary>
    public void Dispose()
    {
        // Must come before the grid is reset: it runs Apply, which writes the chosen step to the
        // grid and would overwrite the 1.
        HandleToggle(false);
        if (GridManager.IsValid)
            GridManager.Instance.FineGridSize = 1;
    }

    private static IEnumerable<Button> ButtonsOf(Control? row) => row?.GetLogicalDescendants().OfType<Button>() ?? [];

    private static bool TryReadStep(Button button, out float step)
    {
        // "15°" is cut to "15" and gives 15. The invariant culture reads "0.5" alike in all
        // languages. Text that is no number gives false, and the callers then pass over the
        // button.
        string text = button.Content as string ?? (button.Content as TextBlock)?.Text ?? "";
        return float.TryParse(text.EndsWith(DegreeSign, StringComparison.Ordinal) ? text[..^1] : text, NumberStyles.Float, CultureInfo.InvariantCulture, out step);
    }

    private static float ReadMarkedStep(Control? row, float fallback)
    {
        foreach (Button button in ButtonsOf(row))
        {
            if (button.Classes.Contains(SelectedClass) && TryReadStep(button, out float step))
                return step;
        }

        return fallback;
    }

    private static void MarkStep(Control? row, float step)
    {
        foreach (Button button in ButtonsOf(row))
        {
            // Exact comparison works because a clicked step was parsed from the same text. If a
            // fallback step matches no button, none is marked.
            if (TryReadStep(button, out float own))
                button.Classes.Set(SelectedClass, own == step);
        }
    }

    private void HandleToggle(bool enabled)
    {
        _enabled = enabled;
        Apply();
    }

    private void HandleStep(object? sender, RoutedEventArgs e)
    {
        if (!TryReadStep((Button)sender!, out float step))
            return;

        // Attach adds this handler only to the buttons of the two rows, so one outside the angle
        // row sets the grid step.
        if (ButtonsOf(_angleRow).Contains(sender))
            _angleStep = step;
        else
            _gridStep = step;
        Apply();
    }

    private void Apply()
    {
        if (TransformGizmoManager.IsValid)
        {
            TransformGizmoManager gizmo = TransformGizmoManager.Instance;
            (gizmo.SnapEnabled, gizmo.PositionSnapStep, gizmo.RotationSnapStep) = (_enabled, _gridStep, _angleStep);
        }

        // The grid follows the step even while snapping is off. A step of 0.5 also makes the
        // coarse cells 5 wide.
        if (GridManager.IsValid)
            GridManager.Instance.FineGridSize = _gridStep;
        UDocUIUtil.SetVisible(_steps, _enabled);
        MarkStep(_gridRow, _gridStep);
        MarkStep(_angleRow, _angleStep);
        RefreshLabel();
    }

    private void RefreshLabel() => _label?.Text = _enabled ? $"{_title}  {_gridStep} / {_angleStep}{DegreeSign}" : _title;
}
