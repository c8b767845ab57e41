/*
 * Lets the player mount equipment on a vehicle and copy it to others. All records lie in one
 * stored list; those of the current vehicle are filtered out of it on each access, and their order
 * decides which slot shows them. Clicks on cards and slots, and the copy to other vehicles, go
 * through Change, which edits the list, redraws the marks and updates the garage. Storage is
 * written once, when the screen closes.
 */
using Avalonia.Controls;
using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core;

/// <summary>The three equipment slots of a vehicle, and a card for each item. A click mounts or removes the item.</summary>
public sealed class EquipmentXmlComponent : UIChildComponent<EquipmentXmlCtrl, EquipmentPanel_ViewBinding>
{
    public const int MAX_EQUIPMENT_COUNT = MessageBounds.MAX_EQUIPMENT;

    private const float NoticeMilliseconds = 1000;

    /// <summary>
    /// Null if no vehicle is given. The cards are then still shown, but Toggle only logs an error
    /// and copying does nothing.
    /// </summary>
    private VehicleInfo? _vehicleInfo;
    /// <summary>
    /// Set by each change and read in OnDeactivate, so that several clicks cause a single save.
    /// </summary>
    private bool _isDirty;

    /// <summary>Equipment of all vehicles. The items of one vehicle are in the order of its slots.</summary>
    private static List<EquipmentStorageData> Stored => AchievementManager.Instance.GetEquipmentStorageDataList();

    /// <summary>
    /// A new list on every access, in stored order. Removing from it would not unmount anything;
    /// edits have to go to Stored.
    /// </summary>
    private List<EquipmentStorageData> Mounted => Stored.FindAll(record => record.mountedVehicleGuid == _vehicleInfo?.GetLoadGUID());

    public override void OnActivate()
    {
        _vehicleInfo = EquipmentXmlCtrl.vehicle?.VehicleInfo;
        foreach (EquipmentBuffData item in EquipmentBuffManager.Instance.GetEquipmentBuffDataList())
            AddCard(item);
        for (int i = 0; i < MAX_EQUIPMENT_COUNT; i++)
        {
            var slot = (Button)RootUI.GetTemplate("tpl-equipment-slot")!.CloneInto(view.Slots);
            slot.Click += (_, _) =>
            {
                // RefreshMounted puts the record into Tag and disables the slot if there is none,
                // so a click always finds a record here.
                Change(() => Stored.Remove((EquipmentStorageData)slot.Tag!));
                UDocUIManager.ShowsNew(view.Slots);
            };
        }

        view.CloseButton.Click += static (_, _) => Close();
        view.SyncButton.Click += (_, _) => AskForOtherVehicles();
    }

