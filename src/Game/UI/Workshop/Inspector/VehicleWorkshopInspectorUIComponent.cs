/*
 * Runs the inspector panel: it redraws rows for the current selection and filters them by the
 * search text. OnActivate creates the builder and helpers that AddListeners, BindL10n and each
 * redraw rely on, so it must come first. Selection, binding and edit type changes lead to
 * RefreshInspector, which rebuilds the rows through DrawPickedRule and DrawSlot instead of
 * updating them in place. Feature modules found on the same entity can add field drawers, take
 * over the drawing of a part's fields or append rows. The selection lives in gameMode; _properties
 * and _drawn only mirror what was drawn last.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Dock on the right: inspector of the selected part, or of a slot or item of it. Changes are applied to the design at once.</summary>
public sealed partial class VehicleWorkshopInspectorUIComponent : VehicleWorkshopUIComponent
{
    private const double MinWidth = 300, MaxWidthRatio = 0.5;

    /// <summary>Longer paths are cut at the start, as the end tells more.</summary>
    private const int PathMaxLength = 50;

    /// <summary>
    /// The order matters in DrawPart, where the first module that draws the fields wins.
    /// </summary>
    private readonly List<IInspectorFeatureModule> _featureModules = [];
    private InspectorBuilder _builder = null!;
    private UIPanelResizer _resizer = null!;
    private UITextPlaceholder _searchHint = null!;
    private string _searchFilterText = "";

    /// <summary>Properties of the selected part. For an unmodified part, they are stored with the first change.</summary>
    private DIYUserCustomizeBaseProperty? _properties;

    /// <summary>The selection that the rows show.</summary>
    private (DIYUserDefined.Rule? Part, VehicleDIYPickedSubObject? Inside, VehicleDIYPickedSlot? Slot) _drawn;

    /// <summary>
    /// These three read the game mode on each access, so a row's callback sees the selection at the
    /// time it runs, not the one it was drawn for.
    /// </summary>
    private VehicleDIYPickedSubObject? SubFocus => gameMode.CurPickedSubObject.Get();
    private bool IsEditingObjects => gameMode.CurEditType.Get() == EEditType.Object;
    private DIYUserDefined.Rule? PickedRule => gameMode.CurPickedRule.Get()?.Rule;

    public override void OnActivate()
    {
        _featureModules.AddRange(Entity.Components.OfType<IInspectorFeatureModule>());
        _builder = new InspectorBuilder(UDocUIUtil.SharedTemplate, (Panel)view.InspectorFields)
        {
            scrubSensitivityProvider = static () => VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.DragSensitivity, 1f)
        };
        _searchHint = new UITextPlaceholder(view.InspectorSearchField, view.InspectorSearchHintLabel);
        RegisterFieldDrawers();
        // Modules register after the built-in drawers, so a module can replace one of them for the
        // same type.
        _featureModules.ForEach(module => module.RegisterFieldDrawers(this));

        // The panel docks on the right, so the drag is inverted: moving the handle left has to
        // widen it.
        _resizer = new UIPanelResizer(view.InspectorDragHandle, view.InspectorPanel, RootUI.UIDocument.Root, UIResizeAxis.Horizontal, MinWidth, MaxWidthRatio, invertDelta: true);
        BindPanelStorage(_resizer, VehicleDIYSettingKeys.InspectorWidth, VehicleDIYSettingKeys.InspectorCollapsed);
        _resizer.BindFoldButton(view.InspectorFoldButton);
        HookButtons();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_resizer.Attach, _resizer.Detach);
        Listen(_searchHint.Attach, _searchHint.Detach);
        (_shellSchematic = CreateShellSchematic()).Attach();
        Listen(gameMode.OnPickedChanged, RefreshInspector);
        Listen(gameMode.OnBindingChanged, OnBindingChanged);
        Listen(gameMode.CurEditType, (_, _) => RefreshInspector());
        // LostFocus bubbles, so one handler on the container hears every field inside it. Leaving
        // a field is what releases a redraw that was held back during typing.
        Listen(() => view.InspectorFields.LostFocus += OnFieldLeft, () => view.InspectorFields.LostFocus -= OnFieldLeft);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // The schematic is created anew by AddListeners and attached without Listen, so it has to
        // be detached by hand.
        _shellSchematic?.Detach();
        _shellSchematic = null;
    }

    public override void BindL10n()
    {
        _searchHint.SetText(LocalizationManager.Get("Search"));
        view.InspectorNoMatchLabel.Text = LocalizationManager.Get("NoResult");
        view.SymmetryTitleLabel.Text = LocalizationManager.Get("SymmetryDuplicate");
        // Row labels are looked up while they are drawn, so a change of language needs a full
        // redraw.
        RefreshInspector();
    }

    public override void OnDeactivate()
    {
        _builder.Dispose();
        base.OnDeactivate();
    }

    /// <summary>Redraws all rows. Keeps the scroll position while the selection is the same.</summary>
    public void RefreshInspector()
    {
        // Read before the rows are rebuilt, as the rebuild can change the scroll position.
        Avalonia.Vector offset = view.InspectorScroll.Offset;
        // This redraw also settles any that was deferred.
        _isRefreshDeferred = false;
        _builder.Begin();
        _inspectorProperty.Clear();
        // Whatever draws the ammo card in this pass must set the flag again, or the overlay is
        // hidden below.
        _ammoCardDrawn = false;

        bool isMulti = gameMode.IsMultiSelecting;
        // With several parts selected, none counts as the single one, even if PickedRule has a
        // value.
        DIYUserDefined.Rule? single = isMulti ? null : PickedRule;
        VehicleDIYPickedSlot? slot = gameMode.CurPickedSlot.Get();
        SetVisible(view.InspectorScroll, slot is not null || single is not null);
        SetVisible(view.InspectorEmpty, slot is null && single is null);
        SetVisible(view.InspectorBackButton, SubFocus is not null);
        SetVisible(view.RuleInfo, single is not null);
        SetVisible(view.RuleSymmetry, single is not null && IsEditingObjects);
        view.InspectorEmptyLabel.Text = LocalizationManager.Get(isMulti ? "MW_MultiSelectNoProperties" : "MW_NoObjectSelected");

        view.InspectorPathLabel.Text = isMulti ? $"{LocalizationManager.Get("MW_MultiSelection")} ({gameMode.SelectedRules.Count})" : "";
        if (single is not null)
            DrawPickedRule(single);
        // Drawn after the part, so if both are selected the slot's path replaces the part's path.
        if (slot is not null)
            DrawSlot(slot);
        if (single is null)
        {
            // Without properties, SaveProperties returns early and writes nothing.
            _properties = null;
            _featureModules.ForEach(static module => module.RefreshPickedRule(null, null));
        }

        _builder.End();
        if (!_ammoCardDrawn)
            SetVisible(view.AmmoCardOverlay, false);
        // Filters only after the builder has finished, since the new rows know nothing of the
        // current search text.
        RefreshFilterFields();
        // Must be compared before _drawn is overwritten. Another selection starts at the top.
        view.InspectorScroll.Offset = _drawn == (single, SubFocus, slot) ? offset : default;
        _drawn = (single, SubFocus, slot);
    }

    /// <summary>
    /// Call once per view: the handlers stay attached, and a second call would run each click
    /// twice.
    /// </summary>
    private void HookButtons()
    {
        view.InspectorSearchField.Changed += OnSearchChanged;
        view.InspectorSearchClearButton.Click += (_, _) => view.InspectorSearchField.Value = "";
        view.InspectorBackButton.Click += (_, _) =>
        {
            if (SubFocus is { } inside)
                gameMode.PickInHierarchy(inside.RuleGuid);
        };
        view.InspectorCloseButton.Click += (_, _) =>
        {
            gameMode.EditObject();
            gameMode.ClearPick();
        };
        view.SymmetryXButton.Click += (_, _) => ExecuteSymmetry(ESymmetryAxis.XAxis);
        view.SymmetryYButton.Click += (_, _) => ExecuteSymmetry(ESymmetryAxis.YAxis);
        view.SymmetryZButton.Click += (_, _) => ExecuteSymmetry(ESymmetryAxis.ZAxis);
        view.AmmoCardCloseButton.Click += (_, _) => CloseAmmoCard();
    }

    /// <summary>Shows the path of a node. Looks the names up again, as parts may have been renamed since the selection.</summary>
    private void ShowPath(string key)
    {
        string path = Entity.Get<VehicleWorkshopHierarchyUIComponent>()!.GetPath(key);
        // A path of 60 characters loses its first 10; one of exactly 50 stays whole.
        view.InspectorPathLabel.Text = path.Length > PathMaxLength ? path[^PathMaxLength..] : path;
    }

    private void DrawSlot(VehicleDIYPickedSlot slot)
    {
        ShowPath(VehicleDIYHierarchySource.GetSlotKey(slot.Rule.ruleGuid, slot.SlotIndex));
        DrawButtonField("DIY_Equip", ">", () => Entity.Get<VehicleWorkshopEquipUIComponent>()?.PickSlot(slot.Rule.ruleGuid, slot.SlotIndex));
    }

    private void DrawPickedRule(DIYUserDefined.Rule rule)
    {
        ShowPath(rule.ruleGuid);
        if (DIYDataManager.Instance.GetData(rule.itemGuid) is not { } part || !VehicleDIYSubObjects.TryGetProperties(rule, out _properties))
            return;

        DrawHeader(part);
        // Must precede the rows, which fetch their defaults as they are drawn.
        RefreshDefaultFieldMap(part);
        _featureModules.ForEach(module => module.RefreshPickedRule(part, _properties));
        // A focus inside the part replaces the part's own rows, including those that modules
        // append. Modules have been told of the part by then.
        if (IsEditingObjects && SubFocus is { } inside)
        {
            DrawSubObject(inside);
            return;
        }

        if (IsEditingObjects)
            DrawPart(rule);
        if (IsEditingObjects && part is DIYPlyformData && gameMode.GetBinding(rule.ruleGuid) is not null)
            DrawButtonField("Edit", ">", gameMode.ToggleMeshEdit);
        _featureModules.ForEach(module => module.DrawRuleRows(part, _properties));
        if (_properties is IConnectedModulesProperty connected)
            DrawConnectedModules(connected);
    }

    private void DrawHeader(DIYBaseData part)
    {
        view.RuleIcon.Sprite = UiSprite.Of(part.icon);
        view.RuleNameLabel.Text = part.GetDisplayName();
        view.RuleTypeLabel.Text = LocalizationManager.Get(part.GetDataType().ToString());
        view.RuleDescriptionLabel.Text = part.description.GetDisplayName();
        // Overrides RefreshInspector, which has already made the symmetry row visible for a single
        // part.
        if (part.GetDataType() == DIYDataEnum.Hull)
            SetVisible(view.RuleSymmetry, false);
    }

    private void DrawPart(DIYUserDefined.Rule rule)
    {
        // Position, rotation and scale are written to the live object as well as to the rule, so
        // these rows need an existing instance. The other fields are drawn without one.
        if (gameMode.GetBinding(rule.ruleGuid) is { hasInstanceObject: true, instanceObject: { } instance })
        {
            Transform partTransform = instance.Transform;
            // A hull gets only the scale row.
            if (!VehicleDIYGameMode.IsHull(rule))
            {
                DrawPlace("Position", rule.deltaPos, value => partTransform.LocalPosition = (rule.deltaPos = value).ToVector3());
                DrawPlace("Rotation", rule.localEulerAngles, value => partTransform.LocalAngles = (rule.localEulerAngles = value).ToVector3());
            }

            DrawPlace("Scale", rule.scaleSize, value => partTransform.LocalScale = (rule.scaleSize = value).ToVector3());
        }

        // Exists stops at the first module that returns true; the standard fields are drawn only
        // if none does.
        if (!_featureModules.Exists(module => module.TryDrawFields(_properties!, _searchFilterText)))
            _properties!.GetEditableFields(isAllFields: false).ForEach(DrawField);
        _builder.EndSection();
        DrawPropertyActions();
    }

    /// <summary>
    /// The row's change handler has already begun the undo step when this callback runs, so it
    /// saves without Edit.
    /// </summary>
    private void DrawPlace(string label, SerializeVector3 value, Action<SerializeVector3> change) => DrawVector3Field(label, value, changed =>
    {
        change(changed);
        AsyncSaveProperties(refreshInspector: false);
    });

    private void DrawSubObject(VehicleDIYPickedSubObject inside)
    {
        // Modules and hit boxes share one view. If the part has no tyres or ammo to match the
        // focus, no rows are drawn.
        switch (inside.Kind)
        {
            case EVehicleSubObject.Module or EVehicleSubObject.HitBox: DrawModuleManagement(); break;
            case EVehicleSubObject.Tire when VehicleDIYSubObjects.GetTires(_properties) is { } tires: DrawSteerDataPropertyField(tires); break;
            case EVehicleSubObject.Ammo when VehicleDIYSubObjects.GetAmmo(_properties) is { } ammo: DrawBulletPropertyField(ammo); break;
        }
    }

    private void OnSearchChanged(string text)
    {
        _searchFilterText = text;
        // A module may choose its rows by the search text, which then takes a redraw. Otherwise
        // filtering the existing rows is enough.
        if (_featureModules.Exists(module => module.IsReEmitNeeded(_properties)))
            RefreshInspector();
        else
            RefreshFilterFields();
    }

    private void RefreshFilterFields()
    {
        int found = _builder.Filter(_searchFilterText);
        bool isSearching = _searchFilterText.Length > 0;
        SetVisible(view.InspectorSearchClearButton, isSearching);
        // An inspector without rows is no failed search, so the label also needs a search text.
        SetVisible(view.InspectorNoMatchLabel, isSearching && found == 0);
    }
}
