/*
 * Shows the campaign's scene objects as markers on the map and keeps the hierarchy, gizmo and grid
 * in step with the shared selection. Changes to the document reach SyncSceneViews, which matches
 * _views with the document's list and then applies the selection again. RefreshEditingSurface
 * builds or clears the markers when the stage or view mode changes. A drag of the gizmo writes to
 * the selected object as it goes and ends as a single command. OnActivate must run before
 * AddListeners and BindL10n, as both use the hierarchy it creates.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Scene objects of a campaign on its map: markers, transform gizmo, and hierarchy.</summary>
public sealed partial class HistoricalCampaignSceneUIComponent : HistoricalGameModeUIComponent
{
    /// <summary>Distance above and below a position in which the ground is searched, in metres.</summary>
    private const float GroundProbeDistance = 1000;

    /// <summary>Markers by the IDs of their scene objects.</summary>
    private readonly Dictionary<string, HistoricalCampaignSceneMarkerComponent> _views = [];
    /// <summary>
    /// Like _hierarchy, created in OnActivate and disposed in OnDeactivate.
    /// </summary>
    private HistoricalCampaignSceneGizmoFactory _factory = null!;
    private HierarchyTreeController _hierarchy = null!;
    /// <summary>
    /// Set through SetGizmoTarget, so that it matches the gizmo's target. Null if a force group or
    /// stage is selected, or if the selected object has no marker.
    /// </summary>
    private HistoricalCampaignSceneMarkerComponent? _selectedView;

    /// <summary>Undo step of the current drag.</summary>
    private CampaignSceneObjectEditCommand? _gizmoCommand;

    public bool IsDraggingHandle => TransformGizmoManager.IsHeld;
    /// <summary>
    /// Markers exist, and presses and taps on the map count, only while this is true.
    /// </summary>
    public bool IsEditingSurfaceActive => Context.IsAdvancedView && gameMode.CurStage.Get() == HistoricalGameModeStage.Editor;

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    public override void OnActivate()
    {
        _factory = new HistoricalCampaignSceneGizmoFactory();
        UDocUIUtil.SharedTemplate("tpl-hier-panel").CloneInto(view.CampaignHierarchyPanel.Part<Panel>("HierarchyContent"));
        var source = new HistoricalCampaignHierarchySource(Context);
        _hierarchy = new HierarchyTreeController(view.CampaignHierarchyPanel, UDocUIUtil.SharedTemplate("tpl-hier-node"), source, ctrl.ContextMenu);
        // The source and the controller need each other, so the source gets the controller after
        // both exist.
        source.AttachController(_hierarchy);
        (Gizmo.AxisMask, Gizmo.UseLocalSpace, Gizmo.FreeDragSurfaceSnap) = (TransformGizmoManager.RuntimeHandleAxis.All, false, true);

        view.AddCampaignObjectButton.Click += (_, _) => ShowCreateObjectMenu();
        view.CampaignUndoButton.Click += (_, _) => Context.Undo();
        view.CampaignRedoButton.Click += (_, _) => Context.Redo();
        BindTools();
        RefreshUndoRedo();
        // Must follow the creation of the factory and the hierarchy, as it may create markers and
        // rebuild the hierarchy at once.
        RefreshEditingSurface();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_hierarchy.Attach, _hierarchy.Detach);
        AttachPointer();
        Listen(gameMode.CurStage, (_, _) => RefreshEditingSurface());
        // Listens to the game mode directly, as the context raises DocumentChanged only for
        // commands that changed the document.
        Listen(gameMode.OnCommandsChanged, _ => RefreshUndoRedo());
        Listen(Context.SelectionChanged, OnSelectionChanged);
        Listen(Context.DocumentChanged, SyncSceneViews);
        Listen(Context.DocumentRepainted, OnRepainted);
        Listen(Context.ViewModeChanged, RefreshEditingSurface);
        Listen(Gizmo.OnBeforeDrag, OnGizmoTaken);
        Listen(Gizmo.OnDragging, OnGizmoDragging);
        Listen(Gizmo.OnAfterDrag, OnGizmoDragged);
    }

    public override void OnDeactivate()
    {
        // Comes before the factory is disposed, and takes the gizmo off a marker before that
        // marker is destroyed.
        ClearSceneViews();
        _hierarchy.Dispose();
        _factory.Dispose();
        // The gizmo and the grid are shared managers, so the state set here must not stay behind.
        // Each is touched only while it is still valid.
        if (TransformGizmoManager.IsValid)
            (Gizmo.Mode, Gizmo.Target, Gizmo.FreeDragSurfaceSnap) = (EGizmoType.None, null, false);
        if (GridManager.IsValid)
            (GridManager.Instance.Visible, GridManager.Instance.Height) = (false, 0);
        base.OnDeactivate();
    }

    public override void BindL10n()
    {
        _hierarchy.SetTitle(LocalizationManager.Get("Hierarchy"));
        _hierarchy.SetSearchHint(LocalizationManager.Get("Search"));
        view.AddCampaignObjectButton.Content = $"+ {LocalizationManager.Get("Create")}";
        ToolTip.SetTip(view.CampaignUndoButton, LocalizationManager.Get("PreviousStep"));
        ToolTip.SetTip(view.CampaignRedoButton, LocalizationManager.Get("NextStep"));
        BindToolTexts();
        _hierarchy.Rebuild();
    }

    private void RefreshUndoRedo() => (view.CampaignUndoButton.IsEnabled, view.CampaignRedoButton.IsEnabled) = (Context.CanUndo, Context.CanRedo);

    /// <summary>
    /// Switches the map between editing and plain view. Any pending placement is dropped. The
    /// selection in the context stays, so the gizmo returns to the selected object when editing
    /// becomes active again.
    /// </summary>
    private void RefreshEditingSurface()
    {
        bool isActive = IsEditingSurfaceActive;
        GridManager.Instance.Visible = isActive;
        (_placementType, _toolBeforePlacement) = (null, EGizmoType.Position);
        // Set before the markers are synced, as SetGizmoTarget checks this mode against the
        // selected object.
        Gizmo.Mode = isActive ? EGizmoType.Position : EGizmoType.None;
        if (isActive)
            SyncSceneViews();
        else
            ClearSceneViews();
        // Needed for the inactive case, in which OnSelectionChanged does not refresh the tools.
        RefreshTools();
    }

    /// <summary>Updates the markers. A marker whose object has only moved is kept.</summary>
    private void SyncSceneViews()
    {
        if (!IsEditingSurfaceActive)
            return;

        List<CampaignSceneObjectDefinition> sceneObjects = Context.GetCampaignDocument().sceneObjects;
        // Old markers go first, as one left under the same ID would be taken for the new object's
        // marker below. ToArray makes a copy, because RemoveSceneView changes the dictionary
        // during the loop.
        foreach (HistoricalCampaignSceneMarkerComponent marker in _views.Values.Where(marker => marker.NeedsRebuild() || !sceneObjects.Contains(marker.Definition)).ToArray())
            RemoveSceneView(marker);
        foreach (CampaignSceneObjectDefinition sceneObject in sceneObjects)
        {
            // IDs must be unique: a second object with the same ID would find the first one's
            // marker and get none of its own.
            if (_views.TryGetValue(sceneObject.objectId, out HistoricalCampaignSceneMarkerComponent? marker))
                marker.ReadTransform();
            else
                CreateSceneView(sceneObject);
        }

        _hierarchy.Rebuild();
        // Removing the selected marker cleared the gizmo's target. This attaches the gizmo to the
        // new marker, if the object still exists.
        OnSelectionChanged();
    }

    /// <summary>
    /// Needs a running world. The marker gets its definition before the entity is activated.
    /// </summary>
    private void CreateSceneView(CampaignSceneObjectDefinition sceneObject)
    {
        GameEntity entity = GameWorldRunner.World!.CreateEntity(_factory.Create(sceneObject).Transform);
        HistoricalCampaignSceneMarkerComponent marker = entity.Add<HistoricalCampaignSceneMarkerComponent, CampaignSceneMarkerConfig>(new() { Definition = sceneObject });
        entity.Activate();
        _views.Add(sceneObject.objectId, marker);
    }

    private void RemoveSceneView(HistoricalCampaignSceneMarkerComponent marker)
    {
        // The gizmo must let go before the transform it follows is destroyed.
        if (marker == _selectedView)
            SetGizmoTarget(null);

        _views.Remove(marker.Definition.objectId);
        // Read before the entity is destroyed, as the scene object is destroyed separately
        // afterwards.
        SceneObject root = marker.sceneObject!;
        GameWorldRunner.World?.DestroyEntity(marker.Entity);
        SceneNodeManager.ObjectDestroy(root);
    }

    /// <summary>
    /// Works on a copy of the values, as each removal changes the dictionary.
    /// </summary>
    private void ClearSceneViews() => Array.ForEach([.. _views.Values], RemoveSceneView);

    private void OnSelectionChanged()
    {
        // A selected stage gives no key, so the hierarchy then shows no selection.
        string? key = Context.SelectedSceneObject?.objectId ?? Context.SelectedForceGroup?.groupId;
        _hierarchy.SetSelectedKeys(key is null ? [] : [key]);
        SetGizmoTarget(Context.SelectedSceneObject is { } sceneObject ? _views.GetValueOrDefault(sceneObject.objectId) : null);
        // The grid and the tools depend on _selectedView, so they follow SetGizmoTarget.
        LayGrid();
        RefreshTools();
    }

    /// <summary>Places the grid on the ground at the selected object, or else at the camera's target, but not below height 0.</summary>
    private void LayGrid()
    {
        Vector3 position = _selectedView?.transform?.Position ?? ctrl.FreeCamera?.target?.Position ?? Vector3.Zero;
        // From a position at height 200 the ray runs from 1200 down to -800. Ground at 140 puts
        // the grid at 140; ground at -20, or none, puts it at 0. Only terrain counts, so markers
        // do not lift the grid.
        GridManager.Instance.Height = Physics.Raycast(position + Vector3.UnitY * GroundProbeDistance, -Vector3.UnitY, out RayHit ground, 2 * GroundProbeDistance, 1 << SceneLayers.TerrainLayer)
            ? Math.Max(ground.Point.Y, 0)
            : 0;
    }

    /// <summary>Attaches the gizmo to a marker.</summary>
    private void SetGizmoTarget(HistoricalCampaignSceneMarkerComponent? marker)
    {
        _selectedView = marker;
        if (!TransformGizmoManager.IsValid)
            return;

        Gizmo.Target = marker?.transform;
        // For example, Scale falls back to Position when the selection moves from a trigger area
        // to a spawn zone. None is kept, so the select tool stays active.
        if (marker is not null && Gizmo.Mode != EGizmoType.None && !CanUseGizmoMode(Gizmo.Mode))
            Gizmo.Mode = EGizmoType.Position;
    }

    private void OnRepainted()
    {
        // During a drag the marker leads and the definition follows, so nothing is read back.
        if (!IsDraggingHandle)
            _selectedView?.ReadTransform();
    }

    private void OnGizmoTaken()
    {
        // Forget the press: it was on the gizmo, and must not select an object behind the gizmo.
        _pressedAt = null;
        // Created before the first write of the drag, so that the command starts from the old
        // values.
        _gizmoCommand = _selectedView is null ? null : new CampaignSceneObjectEditCommand(_selectedView.Definition);
    }

    private void OnGizmoDragging()
    {
        if (_selectedView is null)
            return;

        _selectedView.WriteTransform();
        // Only a repaint, as DocumentChanged would sync all markers and rebuild the hierarchy at
        // each step of the drag.
        Context.NotifyDocumentRepainted();
    }

    private void OnGizmoDragged()
    {
        CampaignSceneObjectEditCommand? command = _gizmoCommand;
        _gizmoCommand = null;
        // Without a selected marker there is no final transform to write, so the command is
        // dropped.
        if (_selectedView is null || command is null)
            return;

        _selectedView.WriteTransform();
        Context.Commit(command);
    }

    private void ShowCreateObjectMenu()
    {
        ctrl.ContextMenu.Clear();
        // Takes its entries from the enum, so a new type appears here by itself, while a toolbar
        // button needs an entry in Placements.
        foreach (CampaignSceneObjectType type in Enum.GetValues<CampaignSceneObjectType>())
            ctrl.ContextMenu.AddItem(HistoricalCampaignDisplayNameUtility.GetSceneObjectName(type), () => BeginPlacement(type));
        ctrl.ContextMenu.AddDivider().AddItem(LocalizationManager.Get("CampaignReinforcement"), CreateReinforcementGroup).ShowBelow(view.AddCampaignObjectButton);
    }

    private void CreateReinforcementGroup()
    {
        CampaignForceGroupDefinition group = Context.ReinforcementEditor.CreateGroup();
        // Unlike scene objects, a group needs no click on the map and is added at once. It joins
        // the document before it is selected, so that panels find it there.
        Context.Execute(new CampaignAddReinforcementCommand(Context.GetCampaignDocument(), group));
        Context.SelectForceGroup(group);
    }
}