    public override void BindL10n() => RefreshMounted();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<EquipmentChangeVehicleEvent>(OnVehicleChanged);
    }

    public override void OnDeactivate()
    {
        // The manager may already be gone when the screen is torn down, so it is checked first.
        // Saving comes before the event, whose listeners can thus rely on stored data.
        if (_isDirty && AchievementManager.IsValid)
            AchievementManager.Instance.SaveStorage();
        VtrEventManager.FastDispatchEvent<CloseEquipmentEvent>();
        base.OnDeactivate();
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.EQUIPMENT_PANEL);

    /// <summary>
    /// The open screen switches to another vehicle. The cards are the same for all vehicles, so
    /// only title, marks and slots are redrawn.
    /// </summary>
    private void OnVehicleChanged(EquipmentChangeVehicleEvent change)
    {
        _vehicleInfo = change.Vehicle?.VehicleInfo;
        RefreshMounted();
    }

    private void AddCard(EquipmentBuffData item)
    {
        var card = (Button)RootUI.GetTemplate("tpl-equipment-card")!.CloneInto(view.CardContainer);
        // RefreshMounted compares this guid with the mounted records to mark the card.
        card.Tag = item.GetGuid();
        card.Click += (_, _) => Toggle(item);
        card.Part<TextBlock>("eq-card-name").Text = item.GetDisplayName();
        foreach (SerializableBuffCaster buff in BuffTexts.Resolve(item.buffRefs))
        {
            Control row = RootUI.GetTemplate("tpl-buff-row")!.CloneInto(card.Part<Panel>("eq-card-buff-list"));
            row.Part<TextBlock>("buff-desc").Text = buff.GetBuffDisplayName();
            row.Part<TextBlock>("buff-value").Text = BuffTexts.Percent(buff);
        }
    }

    private void RefreshMounted()
    {
        List<EquipmentStorageData> mounted = Mounted;
        view.TitleLabel.Text = _vehicleInfo?.GetDisplayName() ?? LocalizationManager.Get("Equipment");
        view.CountLabel.Text = $"{mounted.Count} / {MAX_EQUIPMENT_COUNT}";
        foreach (Control card in view.CardContainer.Children)
            card.Classes.Set("g-selected", mounted.Exists(record => record.equipmentGuid == (string?)card.Tag));

        // With two items mounted, index 2 yields null, so the third slot is disabled and shows its
        // number. Slots are only positions in the list: removing the first item moves the later
        // ones forward by one.
        for (int i = 0; i < MAX_EQUIPMENT_COUNT; i++)
        {
            Control slot = view.Slots.Children[i];
            EquipmentStorageData? record = mounted.ElementAtOrDefault(i);
            (slot.Tag, slot.IsEnabled) = (record, record is not null);
            slot.Classes.Set("g-selected", record is not null);
            slot.Part<TextBlock>("eq-equipped-slot-name").Text = record is null ? $"{LocalizationManager.Get("Slot")} {i + 1}" : NameOf(record);
        }
    }

    /// <summary>Name of the mounted item. An item of a removed package keeps its slot.</summary>
    private static string NameOf(EquipmentStorageData record) =>
        EquipmentBuffManager.Instance.TryGetEquipmentByGuid(record.equipmentGuid, out EquipmentBuffData? item) ? item.GetDisplayName() : LocalizationManager.Get("UnknownEquipment");

    private void Toggle(EquipmentBuffData item)
    {
        // The order of the checks matters: a mounted item is removed before the limit is tested,
        // so a full vehicle can still give up an item. Only mounting another one is refused with a
        // toast.
        if (_vehicleInfo is null)
            GameLog.Error(LogModule.UI, "Failed to find vehicle");
        else if (Mounted.Find(record => record.equipmentGuid == item.GetGuid()) is { } fitted)
            Change(() => Stored.Remove(fitted));
        else if (Mounted.Count >= MAX_EQUIPMENT_COUNT)
            GameDialog.ShowToast(LocalizationManager.Get("CapacityLimit"), NoticeMilliseconds);
        else
            Change(() => Mount(item.GetGuid(), _vehicleInfo.GetLoadGUID()));
    }

    private static void Mount(string equipmentGuid, string vehicleGuid) => Stored.Add(new EquipmentStorageData { equipmentGuid = equipmentGuid, mountedVehicleGuid = vehicleGuid });

    private void AskForOtherVehicles()
    {
        if (_vehicleInfo is null)
            return;

        int all = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Count;
        ModeAPI.ShowVehicleQueuePicker("SyncEquipment", new ClientUserVehicleQueue(), all, picked =>
        {
            // The picker answers later, when this screen may be closed. An empty choice is
            // ignored, so it neither marks the storage as changed nor updates the garage.
            if (IsAlive && picked.vehicleGuids.Count > 0)
                Change(() => CopyTo(picked.vehicleGuids));
        });
    }

    /// <summary>Replaces the equipment of other vehicles by this vehicle's.</summary>
    private void CopyTo(IEnumerable<string> vehicleGuids)
    {
        // A separate list, so it stays intact while Stored is edited in the loop. If this vehicle
        // has no equipment, the chosen vehicles lose theirs.
        List<EquipmentStorageData> own = Mounted;
        foreach (string target in vehicleGuids.Where(guid => guid != _vehicleInfo!.GetLoadGUID()))
        {
            // Clearing the target first keeps it within the limit and leaves it with the same slot
            // order as this vehicle.
            Stored.RemoveAll(record => record.mountedVehicleGuid == target);
            own.ForEach(record => Mount(record.equipmentGuid, target));
        }
    }

    /// <summary>
    /// Every edit of Stored has to pass through here, or it would be neither saved nor shown. The
    /// edit runs first, because both refreshes read its result.
    /// </summary>
    private void Change(Action change)
    {
        change();
        _isDirty = true;
        RefreshMounted();
        GarageManager.Instance.RefreshVehicleEquipments();
    }
}
