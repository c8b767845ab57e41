/*
 * Turns toolbar buttons, mouse clicks and taps into a gizmo mode, a selection or a new scene
 * object. A mouse click is a press kept in _pressedAt and a release close to it; clicks and taps
 * meet in HandleSceneClick, which casts a ray into the map. While _placementType is set, the hits
 * give the place for a new object, otherwise they choose a marker. RefreshTools shows this state
 * on the buttons and in the hint, so it must run after a change to _placementType or the gizmo
 * mode.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

// Tools for the map, and clicks on it, which select a scene object or place a new one.
public sealed partial class HistoricalCampaignSceneUIComponent
{
    /// <summary>In units of the interface. A press that ends further away than this is no click.</summary>
    private const double ClickDistance = 10;
    /// <summary>
    /// RayDistance limits what a click can hit, but not the fallback to height 0 in
    /// TryGetPlacementPosition, which can give a point further away.
    /// </summary>
    private const float RayDistance = 5000, NewPointRadius = 30;

    /// <summary>Layers that a click on the map can hit. Water is one of them, as boats start on its surface.</summary>
    private const int PickLayers = 1 << SceneLayers.DefaultLayer | SceneLayers.EnvironmentMasks;

    /// <summary>In pixels. A click within this distance of the last click counts as a click on the same point.</summary>
    private const float PickCycleDistance = 15;

    private static readonly SerializeVector3 NewAreaScale = new(10, 3, 10);

    private readonly RayHit[] _hits = new RayHit[32];

    /// <summary>Type of scene object that the next click places; null for none.</summary>
    private CampaignSceneObjectType? _placementType;
    /// <summary>
    /// Gizmo mode to restore after a placement. RefreshEditingSurface resets it to Position.
    /// </summary>
    private EGizmoType _toolBeforePlacement = EGizmoType.Position;
    /// <summary>
    /// Null while no press is pending. Relative to the root of the document, like the point of
    /// release it is compared with.
    /// </summary>
    private Point? _pressedAt;
    private Vector2 _lastPick;

    /// <summary>
    /// The order matters: BindToolTexts pairs these entries with its text keys by position, and Zip
    /// drops an entry without a partner.
    /// </summary>
    private (Button Button, EGizmoType Mode)[] Tools =>
    [
        (view.CampaignSelectToolButton, EGizmoType.None), (view.CampaignMoveToolButton, EGizmoType.Position),
        (view.CampaignRotateToolButton, EGizmoType.Rotation), (view.CampaignScaleToolButton, EGizmoType.Scale)
    ];

    private (Button Button, CampaignSceneObjectType Type)[] Placements =>
    [
        (view.CampaignPlaceSpawnButton, CampaignSceneObjectType.SpawnZone), (view.CampaignPlaceAreaButton, CampaignSceneObjectType.TriggerArea),
        (view.CampaignPlaceObjectiveButton, CampaignSceneObjectType.ObjectivePoint)
    ];

    private void BindTools()
    {
        foreach ((Button button, EGizmoType mode) in Tools)
            button.Click += (_, _) => SetGizmoTool(mode);
        foreach ((Button button, CampaignSceneObjectType type) in Placements)
            button.Click += (_, _) => BeginPlacement(type);
    }

    private void BindToolTexts()
    {
        foreach ((Button button, CampaignSceneObjectType type) in Placements)
            button.Content = HistoricalCampaignDisplayNameUtility.GetSceneObjectName(type);
        foreach (((Button button, _), string key) in Tools.Zip(["Select", "Position", "Rotation", "Scale"]))
            ToolTip.SetTip(button, LocalizationManager.Get(key));
        RefreshTools();
    }

    private void AttachPointer()
    {
        view.SceneView.PointerPressed += OnPressed;
        view.SceneView.PointerReleased += OnReleased;
        // Assigned, not added, so it replaces an earlier tap callback.
        ctrl.Chrome.Gestures.onTap = OnTap;
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (!ctrl.IsMobileMode && IsEditingSurfaceActive && e.GetCurrentPoint(view.SceneView).Properties.IsLeftButtonPressed)
            _pressedAt = e.GetPosition(RootUI.UIDocument.Root);
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        // The release of another button leaves the press pending, so the left button can still
        // complete its click.
        if (_pressedAt is not { } start || e.InitialPressMouseButton != Avalonia.Input.MouseButton.Left)
            return;

        _pressedAt = null;
        Point end = e.GetPosition(RootUI.UIDocument.Root);
        // A press at (100, 100) and a release at (106, 108) are exactly 10 apart and still a
        // click; a release at (107, 108) is not.
        if (Point.Distance(start, end) <= ClickDistance)
            HandleSceneClick(UDocUIUtil.PanelToScreen(RootUI.UIDocument.Root, end));
    }

    /// <summary>Handles taps in mobile mode. In the other mode they are ignored, as the mouse raises them too, but its clicks are handled.</summary>
    private void OnTap(Vector2 panelPosition)
    {
        if (ctrl.IsMobileMode && IsEditingSurfaceActive && !IsDraggingHandle)
            HandleSceneClick(UDocUIUtil.PanelToScreen(RootUI.UIDocument.Root, new Point(panelPosition.X, panelPosition.Y)));
    }

    private void HandleSceneClick(Vector2 pixel)
    {
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        Ray ray = camera.ScreenRay(pixel);
        // The span covers only the entries that this cast filled; later ones in the reused array
        // are left from earlier casts. Both users below take the first hit as the nearest.
        Span<RayHit> hits = _hits.AsSpan(0, ScenePickUtil.Raycast(ray, _hits, RayDistance, PickLayers, "Campaign editor"));
        // If no position is found, the click does nothing and the placement stays pending.
        if (_placementType is not { } type)
            TrySelectAt(pixel, hits);
        else if (TryGetPlacementPosition(ray, hits, out Vector3 position))
            PlaceSceneObject(type, position);
    }

    /// <summary>
    /// Null for a hit without a collider too, which TryGetPlacementPosition then treats as a
    /// surface.
    /// </summary>
    private HistoricalCampaignSceneMarkerComponent? MarkerOf(in RayHit hit)
    {
        SceneObject? found = hit.Collider?.Object;
        return found is null ? null : _views.Values.FirstOrDefault(marker => marker.sceneObject == found);
    }

    /// <summary>Selects a marker, even behind a hill. Another click on the same point selects the next marker behind or inside.</summary>
    private void TrySelectAt(Vector2 pixel, Span<RayHit> hits)
    {
        var found = new List<CampaignSceneObjectDefinition?>();
        foreach (ref readonly RayHit hit in hits)
        {
            if (MarkerOf(hit) is { } marker)
                found.Add(marker.Definition);
        }

        // With markers A, B and C under the pointer and B selected, IndexOf gives 1, so next is 2
        // and C is selected; after C, 3 % 3 leads back to A. If the selected object is not among
        // them, -1 + 1 starts at the first.
        int next = Vector2.Distance(pixel, _lastPick) < PickCycleDistance ? found.IndexOf(Context.SelectedSceneObject) + 1 : 0;
        _lastPick = pixel;
        Context.SelectSceneObject(found.Count == 0 ? null : found[next % found.Count]);
    }

    /// <summary>Position on the first surface that is no marker, or else at height 0.</summary>
    private bool TryGetPlacementPosition(in Ray ray, Span<RayHit> hits, out Vector3 position)
    {
        foreach (ref readonly RayHit hit in hits)
        {
            if (MarkerOf(hit) is null)
            {
                position = hit.Point;
                return true;
            }
        }

        // Solves Origin.Y + Direction.Y * distance = 0: from height 50 with a direction of -0.5
        // the distance is 100. A ray that points up from there gives a negative distance and a
        // level one an infinite value, and both are refused; the position is then meaningless.
        float distance = -ray.Origin.Y / ray.Direction.Y;
        position = ray.Origin + ray.Direction * distance;
        return distance > 0 && float.IsFinite(distance);
    }

    private void PlaceSceneObject(CampaignSceneObjectType type, Vector3 position)
    {
        // Only names of the same type count for the number. The query is lazy, but FreeNumber gets
        // it before the new object joins the document.
        IEnumerable<string> names = Context.GetCampaignDocument().sceneObjects.Where(other => other.objectType == type).Select(static other => other.data.displayName);
        CampaignSceneObjectDefinition sceneObject = CampaignDocumentUtility.CreateSceneObject(type, NameOf(CampaignDocumentUtility.FreeNumber(names, NameOf)));
        sceneObject.data.position = new SerializeVector3(position);
        if (type == CampaignSceneObjectType.TriggerArea)
            sceneObject.data.scale = NewAreaScale;
        if (type == CampaignSceneObjectType.ObjectivePoint)
            sceneObject.data.radius = NewPointRadius;

        // Ends the placement before the events below refresh the tools. If the restored mode does
        // not suit the new object, such as Scale for an objective point, SetGizmoTarget changes it
        // to Position.
        _placementType = null;
        Gizmo.Mode = _toolBeforePlacement;
        Context.Execute(new CampaignAddSceneObjectCommand(Context.GetCampaignDocument(), sceneObject));
        // Comes after the command, as markers are made from the document's list and the gizmo
        // needs the marker of the new object.
        Context.SelectSceneObject(sceneObject);

        string NameOf(int number) => $"{HistoricalCampaignDisplayNameUtility.GetSceneObjectName(type)} {number}";
    }

    private void BeginPlacement(CampaignSceneObjectType type)
    {
        // When the user switches from one type to another, the mode is already None and must not
        // overwrite the stored tool.
        if (_placementType is null)
            _toolBeforePlacement = Gizmo.Mode;
        _placementType = type;
        Gizmo.Mode = EGizmoType.None;
        RefreshTools();
    }

    private void SetGizmoTool(EGizmoType mode)
    {
        _placementType = null;
        // A mode that the selected object does not support is ignored. Without a selection it is
        // accepted, as SetGizmoTarget checks it again for the next marker.
        if (mode == EGizmoType.None || _selectedView is null || CanUseGizmoMode(mode))
            Gizmo.Mode = mode;
        RefreshTools();
    }

    /// <summary>
    /// False without a selection, and for None, which callers therefore test separately.
    /// </summary>
    private bool CanUseGizmoMode(EGizmoType mode) => _selectedView is { Definition.objectType: var type } && mode switch
    {
        EGizmoType.Position => true,
        EGizmoType.Rotation => type != CampaignSceneObjectType.ObjectivePoint,
        EGizmoType.Scale => type == CampaignSceneObjectType.TriggerArea,
        _ => false
    };

    private void RefreshTools()
    {
        foreach ((Button button, EGizmoType mode) in Tools)
        {
            // A placement also sets the mode to None, so without the first condition the select
            // tool would look active.
            button.Classes.Set(SelectedClass, _placementType is null && Gizmo.Mode == mode);
            button.IsEnabled = mode is EGizmoType.None or EGizmoType.Position || CanUseGizmoMode(mode);
        }

        foreach ((Button button, CampaignSceneObjectType type) in Placements)
            button.Classes.Set(SelectedClass, _placementType == type);
        view.CampaignSceneHintLabel.Text = _placementType is { } placed
            ? LocalizationManager.Format("PlaceItem", HistoricalCampaignDisplayNameUtility.GetSceneObjectName(placed))
            : LocalizationManager.Get("CampaignSceneHint");
    }
}
