/*
 * Keeps the shared transform gizmo, its toolbar and the ground grid in step with the game mode and
 * the saved options. Buttons and keys only set the gizmo type or the space; listeners then refresh
 * the gizmo and mark its target as outdated. LateUpdate picks the new target once no drag is
 * running, so several changes in one frame cost one refresh. The gizmo's drag events lead to the
 * handlers that write to the parts or the mesh. Gizmo and grid are shared managers, so
 * OnDeactivate resets what was changed on them.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Transform gizmo for the selected parts, and its toolbar. One drag is one undo step.</summary>
public sealed partial class VehicleWorkshopTransformGizmoUIComponent : VehicleWorkshopUIComponent, IUpdatable, ILateUpdatable
{
    /// <summary>
    /// False means that the handles follow the part's own axes. The choice lasts as long as this
    /// panel and isn't written to the settings.
    /// </summary>
    private readonly PropValue<bool> _useWorldSpace = new(false);
    private WorkshopGizmoModeBar _bar = null!;

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    public override void OnActivate()
    {
        Gizmo.AxisMask = TransformGizmoManager.RuntimeHandleAxis.All;
        _group = new WorkshopGizmoGroup("VehicleDIY_GizmoPivot");
        _bar = new WorkshopGizmoModeBar(view.TransformNoneButton, view.TransformMoveButton, view.TransformRotateButton, view.TransformScaleButton, view.TransformSpaceButton, view.TransformSpaceIcon)
        {
            onModeClicked = SetGizmoType,
            onSpaceClicked = () =>
            {
                // The space stays fixed during a drag, as changing it would turn the handles under
                // the pointer.
                if (!Gizmo.IsDragging)
                    _useWorldSpace.Set(!_useWorldSpace.Get());
            }
        };
        // Needs _bar, so it has to follow the creation of the toolbar.
        RefreshGizmo();
        RefreshOptions();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_bar.Attach, _bar.Detach);
        Listen(_useWorldSpace, OnSpaceChanged);
        Listen(gameMode.CurGizmoType, OnGizmoTypeChanged);
        Listen(gameMode.CurGizmoEnabled, (_, _) => RefreshGizmo());
        Listen(gameMode.OnSavedOptions, RefreshOptions);
        // The grid is hidden during a test drive, so its options are applied again at the start
        // and end of one.
        Listen(gameMode.CurTestDrive, (_, _) => RefreshOptions());
        Listen(gameMode.OnPickedChanged, MarkTargetDirty);
        // A changed binding can mean a new scene object for a part, whose transform the gizmo must
        // then hold instead of the old one.
        Listen(gameMode.OnBindingChanged, _ => MarkTargetDirty());
        Listen(gameMode.CurEditType, (_, _) => MarkTargetDirty());
        Listen(gameMode.Plyform.OnSelectionObjectChanged, MarkTargetDirty);
        Listen(gameMode.Plyform.OnSelectionPositionChanged, MarkTargetDirty);
        Listen(Gizmo.OnBeforeDrag, OnBeforeDrag);
        Listen(Gizmo.OnDragging, OnDragging);
        Listen(Gizmo.OnAfterDrag, OnAfterDrag);
    }

    public override void BindL10n()
    {
        RefreshSpace();
        ToolTip.SetTip(view.CameraOptionButton, LocalizationManager.Get("Camera"));
        ToolTip.SetTip(view.TransformNoneButton, LocalizationManager.Get("None"));
        ToolTip.SetTip(view.TransformMoveButton, LocalizationManager.Get("Move"));
        ToolTip.SetTip(view.TransformRotateButton, LocalizationManager.Get("Rotate"));
        ToolTip.SetTip(view.TransformScaleButton, LocalizationManager.Get("Scale"));
    }

    public void Update(float dt)
    {
        // CanUseShortcuts is false while the gizmo is held, so a key can't change its mode in the
        // middle of a drag.
        if (!CanUseShortcuts || gameMode.CurEditType.Get() != EEditType.Object)
            return;

        switch (WorkshopGizmoHotkeys.Poll())
        {
            case EGizmoHotkey.SelectNone: gameMode.CurGizmoType.Set(EGizmoType.None); break;
            case EGizmoHotkey.Move: gameMode.CurGizmoType.Set(EGizmoType.Position); break;
            case EGizmoHotkey.Rotate: gameMode.CurGizmoType.Set(EGizmoType.Rotation); break;
            case EGizmoHotkey.Scale: gameMode.CurGizmoType.Set(EGizmoType.Scale); break;
        }
    }

    public override void OnDeactivate()
    {
        // When the game quits, the shared managers are left alone. Otherwise the gizmo must let go
        // of its target before the group with the pivot is disposed.
        if (!GameRoot.IsQuitting)
        {
            (Gizmo.Mode, Gizmo.Target, Gizmo.ScaleMultiplier) = (EGizmoType.None, null, 1);
            // Only the opacity of the grid's colour is reset, since RefreshOptions changes no
            // other part of it.
            GridManager grid = GridManager.Instance;
            (grid.Visible, grid.Height, grid.GridColor) = (false, 0, grid.GridColor with { A = 1 });
            _group.Dispose();
        }

        base.OnDeactivate();
    }

    private void SetGizmoType(EGizmoType type)
    {
        if (!Gizmo.IsDragging)
            gameMode.CurGizmoType.Set(type);
    }

    private void OnGizmoTypeChanged(EGizmoType before, EGizmoType now)
    {
        RefreshGizmo();
        // The type decides which parts are held: scaling uses GetTransformRoots, the other types
        // GetMovableRoots.
        MarkTargetDirty();
    }

    private void OnSpaceChanged(bool before, bool now)
    {
        RefreshGizmo();
        RefreshSpace();
        // The pivot of several parts is placed according to the space, so it has to be synced
        // again.
        MarkTargetDirty();
    }

    /// <summary>
    /// A disabled gizmo gets the mode None, but the chosen type is kept. With Rotation chosen,
    /// disabling hides the handles and the bar, and enabling brings back Rotation.
    /// </summary>
    private void RefreshGizmo()
    {
        EGizmoType type = gameMode.CurGizmoType.Get();
        bool isEnabled = gameMode.CurGizmoEnabled.Get();
        (Gizmo.UseLocalSpace, Gizmo.Mode) = (!_useWorldSpace.Get(), isEnabled ? type : EGizmoType.None);
        _bar.SetMode(type);
        SetVisible(view.TransformBar, isEnabled);
    }

    /// <summary>
    /// Also called by BindL10n, so that the tooltip is in the current language.
    /// </summary>
    private void RefreshSpace()
    {
        bool isWorld = _useWorldSpace.Get();
        _bar.SetLocalSpace(!isWorld);
        ToolTip.SetTip(view.TransformSpaceButton, LocalizationManager.Get(isWorld ? "World" : "Local"));
    }

    private void RefreshOptions()
    {
        GridManager grid = GridManager.Instance;
        grid.Visible = !gameMode.CurTestDrive.Get() && VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.EnableGrid, true);
        // The offset counts from the floor: a floor at 0.5 and an offset of 0.25 put the grid at
        // 0.75.
        grid.Height = gameMode.FloorHeight + VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.GridOffset, 0f);
        // Keeps a stored opacity within 0 to 1, so 1.4 becomes 1.
        grid.GridColor = grid.GridColor with { A = Math.Clamp(VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.GridAlpha, 1f), 0, 1) };
        Gizmo.ScaleMultiplier = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.AxisScale, 1f);
    }
}
