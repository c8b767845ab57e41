/*
 * Pairs each mode button with its gizmo mode in one table, which serves both to hook the clicks
 * and to mark the chosen button. Clicks go out through the two callbacks, and the owner calls
 * SetMode and SetLocalSpace to change what is shown, so a click marks nothing by itself. A control
 * that is null is skipped.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// A row of buttons for the gizmo's mode, and for local or world axes. It only shows and reports the choice; its
/// owner sets the gizmo.
/// </summary>
public sealed class WorkshopGizmoModeBar(Button? none, Button? move, Button? rotate, Button? scale, Button? space, Control? spaceIcon)
{
    public const string SelectedClass = "g-selected";
    private const string LocalIconClass = "g-ws-icon-local", WorldIconClass = "g-ws-icon-world";

    private readonly (Button? Button, EGizmoType Mode)[] _modes = [(none, EGizmoType.None), (move, EGizmoType.Position), (rotate, EGizmoType.Rotation), (scale, EGizmoType.Scale)];

    public Action<EGizmoType>? onModeClicked { get; set; }
    public Action? onSpaceClicked { get; set; }

    public void Attach()
    {
        foreach ((Button? button, _) in _modes)
            button?.Click += HandleMode;
        space?.Click += HandleSpace;
    }

    public void Detach()
    {
        foreach ((Button? button, _) in _modes)
            button?.Click -= HandleMode;
        space?.Click -= HandleSpace;
    }

    public void SetMode(EGizmoType mode)
    {
        // Goes over the whole table, so that marking one button also clears the mark of the
        // previous one.
        foreach ((Button? button, EGizmoType own) in _modes)
            button?.Classes.Set(SelectedClass, own == mode);
    }

    public void SetLocalSpace(bool local)
    {
        spaceIcon?.Classes.Set(LocalIconClass, local);
        spaceIcon?.Classes.Set(WorldIconClass, !local);
    }

    /// <summary>
    /// The search finds an entry because Attach adds this handler only to buttons from the table.
    /// </summary>
    private void HandleMode(object? sender, RoutedEventArgs e) => onModeClicked?.Invoke(_modes.First(mode => mode.Button == sender).Mode);

    private void HandleSpace(object? sender, RoutedEventArgs e) => onSpaceClicked?.Invoke();
}
