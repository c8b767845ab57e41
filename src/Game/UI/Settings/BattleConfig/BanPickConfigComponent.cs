/*
 * Edits a ban list in place. The list belongs to the caller or the profile and is shared with
 * SavedBanLists, so the picker, a click on a card and a loaded save all act on the same object.
 * Changes end in NoteChange, which saves the storage and redraws the page. OnActivate selects the
 * profile's list, so a screen that edits another one must call Initialize again after activation
 * and before Show.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Page with the vehicles that bots must not use. The player can save the list under a name, and load saved lists.</summary>
public sealed class BanPickConfigComponent : BattleConfigPage
{
    private List<string> _banned = [];
    private SavedBanLists _saves = null!;
    private VehicleCardGrid _grid = null!;

    /// <summary>Called when the player leaves this page. Used by screens that open the form for this page only.</summary>
    public Action? OnClosed { get; set; }

    internal override Control Root => view.BanPickRoot;

    private static List<VehicleInfo> Vehicles => VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true);

    /// <param name="banList">The list to edit, in place: load GUIDs, or names in old profiles. Null for the profile's list.</param>
    public void Initialize(List<string>? banList = null)
    {
        // The saved lists are bound to the list they were created with, so both fields must be
        // replaced together.
        _banned = banList ?? CommonDataManager.Instance.GetBPVehicleList();
        _saves = new SavedBanLists(_banned, NoteChange, AliveToken);
    }

    public override void Show()
    {
        base.Show();
        Refresh();
    }

    public override void OnActivate()
    {
        Initialize();
        // The grid contains only banned vehicles, so none needs a mark, and a click on a card can
        // only mean lifting its ban.
        _grid = new VehicleCardGrid(view.BanPickGrid, view.BanPickEmptyHintLabel, onClicked: Allow, isMarked: static _ => false);
        view.BanPickSavedList.MakeRow = MakeSaveRow;
        view.BanPickSavedList.BindRow = BindSaveRow;
        view.BanPickBackButton.Click += (_, _) => GoBack();
        view.BanPickEditButton.Click += (_, _) => Edit();
        // The lambda reads _saves when clicked, so it uses the current object even after a later
        // Initialize.
        view.BanPickSaveButton.Click += (_, _) => ctrl.Dialog.AskName("SaveTitle", _saves.GetDefaultSaveName(), _saves.HandleSave);
    }

    public override void OnDeactivate()
    {
        _grid.Dispose();
        base.OnDeactivate();
    }

    internal override void GoBack()
    {
        Hide();
        OnClosed?.Invoke();
    }

    /// <summary>
    /// Compares through IsVehicleBanned and not by GUID, because old profiles hold names.
    /// </summary>
    private List<VehicleInfo> BannedVehicles() => Vehicles.FindAll(vehicle => VehicleInfoManager.IsVehicleBanned(vehicle, _banned));

    /// <summary>
    /// The picker works on a temporary queue, and the ban list changes only when the callback runs.
    /// The limit is the number of vehicles, so all of them can be banned.
    /// </summary>
    private void Edit()
    {
        var choice = new ClientUserVehicleQueue
        {
            queueName = LocalizationManager.Get("BanPick"),
            vehicleGuids = BannedVehicles().ConvertAll(static vehicle => vehicle.GetLoadGUID())
        };
        ctrl.VehiclePicker.Initialize(choice, () => BanOnly([.. choice.vehicleGuids]), Vehicles.Count);
        ctrl.VehiclePicker.Show();
    }

    /// <summary>Bans exactly these vehicles. Entries for vehicles that are not installed are kept.</summary>
    private void BanOnly(HashSet<string> guids)
    {
        // Only installed vehicles are visited, which is what keeps the other entries. With A and
        // the missing X banned, choosing B removes A, adds B and leaves X. A vehicle already
        // banned is not added again, even if it is stored by name.
        foreach (VehicleInfo vehicle in Vehicles)
        {
            if (!guids.Contains(vehicle.GetLoadGUID()))
                VehicleInfoManager.Unban(vehicle, _banned);
            else if (!VehicleInfoManager.IsVehicleBanned(vehicle, _banned))
                _banned.Add(vehicle.GetLoadGUID());
        }

        NoteChange();
    }

    private void Allow(VehicleInfo vehicle)
    {
        VehicleInfoManager.Unban(vehicle, _banned);
        NoteChange();
        UDocUIManager.ShowsNew(view.BanPickGrid);
    }

    private void NoteChange()
    {
        CommonDataManager.Instance.SaveStorage();
        Refresh();
    }

    private void Refresh()
    {
        List<VehicleInfo> banned = BannedVehicles();
        view.BanPickCurrentLabel.Text = LocalizationManager.Format("BanPickCurrent", banned.Count);
        _grid.Show(banned);
        // The filter accepts each save. The row indexes refer to FilterLoadNames, so it must be
        // refreshed before the rows are assigned.
        _saves.RefreshLoadList(static _ => true);
        view.BanPickSavedList.ItemsSource = _saves.FilterLoadNames.ToArray();
        view.BanPickNoSavesLabel.IsVisible = _saves.FilterLoadNames.Count == 0;
    }

    private Control MakeSaveRow()
    {
        Control row = ctrl.GetTemplate("tpl-bc-save")!.Clone();
        // A row can be bound to another save later, so the handlers read the index from Tag at the
        // time of the click.
        row.Part<Button>("load").Click += (_, _) => _saves.HandleLoad((int)row.Tag!);
        row.Part<Button>("delete").Click += (_, _) =>
        {
            // Copied before the dialog opens, so the answer applies to the save that was clicked,
            // even if the row is bound anew meanwhile.
            int index = (int)row.Tag!;
            ctrl.Dialog.AskDelete(_saves.FilterLoadNames[index], () => _saves.HandleDelete(index));
        };
        return row;
    }

    private void BindSaveRow(Control row, int index)
    {
        row.Tag = index;
        row.Part<TextBlock>("name").Text = _saves.FilterLoadNames[index];
    }
}
