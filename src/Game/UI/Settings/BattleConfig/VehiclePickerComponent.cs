using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Selects the vehicles of a queue. The queue is changed only when the player has finished.</summary>
public sealed class VehiclePickerComponent : BattleConfigPage
{
    /// <summary>Load GUIDs in the order of selection, also of vehicles that are not installed now.</summary>
    private readonly List<string> _picked = [];
    private ClientUserVehicleQueue _queue = new();
    private VehicleBrowser _browser = null!;
    private Action? _onDone;
    private int _maxVehicles;

    /// <summary>Only vehicles of this kind are offered; null for all.</summary>
    public VehicleInfo.Type? VehicleTypeFilter { get; set; }

    /// <summary>Whether to offer only vehicles that suit the current rules, for immediate use. Saved lists may contain any vehicle.</summary>
    public bool RequiresPlayable { get; set; }

    /// <summary>Called for each vehicle that the player adds by its card.</summary>
    public Action<VehicleInfo>? OnVehicleSelected { get; set; }

    internal override Control Root => view.VehiclePickerRoot;

    public void Initialize(ClientUserVehicleQueue queue, Action? onDone, int maxVehicles)
    {
        (_queue, _onDone, _maxVehicles) = (queue, onDone, maxVehicles);
        _picked.Clear();
        _picked.AddRange(queue.vehicleGuids);
    }

    public override void Show()
    {
        base.Show();
        _browser.SetVehicles(VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: !RequiresPlayable)
            .Where(vehicle => VehicleTypeFilter is null || vehicle.type == VehicleTypeFilter));
        view.VehiclePickerSelectAllButton.IsVisible = view.VehiclePickerSelectNoneButton.IsVisible = view.VehiclePickerSelectInverseButton.IsVisible = _maxVehicles > 1;
        ShowChoice();
    }

    public override void OnActivate()
    {
        _browser = new VehicleBrowser(view.VehiclePickerSearchField, view.VehiclePickerRankField, view.VehiclePickerNationBar, view.VehiclePickerCollectionBar,
            new VehicleCardGrid(view.VehiclePickerGrid, view.VehiclePickerEmptyHintLabel, Toggle, IsPicked));
        view.VehiclePickerBackButton.Click += (_, _) => GoBack();
        view.VehiclePickerSelectAllButton.Click += (_, _) => PickAmongShown(static _ => true);
        view.VehiclePickerSelectNoneButton.Click += (_, _) => PickNone();
        view.VehiclePickerSelectInverseButton.Click += (_, _) => PickAmongShown(vehicle => !IsPicked(vehicle));
    }

    public override void OnDeactivate()
    {
        _browser.Dispose();
        base.OnDeactivate();
    }

    internal override void GoBack()
    {
        _queue.vehicleGuids = [.. _picked];
        Hide();
        _onDone?.Invoke();
    }

    private bool IsPicked(VehicleInfo vehicle) => _picked.Contains(vehicle.GetLoadGUID());

    private void Toggle(VehicleInfo vehicle)
    {
        if (_picked.RemoveAll(guid => guid == vehicle.GetLoadGUID()) > 0)
        {
            ShowChoice();
            return;
        }

        if (_maxVehicles == 1)
            _picked.Clear();
        if (!TryAdd(vehicle))
            return;

        ShowChoice();
        OnVehicleSelected?.Invoke(vehicle);
    }

    /// <summary>
    /// Deselects the vehicles that pass the filters, and all that are not installed: these have no card by which the player could deselect them.
    /// </summary>
    private void PickNone()
    {
        HashSet<string> installed = [.. VehicleInfoManager.Instance.ResolveVehicleGuids(_picked).Select(static vehicle => vehicle.GetLoadGUID())];
        _picked.RemoveAll(guid => !installed.Contains(guid));
        PickAmongShown(static _ => false);
    }

    /// <summary>Among the vehicles that pass the filters, selects the wanted ones, as many as fit, and deselects the others.</summary>
    private void PickAmongShown(Func<VehicleInfo, bool> isWanted)
    {
        ILookup<bool, VehicleInfo> shown = _browser.Shown.ToLookup(isWanted);
        HashSet<string> unwanted = [.. shown[false].Select(static vehicle => vehicle.GetLoadGUID())];
        _picked.RemoveAll(unwanted.Contains);
        foreach (VehicleInfo vehicle in shown[true])
        {
            if (!IsPicked(vehicle) && !TryAdd(vehicle))
                break;
        }

        ShowChoice();
    }

    private bool TryAdd(VehicleInfo vehicle)
    {
        if (_picked.Count >= _maxVehicles)
        {
            GameDialog.ShowToast(LocalizationManager.Format("QueueIsFull", _maxVehicles));
            return false;
        }

        _picked.Add(vehicle.GetLoadGUID());
        return true;
    }

    private void ShowChoice()
    {
        view.VehiclePickerTitleLabel.Text = $"{_queue.queueName}   {_picked.Count} / {_maxVehicles}".TrimStart();
        _browser.RefreshMarks();
    }
}
