using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// The strip of vehicles: a click puts a vehicle into the garage, a double click also pins it to the front of the strip, or unpins it.
/// </summary>
public sealed class GarageVehicleXmlComponent : GarageXmlComponent
{
    /// <summary>Debounce: packages add many vehicles one by one, and the strip is refreshed only after a pause of this length.</summary>
    private const float VehicleListRefreshDebounceMs = 5000;

    private HorizontalVehiclePickerController _vehiclePicker = null!;
    private UiTimer? _refreshDebounce;

    /// <summary>First elements of the strip while it shows a collection.</summary>
    private Control? _collectionInfoCard, _collectionAddCard;

    private GarageCollectionXmlComponent Collections => Entity.Get<GarageCollectionXmlComponent>()!;

    public override void OnActivate()
    {
        _vehiclePicker = new HorizontalVehiclePickerController(
            view.DefaultBar, view.VehicleScroll, view.VehicleGrid, ctrl.GetTemplate("tpl-horizontal-vehicle-card")!, ctrl.GetTemplate("tpl-picker-tab")!);
        LoadVehicles();
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            _vehiclePicker.SetSelectedVehicle(vehicle);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => _vehiclePicker.VehicleClicked += OnCardClicked, () => _vehiclePicker.VehicleClicked -= OnCardClicked);
        Listen(() => _vehiclePicker.ExternalFilterCleared += OnCollectionFilterCleared, () => _vehiclePicker.ExternalFilterCleared -= OnCollectionFilterCleared);
        Listen(_vehiclePicker.Activate, _vehiclePicker.Deactivate);
        Listen(GarageManager.Instance.OnVehicleListChanged, OnVehicleListRefreshed);
        Listen(GarageManager.Instance.OnVehicleLoaded, OnVehicleLoaded);
        Listen<GarageCollectionChangedEvent>(_ => ApplyFilter());
        Listen(AccountManager.Instance.SessionRevision, OnSessionRevisionChanged);

        ScrollWhenLaidOut();
    }

    public override void RemoveListeners()
    {
        _refreshDebounce?.Pause();
        base.RemoveListeners();
    }

    /// <summary>Reloads the strip, as tabs and ranks contain translated texts.</summary>
    public override void BindL10n() => LoadVehicles();

    public void ScrollToSelected()
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            _vehiclePicker.ScrollTo(vehicle.GetLoadGUID());
    }

    /// <summary>Reloads the strip and scrolls to the selected vehicle, whose rank, nation or year may have changed.</summary>
    public void RefreshAfterOverrideChanged()
    {
        LoadVehicles();
        view.VehicleScroll.After(0, ScrollToSelected);
        Entity.Get<GarageVehicleDataXmlComponent>()?.BindL10n();
    }

    /// <summary>
    /// Scrolls to the selected vehicle after the first layout, which may take some frames: until then, the cards have no positions.
    /// </summary>
    private void ScrollWhenLaidOut() => view.VehicleScroll.After(0, view.VehicleScroll.Extent.Width > 0 ? ScrollToSelected : ScrollWhenLaidOut);

    private void LoadVehicles() => _vehiclePicker.SetVehicles(GarageManager.Instance.GetVehicleList());

    private void ApplyFilter()
    {
        RefreshCollectionHeader();
        _vehiclePicker.SetExternalFilter(Collections.ActiveCollection is null ? null : Collections.ContainsVehicle);
        view.VehicleScroll.Offset = default;
    }

    private void OnCollectionFilterCleared()
    {
        Collections.DeactivateCollection();
        RefreshCollectionHeader();
    }

    private void RefreshCollectionHeader()
    {
        _vehiclePicker.ClearLeadingElements();
        _vehiclePicker.ShowsEmptyHint = Collections.ActiveCollection is not { vehicleGuids.Count: 0 };
        if (Collections.ActiveCollection is not { } collection)
            return;

        _collectionInfoCard ??= MakeInfoCard();
        _collectionAddCard ??= MakeAddCard();
        _collectionInfoCard.Part<TextBlock>("name").Text = collection.queueName;
        _vehiclePicker.AddLeadingElement(_collectionInfoCard);
        _vehiclePicker.AddLeadingElement(_collectionAddCard);
    }

    private Control MakeInfoCard()
    {
        Control card = ctrl.GetTemplate("tpl-collection-info")!.Clone();
        card.Part<Button>("rename-btn").Click += (_, _) => Collections.RenameCollection(Collections.ActiveCollection!);
        card.Part<Button>("delete-btn").Click += (_, _) => Collections.DeleteCollection(Collections.ActiveCollection!);
        return card;
    }

    private Control MakeAddCard()
    {
        Control card = ctrl.GetTemplate("tpl-collection-add")!.Clone();
        UDocUIUtil.OnClick(card, OnAddToCollectionClicked);
        return card;
    }

    private void OnAddToCollectionClicked()
    {
        ClientUserVehicleQueue collection = Collections.ActiveCollection!;
        ModeAPI.ShowVehicleQueuePicker("SelectVehicles", collection, VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Count, picked =>
        {
            collection.vehicleGuids = picked.vehicleGuids;
            CommonDataManager.Instance.SaveVehicleCollections();
            if (!IsAlive)
                return;

            Collections.RefreshActiveCollection();
            ApplyFilter();
        });
    }

    /// <summary>Refreshes the cards and the description of the vehicle after a login or logout.</summary>
    private void OnSessionRevisionChanged(int before, int now)
    {
        _vehiclePicker.Refresh();
        Entity.Get<GarageVehicleDataXmlComponent>()?.RefreshVehicleInfo();
    }

    private void OnCardClicked(VehicleInfo vehicle, int clickCount)
    {
        if (clickCount < 2)
            GarageManager.Instance.LoadVehicle(vehicle);
        else
            CommonDataManager.Instance.TogglePinnedVehicles(vehicle.GetChoiceKey());
    }

    private void OnVehicleListRefreshed()
    {
        _refreshDebounce?.Pause();
        _refreshDebounce = view.VehicleScroll.After(VehicleListRefreshDebounceMs, LoadVehicles);
    }

    private void OnVehicleLoaded()
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            _vehiclePicker.SetSelectedVehicle(vehicle);
    }
}
