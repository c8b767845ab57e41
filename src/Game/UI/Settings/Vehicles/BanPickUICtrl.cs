/*
 * Lets the player tick vehicles in a filtered grid and writes their names straight into a list
 * owned by the caller. OnActivate builds the browser and connects the buttons; InitBanPickInfo
 * then supplies the list and the vehicles, and needs the browser to exist. Card clicks and the
 * three bulk buttons all end in Pick, which edits the list, notifies the caller and refreshes the
 * count and marks.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Vehicle selection for lists that store vehicle names.</summary>
public sealed class BanPickUICtrl : CanvasGameComponent
{
    /// <summary>
    /// After InitBanPickInfo this is the caller's own list, not a copy.
    /// </summary>
    private List<string> _names = [];
    private VehicleBrowser _browser = null!;
    private int _offered;
    private Action? _onPicked;

    private BanPickPanel_UIViewResource view => (BanPickPanel_UIViewResource)ViewResource;

    public override string GetLoadPath() => "banpick.ui";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(BanPickPanel_UIViewResource);

    /// <param name="banPickList">Vehicle names. Edited in place with every click.</param>
    /// <param name="vehicleList">The available vehicles; null for all driveable ones.</param>
    /// <param name="onPicked">Called after each change of the list.</param>
    public void InitBanPickInfo(List<string> banPickList, List<VehicleInfo>? vehicleList, Action? onPicked = null)
    {
        vehicleList ??= VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true);
        (_names, _offered, _onPicked) = (banPickList, vehicleList.Count, onPicked);
        _browser.SetVehicles(vehicleList);
        ShowChoice();
    }

    public override void OnActivate()
    {
        // A card click passes one vehicle with IsNotListed as the wanted state, which toggles it:
        // a listed vehicle is removed, another is added.
        _browser = new VehicleBrowser(view.search, view.rank, view.nations, view.collections,
            new VehicleCardGrid(view.vehicles, view.emptyHint, vehicle => Pick([vehicle], IsNotListed), IsListed));
        // The bulk buttons act on the vehicles that pass the filters; names of the others stay as
        // they are.
        view.selectAll.Click += (_, _) => Pick(_browser.Shown, static _ => true);
        view.selectNone.Click += (_, _) => Pick(_browser.Shown, static _ => false);
        view.selectInverse.Click += (_, _) => Pick(_browser.Shown, IsNotListed);
        view.close.Click += (_, _) => Close();
    }

    public override void OnDeactivate()
    {
        _browser.Dispose();
        base.OnDeactivate();
    }

    private static void Close() => UIManager.Instance.RemoveUI(UIEnum.BANPICK_UI);

    private bool IsListed(VehicleInfo vehicle) => _names.Contains(vehicle.GetVehicleName());
    private bool IsNotListed(VehicleInfo vehicle) => !IsListed(vehicle);

    /// <summary>
    /// Brings each vehicle to the wanted state. With A and B listed and A and C shown, inverting
    /// removes A and adds C, leaving B and C. Names already listed are not added again, and removal
    /// drops every copy of a name. The callback runs once per call, not per vehicle.
    /// </summary>
    private void Pick(IEnumerable<VehicleInfo> vehicles, Func<VehicleInfo, bool> isWanted)
    {
        foreach (VehicleInfo vehicle in vehicles)
        {
            if (!isWanted(vehicle))
                _names.RemoveAll(name => name == vehicle.GetVehicleName());
            else if (!IsListed(vehicle))
                _names.Add(vehicle.GetVehicleName());
        }

        _onPicked?.Invoke();
        ShowChoice();
    }

    private void ShowChoice()
    {
        // Counts the whole list, not just the vehicles that the filters show.
        view.count.Text = $"{_names.Count} / {_offered}";
        _browser.RefreshMarks();
    }
}

public sealed class BanPickPanel_UIViewResource : UIViewResource
{
    [At("#btn_Close")] public Button close = null!;
    [At("#txt_Count")] public TextBlock count = null!;
    [At("#btn_SelectAll")] public Button selectAll = null!;
    [At("#btn_SelectNone")] public Button selectNone = null!;
    [At("#btn_SelectInverse")] public Button selectInverse = null!;
    [At("#input_Search")] public TextField search = null!;
    [At("#dropdown_Rank")] public Dropdown rank = null!;
    [At("#obj_Nations")] public Panel nations = null!;
    [At("#obj_Collections")] public Panel collections = null!;
    [At("#obj_Vehicles")] public VirtualizedList vehicles = null!;
    [At("#txt_EmptyHint")] public TextBlock emptyHint = null!;
}
