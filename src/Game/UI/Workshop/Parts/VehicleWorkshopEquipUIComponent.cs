using Avalonia.Controls;
using Avalonia.Input;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>
/// Catalogue of parts, by package. An empty design must start with a hull; after that, the catalogue opens for a slot, and mounts the
/// selected part there.
/// </summary>
public sealed partial class VehicleWorkshopEquipUIComponent : VehicleWorkshopUIComponent
{
    private readonly PropValue<bool> _isEquipVisible = new(false);

    /// <summary>Type by which the parts are filtered; Undefined for no filter.</summary>
    private DIYDataEnum _filterType;
    private string _searchKeywords = "";
    private string _slotOwnRuleGuid = "";
    private int _slotIndex;

    private bool IsDesignEmpty => gameMode.GetRules().Count == 0;

    /// <summary>Opens the catalogue for a slot.</summary>
    public void PickSlot(string slotOwnRuleGuid, int slotIndex)
    {
        (_slotOwnRuleGuid, _slotIndex) = (slotOwnRuleGuid, slotIndex);
        _isEquipVisible.Set(true);
    }

    public override void OnActivate()
    {
        _itemTemplate = RootUI.GetTemplate("tpl-equip-item")!;
        _groupTemplate = RootUI.GetTemplate("tpl-equip-group")!;
        view.EquipCloseButton.Click += (_, _) => CloseUnlessNeeded();
        view.EquipOverlay.PointerPressed += OnPressedOutside;
        view.EquipLoadButton.Click += (_, _) => Entity.Get<VehicleWorkshopLoadSaveUIComponent>()?.LoadPreset();
        view.EquipShareButton.Click += static (_, _) => VehicleWorkshopSettingUIComponent.OpenShareCentre?.Invoke();
        view.EquipSearchField.Changed += text =>
        {
            _searchKeywords = text.Trim();
            RefreshBar();
        };
        foreach ((Button button, DIYDataEnum type) in Filters)
            button.Click += (_, _) => SetFilterType(type);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_isEquipVisible, OnVisibleChanged);
        Listen(gameMode.OnBindingChanged, _ => CloseUnlessNeeded());
        if (UserDIYDataManager.IsValid)
        {
            UserDIYDataManager designs = UserDIYDataManager.Instance;
            Listen(() => designs.OnAddYamlVehicleInfo += OnDesignAdded, () => designs.OnAddYamlVehicleInfo -= OnDesignAdded);
        }

        CloseUnlessNeeded();
    }

    public override void BindL10n()
    {
        TypeLabels.Clear();
        _groupCache.Clear();
        view.EquipTitleLabel.Text = LocalizationManager.Get("EquipTitle");
        view.EquipLoadButton.Content = LocalizationManager.Get("Load");
        view.EquipShareButton.Content = LocalizationManager.Get("QueryShareCode");
        view.EquipAllButton.Content = LocalizationManager.Get("All");
        view.EquipTurretButton.Content = LocalizationManager.Get("Turret");
        view.EquipGunButton.Content = LocalizationManager.Get("Gun");
        view.EquipItemButton.Content = LocalizationManager.Get("Item");
        view.EquipEmptyLabel.Text = LocalizationManager.Get("NoResult");
        view.EquipSearchField.PlaceholderText = LocalizationManager.Get("SearchName");
        RefreshBar();
    }

    public void SetFilterType(DIYDataEnum filterType)
    {
        _filterType = filterType;
        RefreshBar();
    }

    /// <summary>Mounts a part on the picked slot. A hull becomes the root of the design.</summary>
    public void Equip(DIYBaseData baseData)
    {
        _isEquipVisible.Set(false);
        bool isHull = baseData.GetDataType() == DIYDataEnum.Hull;
        gameMode.ExecuteCommand(isHull
            ? new VehicleDIYEquipCommand(baseData.itemGUID, "", 0, isMain: true)
            : new VehicleDIYEquipCommand(baseData.itemGUID, _slotOwnRuleGuid, _slotIndex, isMain: false), isReDo: false);
    }

    private (Button Button, DIYDataEnum Type)[] Filters =>
    [
        (view.EquipAllButton, DIYDataEnum.Undefined), (view.EquipTurretButton, DIYDataEnum.Turret),
        (view.EquipGunButton, DIYDataEnum.Gun), (view.EquipItemButton, DIYDataEnum.Item)
    ];

    /// <summary>Closes the catalogue, or opens it if the design is empty and needs a hull.</summary>
    private void CloseUnlessNeeded() => _isEquipVisible.Set(IsDesignEmpty);

    private void OnDesignAdded(YamlDIYVehicleInfo design) => RefreshBar();

    /// <summary>When the catalogue opens, selects the slot's usual type of part, and clears the last search, which could hide the parts.</summary>
    private void OnVisibleChanged(bool before, bool isVisible)
    {
        if (isVisible)
        {
            (_filterType, _searchKeywords) = (GetUsualType(), "");
            view.EquipSearchField.SetQuietly("");
        }

        RefreshBar();
    }

    /// <summary>A turret for the free ring of a hull, a gun for a free mount of a turret. Anything may hang on all other slots.</summary>
    private DIYDataEnum GetUsualType()
    {
        if (gameMode.GetRule(_slotOwnRuleGuid) is not { } owner || gameMode.GetRules().Exists(rule => rule.parentRuleGuid == _slotOwnRuleGuid && rule.targetSlotIndex == _slotIndex))
            return DIYDataEnum.Undefined;

        DIYBaseData? data = DIYDataManager.Instance.GetData(owner.itemGuid);
        return data?.GetDataType() switch
        {
            DIYDataEnum.Hull when _slotIndex == 0 => DIYDataEnum.Turret,
            DIYDataEnum.Turret when _slotIndex == 0 || data.GetSlotInfos()?.ElementAtOrDefault(_slotIndex) is { isAttachToGun: true } => DIYDataEnum.Gun,
            _ => DIYDataEnum.Undefined
        };
    }

    private void OnPressedOutside(object? sender, PointerPressedEventArgs e)
    {
        if (e.Source == sender)
            CloseUnlessNeeded();
    }

    private void RefreshBar()
    {
        bool isVisible = _isEquipVisible.Get(), isEmpty = IsDesignEmpty;
        SetVisible(view.EquipOverlay, isVisible);
        if (!isVisible)
            return;

        foreach ((Button button, DIYDataEnum type) in Filters)
        {
            button.Classes.Set(SelectedClass, type == _filterType);
            SetVisible(button, !isEmpty);
        }

        SetVisible(view.EquipLoadButton, isEmpty && UserDIYDataManager.IsValid && UserDIYDataManager.Instance.yamlVehicleInfos.Count > 0);
        SetVisible(view.EquipShareButton, isEmpty && VehicleWorkshopSettingUIComponent.OpenShareCentre is not null);
        SetVisible(view.EquipCloseButton, !isEmpty);

        // When the catalogue cannot be closed, keep the toolbar accessible for undo.
        view.EquipOverlay.Classes.Set("ed-below-bar", isEmpty);
        RefreshList();
    }
}
