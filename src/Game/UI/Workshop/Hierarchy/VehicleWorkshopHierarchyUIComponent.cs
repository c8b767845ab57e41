/*
 * Keeps the tree of the design's parts in step with the picks held by the game mode. Picks made in
 * the tree reach the game mode through the callbacks of the source, and the game mode's pick event
 * comes back to MirrorPicks, which writes the selected keys into the tree. Events that alter the
 * design only mark the tree as outdated, and Update then rebuilds it once. OnActivate creates the
 * source, the tree controller and the resizer that the other methods use, so it has to run before
 * them.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Dock on the left with the tree of the design. Its selection is synchronized with the rest of the editor.</summary>
public sealed class VehicleWorkshopHierarchyUIComponent : VehicleWorkshopUIComponent, IUpdatable
{
    private const double MinWidth = 180, MaxWidthRatio = 0.4;

    /// <summary>
    /// These three are null until OnActivate has run, although their types do not show it.
    /// </summary>
    private VehicleDIYHierarchySource _source = null!;
    private HierarchyTreeController _hierarchy = null!;
    private UIPanelResizer _resizer = null!;

    /// <summary>Whether this component itself is changing the tree's selection, and must ignore the events of the change.</summary>
    private bool _syncingSelection;

    /// <summary>Whether the tree is outdated. It is rebuilt in the next update, as hundreds of parts may change together.</summary>
    private bool _isDirty;

    public override void OnActivate()
    {
        // The pick callbacks go through Pick, which drops them while MirrorPicks is writing the
        // selection. onEquipSlot goes straight to the equip component instead, and does nothing if
        // the entity has none.
        _source = new VehicleDIYHierarchySource(gameMode, AliveToken)
        {
            onPickRule = (path, rule) => Pick(() => gameMode.PickRule(path, rule)),
            onSelectRules = picks => Pick(() => gameMode.SetRuleSelection(picks)),
            onPickSlot = (path, rule, slot) => Pick(() => gameMode.PickSlot(path, rule, slot)),
            onPickSubObject = (path, picked) => Pick(() => gameMode.PickSubObject(path, picked.RuleGuid, picked.Kind, picked.Index)),
            onClearPick = () => Pick(gameMode.ClearPick),
            onEquipSlot = (rule, slot) => Entity.Get<VehicleWorkshopEquipUIComponent>()?.PickSlot(rule, slot)
        };
        Control panel = view.HierarchyPanel;
        UDocUIUtil.SharedTemplate("tpl-hier-panel").CloneInto(panel.Part<Panel>("HierarchyContent"));
        _hierarchy = new HierarchyTreeController(panel, UDocUIUtil.SharedTemplate("tpl-hier-node"), _source, ctrl.ContextMenu);
        // The source and the controller need each other. The controller takes the source in its
        // constructor, so the source can only get the controller afterwards, and has to get it
        // before the first rebuild.
        _source.controller = _hierarchy;

        _resizer = new UIPanelResizer(view.HierarchyDragHandle, panel, RootUI.UIDocument.Root, UIResizeAxis.Horizontal, MinWidth, MaxWidthRatio, invertDelta: false);
        BindPanelStorage(_resizer, VehicleDIYSettingKeys.HierarchyWidth, VehicleDIYSettingKeys.HierarchyCollapsed);
        _resizer.BindFoldButton(view.HierarchyFoldButton);
        view.HierExpandAllButton.Click += (_, _) => _source.ExpandAll();
        view.HierCollapseAllButton.Click += (_, _) => _source.CollapseAll();
        // Built at once rather than through _isDirty, so that the tree is filled before the first
        // update.
        _hierarchy.Rebuild();
        RefreshLayout();
    }

    /// <summary>
    /// Changes to the parts or to the whole design lead to a delayed rebuild, while changed picks
    /// are mirrored at once. The edit type and the saved options affect only whether the panel is
    /// visible.
    /// </summary>
    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_hierarchy.Attach, _hierarchy.Detach);
        Listen(_resizer.Attach, _resizer.Detach);
        Listen(gameMode.OnRuleAdded, _ => ReloadHierarchy());
        Listen(gameMode.OnSubObjectsChanged, _ => ReloadHierarchy());
        Listen(gameMode.OnRuleRemoved, _ => ReloadHierarchy());
        Listen(gameMode.OnRuleReparent, _ => ReloadHierarchy());
        Listen(gameMode.OnBindingChanged, OnBindingChanged);
        Listen(gameMode.CurUserDefined, (_, _) => ReloadHierarchy());
        Listen(gameMode.OnPickedChanged, MirrorPicks);
        Listen(gameMode.CurEditType, (_, _) => RefreshLayout());
        Listen(gameMode.OnPickRuleInHierarchy, OnPickRuleRequested);
        Listen(gameMode.OnToggleRuleInHierarchy, OnToggleRuleRequested);
        Listen(gameMode.OnSavedOptions, RefreshLayout);
    }

    public override void BindL10n()
    {
        VehicleDIYHierarchySource.ClearBadgeCache();
        _hierarchy.SetTitle(LocalizationManager.Get("Hierarchy"));
        _hierarchy.SetSearchHint(LocalizationManager.Get("Search"));
    }

    public void ReloadHierarchy() => _isDirty = true;

    public void Update(float dt)
    {
        if (!_isDirty)
            return;

        // Cleared before the rebuild, so that a change reported during it marks the tree again for
        // the next update instead of being lost.
        _isDirty = false;
        _hierarchy.Rebuild();
    }

    public void RefreshLayout()
    {
        bool isSeen = gameMode.GetHierarchyVisible();
        SetVisible(view.HierarchyPanel, isSeen);
        SetVisible(view.HierarchyDragHandle, isSeen);
    }

    /// <summary>Picks a part by its GUID, or nothing for an empty one.</summary>
    public void OnPickRuleRequested(string ruleGuid)
    {
        if (string.IsNullOrEmpty(ruleGuid))
            gameMode.ClearPick();
        else
            gameMode.PickRule(_source.BuildPath(ruleGuid), ruleGuid);
    }

    /// <summary>
    /// Unlike a pick request, an empty GUID is ignored here and leaves the selection as it is.
    /// </summary>
    public void OnToggleRuleRequested(string ruleGuid)
    {
        if (!string.IsNullOrEmpty(ruleGuid))
            gameMode.ToggleRuleSelection(_source.BuildPath(ruleGuid), ruleGuid);
    }

    public override void OnDeactivate()
    {
        _hierarchy.Dispose();
        base.OnDeactivate();
    }

    /// <inheritdoc cref="VehicleDIYHierarchySource.BuildPath"/>
    public string GetPath(string key) => _source.BuildPath(key);

    /// <summary>
    /// Rebuilds the tree after changes, as names and disabled items may differ. Not while a gizmo is dragged, when neither changes.
    /// </summary>
    private void OnBindingChanged(bool isIncrement)
    {
        if (!TransformGizmoManager.IsHeld)
            ReloadHierarchy();
    }

    /// <summary>
    /// Runs a pick that came from the tree, unless MirrorPicks is just writing the selection.
    /// Without this check, the mirrored selection could be sent back to the game mode as a new
    /// pick.
    /// </summary>
    private void Pick(Action pick)
    {
        if (!_syncingSelection)
            pick();
    }

    /// <summary>
    /// Writes the game mode's picks into the tree. The most specific one wins: an item inside a
    /// part, then the selected parts, then a slot. If a shell is picked inside a selected gun, only
    /// the shell's row is selected, not the gun's. Without any pick the keys stay empty, which
    /// clears the tree's selection.
    /// </summary>
    private void MirrorPicks()
    {
        string[] keys = [];
        if (gameMode.CurPickedSubObject.Get() is { } inside)
            keys = [VehicleDIYHierarchySource.GetSubKey(inside.RuleGuid, inside.Kind, inside.Index)];
        else if (gameMode.SelectedRules.Count > 0)
            keys = [.. gameMode.SelectedRules.Select(static rule => rule.ruleGuid)];
        else if (gameMode.CurPickedSlot.Get() is { } slot)
            keys = [VehicleDIYHierarchySource.GetSlotKey(slot.Rule.ruleGuid, slot.SlotIndex)];

        // The flag covers only the write itself, as selection events raised by SetSelectedKeys
        // must find it set, while later ones count as picks by the player.
        _syncingSelection = true;
        _hierarchy.SetSelectedKeys(keys);
        _syncingSelection = false;
    }
}
