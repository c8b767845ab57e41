/*
 * Keeps a list of living vehicles on the player's team that no player controls, and lets the
 * player pick one to take over. Refresh runs on each quarter tick and after a language change: it
 * collects the candidates, rebuilds the rows only if they differ, then updates distances and the
 * confirm button. A click on a row stores the selection and moves the free camera there, and the
 * confirm button passes that selection to the game mode. Without a free camera, neither refreshing
 * nor selecting does anything.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>List of friendly vehicles that the player can take over. A click on a vehicle moves the camera to it.</summary>
public sealed class HistoricalTakeOverUIComponent : HistoricalGameModeUIComponent, IQuarterTickable
{
    private const string TakeOverModeClass = "hgm-takeover-mode";

    /// <summary>In metres. Far enough to show a tank and its surroundings.</summary>
    private const float CameraDistance = 15;

    /// <summary>
    /// In the same order as the targets of the last rebuild, which Refresh relies on when it
    /// compares the two sequences.
    /// </summary>
    private readonly List<Row> _rows = [];
    private TemplateSlot _itemTemplate = null!;
    /// <summary>
    /// Null until a row is clicked, and again when a rebuild finds that the vehicle is no longer
    /// offered.
    /// </summary>
    private VehicleInitSystem? _selected;

    /// <summary>
    /// A new snapshot on each call. Its buttons are outdated once the rows are rebuilt.
    /// </summary>
    public IReadOnlyList<Button> RowButtons => [.. _rows.Select(static row => row.Button)];

    public override void OnActivate()
    {
        _itemTemplate = ctrl.GetTemplate("tpl-takeover-item")!;
        view.Root.Classes.Add(TakeOverModeClass);
        view.TakeOverConfirmButton.Click += (_, _) => gameMode.TakeOverVehicle(_selected);
        ctrl.Chrome.SetCamera(ctrl.FreeCamera);
        ctrl.FreeCamera?.SetDistance(CameraDistance);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        MouseLockManager.Instance.AddUnLock(this);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        MouseLockManager.Instance.RemoveUnLock(this);
    }

    public override void OnDeactivate()
    {
        // Undoes the class added in OnActivate, which would otherwise keep the view styled for
        // taking over.
        view.Root.Classes.Remove(TakeOverModeClass);
        base.OnDeactivate();
    }

    public override void BindL10n()
    {
        view.TakeOverConfirmButton.Content = LocalizationManager.Get("TakeControlVehicle");
        // The unit in the labels is localized. Without this reset, a row whose distance is
        // unchanged would keep the text of the old language.
        _rows.ForEach(static row => row.Meters = null);
        Refresh();
    }

    public void QuarterTick(float interval) => Refresh();

    public void Refresh()
    {
        if (ctrl.FreeCamera is not { } camera)
            return;

        VehicleInitSystem[] targets = [.. GameModeManager.Instance.GetBattlePlayerList().Where(static player => player.IsAlive).Select(static player => player.Vehicle).OfType<VehicleInitSystem>().Where(IsOffered)];
        // The comparison includes the order. Keeping the rows while nothing has changed spares the
        // buttons from being replaced on every tick, possibly in the middle of a click.
        if (!targets.SequenceEqual(_rows.Select(static row => row.Vehicle)))
            RebuildRows(targets);
        view.TakeOverTitleLabel.Text = LocalizationManager.Get(targets.Length > 0 ? "SelectVehicles" : "NoVehicleLeft");
        foreach (Row row in _rows)
            ShowDistance(row, Vector3.Distance(camera.CameraTransform.Position, row.Vehicle.GetPosition()));
        RefreshConfirmButton();
    }

    public void SelectVehicle(VehicleInitSystem vehicle)
    {
        if (ctrl.FreeCamera is not { } camera)
            return;

        _selected = vehicle;
        camera.MoveTo(vehicle.GetPosition());
        ApplySelectionState();
        RefreshConfirmButton();
    }

    private static void ShowDistance(Row row, float distance)
    {
        // Rounding to whole metres means that a move from 120.1 to 120.4 leaves the label alone. A
        // null in Meters equals no number, so it forces the text to be written.
        int meters = (int)MathF.Round(distance);
        if (meters == row.Meters)
            return;

        row.Meters = meters;
        row.Distance.Text = $"{meters.ToString(CultureInfo.InvariantCulture)} {LocalizationManager.Get("m")}";
    }

    /// <summary>
    /// A vehicle without a battle pawn fails the pattern and is left out, just like one that a
    /// player already controls.
    /// </summary>
    private bool IsOffered(VehicleInitSystem vehicle) =>
        vehicle.OwnerTeam == gameMode.CurTeam.Get() && vehicle.vehicleComponents.battleVehiclePawn is { IsPlayerControlled: false };

    private void RebuildRows(VehicleInitSystem[] targets)
    {
        var list = (Panel)view.TakeOverList.Content!;
        list.Children.Clear();
        _rows.Clear();
        // Must come before the selection state is applied, so that the confirm button cannot act
        // on a vehicle that has left the list.
        if (!targets.Contains(_selected))
            _selected = null;

        foreach (VehicleInitSystem vehicle in targets)
        {
            Control item = _itemTemplate.CloneInto(list);
            Button button = item.Part<Button>("item-button");
            item.Part<TextBlock>("item-name").Text = vehicle.VehicleInfo?.GetDisplayName();
            button.Click += (_, _) => SelectVehicle(vehicle);
            _rows.Add(new Row(vehicle, button, item.Part<TextBlock>("item-distance")));
        }

        // The new buttons start without the selected class, so a selection that survived the
        // rebuild has to be marked again.
        ApplySelectionState();
    }

    private void ApplySelectionState() => _rows.ForEach(row => row.Button.Classes.Set(SelectedClass, row.Vehicle == _selected));

    /// <summary>
    /// The destroyed state is checked here as well, because a selected vehicle can be lost between
    /// two refreshes of the list. With no selection the pattern fails and the button is disabled.
    /// </summary>
    private void RefreshConfirmButton() => view.TakeOverConfirmButton.IsEnabled = _selected is { IsDestroyed: false };

    private sealed record Row(VehicleInitSystem Vehicle, Button Button, TextBlock Distance)
    {
        /// <summary>The distance on the label; null to force an update.</summary>
        public int? Meters { get; set; }
    }
}
