using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The player's vehicle collections, as a chip for each. While one is active, the strip shows only its vehicles.</summary>
public sealed class GarageCollectionXmlComponent : GarageXmlComponent
{
    private readonly HashSet<string> _activeGuids = [];

    /// <summary>The collection that the strip shows; null for none, as at the start of each visit to the garage.</summary>
    public ClientUserVehicleQueue? ActiveCollection { get; private set; }

    public override void BindL10n() => RebuildChips();

    public bool ContainsVehicle(VehicleInfo vehicle) => _activeGuids.Contains(vehicle.GetLoadGUID());

    /// <summary>Sets the active collection without updating the chips or the strip.</summary>
    public void SetActiveCollection(ClientUserVehicleQueue? collection)
    {
        ActiveCollection = collection;
        _activeGuids.Clear();
        _activeGuids.UnionWith(collection?.vehicleGuids ?? []);
    }

    /// <summary>Call this when the vehicles in the active collection have changed.</summary>
    public void RefreshActiveCollection()
    {
        SetActiveCollection(ActiveCollection);
        RebuildChips();
    }

    /// <summary>Ends the active collection, and updates the chips, but not the strip.</summary>
    public void DeactivateCollection()
    {
        SetActiveCollection(null);
        UpdateChipStyles();
    }

    public void RenameCollection(ClientUserVehicleQueue collection) => AskName(LocalizationManager.Get("Rename"), collection.queueName, name =>
    {
        collection.queueName = name;
        CommonDataManager.Instance.SaveVehicleCollections();
        RebuildChips();
        TellChange();
    });

    public void DeleteCollection(ClientUserVehicleQueue collection) =>
        GameDialog.Ask(LocalizationManager.Format("ConfirmDeleteSave", collection.queueName), () =>
        {
            CommonDataManager.Instance.RemoveVehicleCollection(collection);
            if (IsActive(collection))
            {
                SetActiveCollection(null);
                TellChange();
            }

            RebuildChips();
        }, AliveToken);

    /// <summary>Creates a collection and activates it at once, so that the strip invites the player to fill it.</summary>
    private void Create() => AskName(LocalizationManager.Get("TypeQueueName"), "", name =>
    {
        SetActiveCollection(CommonDataManager.Instance.CreateVehicleCollection(name));
        RebuildChips();
        TellChange();
    });

    private void Toggle(ClientUserVehicleQueue collection)
    {
        SetActiveCollection(IsActive(collection) ? null : collection);
        UpdateChipStyles();
        TellChange();
    }

    private bool IsActive(ClientUserVehicleQueue collection) => ActiveCollection?.guid == collection.guid;

    private void AskName(string question, string before, Action<string> onNamed) => GameDialog.ShowInput(question, name =>
    {
        if (IsAlive && !string.IsNullOrWhiteSpace(name))
            onNamed(name.Trim());
    }, before);

    private void RebuildChips()
    {
        view.CollectionBar.Children.Clear();
        Button add = AddChip("+", Create);
        add.Classes.Add("gp-collection-add");
        ToolTip.SetTip(add, LocalizationManager.Get("NewCollection"));
        foreach (ClientUserVehicleQueue collection in CommonDataManager.Instance.GetVehicleCollections())
            AddChip($"{collection.queueName} ({collection.vehicleGuids.Count})", () => Toggle(collection)).Tag = collection;
        UpdateChipStyles();
    }

    private Button AddChip(string text, Action onClicked)
    {
        var chip = new Button { Content = new TextBlock { Classes = { "given" }, Text = text }, Classes = { "gp-collection-chip", "g-sel-chip" } };
        chip.Click += (_, _) => onClicked();
        view.CollectionBar.Children.Add(chip);
        return chip;
    }

    private void UpdateChipStyles()
    {
        foreach (Control chip in view.CollectionBar.Children)
            chip.Classes.Set("g-selected", chip.Tag is ClientUserVehicleQueue collection && IsActive(collection));
    }

    private static void TellChange() => VtrEventManager.FastDispatchEvent<GarageCollectionChangedEvent>();
}
