using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>The handles that move, turn and scale what is chosen, and the bar that says which of them. One drag is one step of the history.</summary>
public sealed partial class VehicleWorkshopTransformGizmoUIComponent : VehicleWorkshopUIComponent, IUpdatable, ILateUpdatable
{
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
                if (!Gizmo.IsDragging)
                    _useWorldSpace.Set(!_useWorldSpace.Get());
            }
        };
        RefreshGizmo();
        RefreshOptions();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _bar.Attach();
        _useWorldSpace.OnValueChanged += OnSpaceChanged;
        gameMode.CurGizmoType.OnValueChanged += OnGizmoTypeChanged;
        gameMode.CurGizmoEnabled.OnValueChanged += OnGizmoEnabledChanged;
        gameMode.OnSavedOptions.AddListener(RefreshOptions);
        gameMode.CurTestDrive.OnValueChanged += OnTestDriveChanged;
        gameMode.OnPickedChanged.AddListener(MarkTargetDirty);
        gameMode.OnBindingChanged.AddListener(OnBindingChanged);
        gameMode.CurEditType.OnValueChanged += OnEditTypeChanged;
        gameMode.Plyform.OnSelectionObjectChanged.AddListener(MarkTargetDirty);
        gameMode.Plyform.OnSelectionPositionChanged.AddListener(MarkTargetDirty);
        Gizmo.OnBeforeDrag.AddListener(OnBeforeDrag);
        Gizmo.OnDragging.AddListener(OnDragging);
        Gizmo.OnAfterDrag.AddListener(OnAfterDrag);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _bar.Detach();
        _useWorldSpace.OnValueChanged -= OnSpaceChanged;
        gameMode.CurGizmoType.OnValueChanged -= OnGizmoTypeChanged;
        gameMode.CurGizmoEnabled.OnValueChanged -= OnGizmoEnabledChanged;
        gameMode.OnSavedOptions.RemoveListener(RefreshOptions);
        gameMode.CurTestDrive.OnValueChanged -= OnTestDriveChanged;
        gameMode.OnPickedChanged.RemoveListener(MarkTargetDirty);
        gameMode.OnBindingChanged.RemoveListener(OnBindingChanged);
        gameMode.CurEditType.OnValueChanged -= OnEditTypeChanged;
        gameMode.Plyform.OnSelectionObjectChanged.RemoveListener(MarkTargetDirty);
        gameMode.Plyform.OnSelectionPositionChanged.RemoveListener(MarkTargetDirty);
        if (!TransformGizmoManager.IsValid)
            return;

        Gizmo.OnBeforeDrag.RemoveListener(OnBeforeDrag);
        Gizmo.OnDragging.RemoveListener(OnDragging);
        Gizmo.OnAfterDrag.RemoveListener(OnAfterDrag);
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
        if (!AreKeysFree || Gizmo.IsDragging || gameMode.CurEditType.Get() != EEditType.Object)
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
        if (!GameRoot.IsQuitting)
        {
            (Gizmo.Mode, Gizmo.Target, Gizmo.ScaleMultiplier) = (EGizmoType.None, null, 1);
            GridManager grid = GridManager.Instance;
            (grid.Visible, grid.Height, grid.GridColor) = (false, 0, grid.GridColor with { A = 1 });
            _group.Dispose();
        }

        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_bar, _group, _parameterCommand, _hasMoved) = (null!, null!, null, false);
        _roots.Clear();
        _useWorldSpace.Reset();
        _targetDirty = true;
    }

    private void SetGizmoType(EGizmoType type)
    {
        if (!Gizmo.IsDragging)
            gameMode.CurGizmoType.Set(type);
    }

    private void OnGizmoTypeChanged(EGizmoType before, EGizmoType now) => RefreshGizmo();
    private void OnGizmoEnabledChanged(bool before, bool now) => RefreshGizmo();
    private void OnTestDriveChanged(bool before, bool now) => RefreshOptions();
    private void OnBindingChanged(bool isIncrement) => MarkTargetDirty();
    private void OnEditTypeChanged(EEditType before, EEditType now) => MarkTargetDirty();

    private void OnSpaceChanged(bool before, bool now)
    {
        RefreshGizmo();
        RefreshSpace();
        MarkTargetDirty();
    }

    private void RefreshGizmo()
    {
        EGizmoType type = gameMode.CurGizmoType.Get();
        bool isEnabled = gameMode.CurGizmoEnabled.Get();
        (Gizmo.UseLocalSpace, Gizmo.Mode) = (!_useWorldSpace.Get(), isEnabled ? type : EGizmoType.None);
        _bar.SetMode(type);
        SetVisible(view.TransformBar, isEnabled);
    }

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
        grid.Height = gameMode.FloorHeight + VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.GridOffset, 0f);
        grid.GridColor = grid.GridColor with { A = Math.Clamp(VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.GridAlpha, 1f), 0, 1) };
        Gizmo.ScaleMultiplier = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.AxisScale, 1f);
    }
}
