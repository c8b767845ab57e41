/*
 * Connects the editor's buttons and keys to its tools, and keeps gizmo and toolbar in step with
 * the selection. OnActivate fetches the mode's plugins, creates the pivot and the camera overlay,
 * and hooks up the buttons; AddListeners then attaches the overlay and the gizmo events. Input
 * changes _tool, _gizmoType or the selection and ends in Refresh, which derives the gizmo's state
 * from them and calls RefreshToolbar for the rest. Update reads the keys and keeps the pivot on
 * the selected unit, except during a drag. OnDeactivate ends a running drag before it destroys the
 * scene objects.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The editor's tools, buttons and keys.</summary>
public sealed partial class PlayFieldEditorPanelComponent : UIChildComponent<PlayFieldEditorPanelCtrl, PlayFieldEditorPanel_ViewBinding>, IUpdatable, ILateUpdatable
{
    private const string SelectedClass = "g-selected", LocalIconClass = "g-ws-icon-local", WorldIconClass = "g-ws-icon-world";

    private BotSpawnPlugin _botPlugin = null!;
    private PlayFieldEditorPlugin _editorPlugin = null!;
    private FreeCameraOverlayChrome _overlay = null!;
    private ETool _tool;
    /// <summary>
    /// Kept while another tool is in use, so the same handles return when _tool goes back to
    /// Select.
    /// </summary>
    private EGizmoType _gizmoType = EGizmoType.Position;

    /// <summary>Vehicle to place; null for a random one.</summary>
    private VehicleInfo? _paletteVehicle;

    private enum ETool { Select = 0, Place = 1, Face = 2 }

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;
    private static bool IsInspecting => ArmorInspectService.IsActive.Get();
    /// <summary>
    /// Null without a free camera system. OnActivate relies on it, so the camera must exist before
    /// this panel opens.
    /// </summary>
    private FreeCamera? Flyer => _editorPlugin.FreeCamSystem?.CameraController;

    public override void OnActivate()
    {
        BaseGameMode mode = GameModeManager.Instance.GetGameMode()!;
        (_botPlugin, _editorPlugin) = (mode.GetPlugin<BotSpawnPlugin>()!, mode.GetPlugin<PlayFieldEditorPlugin>()!);
        (Gizmo.AxisMask, Gizmo.UseLocalSpace, Gizmo.FreeDragSurfaceSnap) = (TransformGizmoManager.RuntimeHandleAxis.All, true, true);
        // A scene object of its own, outside the view, so OnDeactivate has to destroy it.
        _pivot = Scene.Create("PlayFieldEditor_GizmoPivot").Transform;

        _overlay = new FreeCameraOverlayChrome(view.EditorRoot, view.EditorSceneView, view.MobileCameraCluster, view.EditorMobileModeToggle, view.CameraTuneCard, view.EditorCameraTuneButton);
        _overlay.Scene.Gestures.onTap = OnSceneTap;
        // The overlay gets its camera and its tap handler before Init.
        _overlay.SetCamera(Flyer!);
        _overlay.Init();
        FreeCameraKeys.Show(UDocUIUtil.SharedTemplate("FreeCameraKeys").CloneInto(view.EditorKeys));
        HookButtons();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_overlay.Attach, _overlay.Detach);
        Listen(Gizmo.OnBeforeDrag, OnBeforeDrag);
        Listen(Gizmo.OnDragging, OnDragging);
        Listen(Gizmo.OnAfterDrag, OnAfterDrag);
        // Opening or closing the armour view changes both the gizmo and the visible panels, so it
        // needs the full Refresh.
        Listen(ArmorInspectService.IsActive, (_, _) => Refresh());
    }

    public override void BindL10n()
    {
        _overlay.BindL10n();
        // The toolbar's texts are looked up there, so this also translates them after a change of
        // language.
        RefreshToolbar();
    }

    public void Update(float dt)
    {
        _overlay.Tick();
        // During a drag the unit stands still until the release, so PlacePivot would pull the
        // pivot back to it in each frame. Keys wait as well, so the selection cannot be deleted
        // while it is being dragged.
        if (Gizmo.IsDragging)
            return;

        ReadKeys();
        // Follows a unit that moves by itself, and lets go of one that has died.
        if (_selected is { IsAlive: true })
            PlacePivot(_selected);
        else if (_selected is not null)
            Deselect();
    }

    /// <summary>Updates the markers after the camera has moved, or they would lag behind.</summary>
    public void LateUpdate(float dt) => UpdateMarkers();

    public override void OnDeactivate()
    {
        if (!GameRoot.IsQuitting)
        {
            // The order matters: finishing the drag applies the move and unlocks the camera,
            // Deselect frees the gizmo from its target, and only then are the anchors and the
            // pivot destroyed.
            OnAfterDrag();
            Deselect();
            Gizmo.FreeDragSurfaceSnap = false;
            _aimMarkers.Select(static marker => marker.Anchor).Append(_pivot).ToList().ForEach(static anchor => SceneNodeManager.ObjectDestroy(anchor.Object));
            _overlay.Dispose();
        }

        base.OnDeactivate();
    }

    // No unsubscribing: the view is rebuilt for each opening.
    private void HookButtons()
    {
        // Picks units without showing handles on them.
        view.EditorSelectButton.Click += (_, _) => SetHandles(EGizmoType.None);
        view.EditorMoveButton.Click += (_, _) => SetHandles(EGizmoType.Position);
        view.EditorRotateButton.Click += (_, _) => SetHandles(EGizmoType.Rotation);
        view.EditorPlaceButton.Click += (_, _) => SetTool(ETool.Place);
        view.EditorFaceButton.Click += (_, _) => SetTool(ETool.Face);
        view.EditorDeleteButton.Click += (_, _) => Delete();
        view.EditorExitButton.Click += (_, _) => _editorPlugin.ExitEditor();
        view.EditorFireButton.Click += (_, _) => _editorPlugin.FireVehicle(_selected);
        view.EditorArmorButton.Click += (_, _) => _editorPlugin.InspectArmor(_selected);
        view.EditorVehiclePickButton.Click += (_, _) => ModeAPI.ShowVehiclePicker("SelectVehicles", SetPaletteVehicle);
        view.EditorVehicleClearButton.Click += (_, _) => SetPaletteVehicle(null);
        view.EditorSpaceButton.Click += (_, _) =>
        {
            // Flips the value only when no drag is running: true ^ true gives false, while true ^
            // false leaves it true. The axes thus cannot turn in the middle of a drag.
            Gizmo.UseLocalSpace ^= !Gizmo.IsDragging;
            RefreshToolbar();
        };
        view.EditorPauseButton.Click += (_, _) =>
        {
            _editorPlugin.TogglePause();
            RefreshToolbar();
        };
        view.EditorClearButton.Click += (_, _) =>
        {
            // The selected unit may be one of the bots that are about to be removed.
            Deselect();
            _botPlugin.ClearAllBots();
        };
    }

    private void ReadKeys()
    {
        MenuControl.WorkshopActions keys = InputActionManager.Instance.menuControl.Workshop;
        // Only one of these keys counts per frame, in this order.
        if (keys.None.WasPressedThisFrame)
            SetHandles(EGizmoType.None);
        else if (keys.Move.WasPressedThisFrame)
            SetHandles(EGizmoType.Position);
        else if (keys.Rotate.WasPressedThisFrame)
            SetHandles(EGizmoType.Rotation);

        // The key follows the state of the button, so it does nothing while the button is hidden
        // or RefreshToolbar has disabled it.
        if (keys.Delete.WasPerformedThisFrame && view.EditorDeleteButton is { IsEffectivelyVisible: true, IsEffectivelyEnabled: true })
            Delete();
        if (keys.Focus.WasPressedThisFrame)
            CameraFocusUtil.Focus(Flyer, _selected?.Body?.Object, renderers: null, CameraFocusUtil.VehicleMinDistance, CameraFocusUtil.VehicleMaxDistance);
    }

    private void SetHandles(EGizmoType type)
    {
        // SetTool ignores calls during a drag, so the type must stay as well. Otherwise it would
        // change without the gizmo and the toolbar showing it.
        _gizmoType = Gizmo.IsDragging ? _gizmoType : type;
        SetTool(ETool.Select);
    }

    private void SetTool(ETool tool)
    {
        if (Gizmo.IsDragging)
            return;

        _tool = tool;
        Refresh();
    }

    private void SetPaletteVehicle(VehicleInfo? vehicle)
    {
        // The vehicle picker may answer after this panel has closed.
        if (!IsAlive)
            return;

        _paletteVehicle = vehicle;
        RefreshToolbar();
    }

    private void Refresh()
    {
        // Handles appear only with the Select tool and outside the armour view. A marker is just a
        // point, so it gets move handles even if _gizmoType is Rotation; a unit gets the chosen
        // type.
        Gizmo.Mode = _tool != ETool.Select || IsInspecting ? EGizmoType.None : _selectedMarker is not null ? EGizmoType.Position : _selected is not null ? _gizmoType : EGizmoType.None;
        // A marker's anchor is moved directly, a unit only through the pivot. With nothing
        // selected the target is null.
        Gizmo.Target = _selectedMarker?.Anchor ?? (_selected is null ? null : _pivot);
        foreach (AimMarker marker in _aimMarkers)
            marker.Body.Classes.Set(SelectedMarkerClass, marker == _selectedMarker);
        RefreshToolbar();
    }

    private void RefreshToolbar()
    {
        // Select, Move and Rotate share one tool and differ by handle type, so both values are
        // compared and at most one of the five tool buttons is lit.
        view.EditorSelectButton.Classes.Set(SelectedClass, (_tool, _gizmoType) is (ETool.Select, EGizmoType.None));
        view.EditorMoveButton.Classes.Set(SelectedClass, (_tool, _gizmoType) is (ETool.Select, EGizmoType.Position));
        view.EditorRotateButton.Classes.Set(SelectedClass, (_tool, _gizmoType) is (ETool.Select, EGizmoType.Rotation));
        view.EditorPlaceButton.Classes.Set(SelectedClass, _tool == ETool.Place);
        view.EditorFaceButton.Classes.Set(SelectedClass, _tool == ETool.Face);

        // A soldier aims and fires by himself.
        view.EditorFaceButton.IsEnabled = view.EditorFireButton.IsEnabled = _selected is VehicleInitSystem;
        // A marker can be deleted whoever owns it, a unit only if it is a bot. The player's own
        // vehicle therefore stays.
        view.EditorDeleteButton.IsEnabled = _selectedMarker is not null || _selected is not null && _botPlugin.TryGetBot(_selected, out _);

        view.EditorSpaceIcon.Classes.Set(LocalIconClass, Gizmo.UseLocalSpace);
        view.EditorSpaceIcon.Classes.Set(WorldIconClass, !Gizmo.UseLocalSpace);
        ToolTip.SetTip(view.EditorSpaceButton, LocalizationManager.Get(Gizmo.UseLocalSpace ? "Local" : "World"));
        view.EditorPauseButton.Content = LocalizationManager.Get(_editorPlugin.IsPaused.Get() ? "Resume" : "Pause");
        view.EditorPauseButton.Classes.Set(SelectedClass, _editorPlugin.IsPaused.Get());

        // Hide the editor's panels while the armour view is open, as it needs the space.
        view.EditorRoot.Classes.Set("pfe-inspecting", IsInspecting);
        UDocUIUtil.SetVisible(view.EditorPalette, !IsInspecting);
        // Also hidden for a selected marker, because _selected is null then.
        UDocUIUtil.SetVisible(view.EditorSelectedCard, _selected is not null && !IsInspecting);
        view.EditorSelectedVehicleLabel.Text = _selected?.VehicleInfo?.GetDisplayName() ?? _selected?.VehicleName;
        view.EditorVehicleStatusLabel.Text = _paletteVehicle?.GetDisplayName() ?? $"{LocalizationManager.Get("Random")} ({LocalizationManager.Get("All")})";
        view.EditorVehicleClearButton.IsEnabled = _paletteVehicle is not null;
    }
}
