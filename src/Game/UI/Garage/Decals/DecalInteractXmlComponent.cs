/*
 * Turns taps, slider changes and resets into calls on the game mode for the selected slot.
 * OnActivate builds three rows of X, Y and Z sliders; Refresh then resets them whenever the slot
 * or its placement changes, and hides the axes that the decal type lacks. Move and Rotate keep
 * running totals in _positionOffset and _rotation, while scale is read back from the placed
 * object. The panel chosen in SetActivePanel also decides what the gizmo edits.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Places the selected decal: by a tap on the vehicle, by sliders for each axis, or by the gizmo. Offset and rotation are relative to the
/// last tap, or to the stored placement. Some axes are for solid objects only, as a flat decal lies on the surface.
/// </summary>
public sealed partial class DecalInteractXmlComponent : DecalXmlComponent
{
    /// <summary>
    /// Index of the Y axis, the one that a flat decal rotates about. It scales along the other two.
    /// </summary>
    private const int Normal = 1;

    private AxisRow[] _positionRows = [], _rotateRows = [], _scaleRows = [];
    /// <summary>
    /// Totals as the sliders show them. Change them together with the rows, as the next step is
    /// calculated from them.
    /// </summary>
    private Vector3 _positionOffset, _rotation;
    private EDecalType _currentType;
    private ActivePanel _activePanel;

    /// <summary>Values match the gizmo modes, so that gizmo and sliders edit the same property.</summary>
    private enum ActivePanel { None = EGizmoType.None, Position = EGizmoType.Position, Rotate = EGizmoType.Rotation, Scale = EGizmoType.Scale }

    public override void OnActivate()
    {
        // The rows must exist before AddListeners, whose base method calls Refresh, which indexes
        // all three arrays.
        _positionRows = AddRows(view.PositionRows, DecalGameMode.POSITION_OFFSET_MAX, "0.00", Move);
        _rotateRows = AddRows(view.RotateRows, DecalGameMode.ROTATION_OFFSET_MAX, "0", Rotate);
        // The reach of 1 is provisional. RefreshScaleSliders sets the range for the decal type
        // once an object is placed.
        _scaleRows = AddRows(view.ScaleRows, 1, "0.00", (axis, scale) => Scale(axis, scale, view.ScaleUniformToggle.Value));

        // A click on the button of the open panel closes it, by choosing None.
        foreach ((ActivePanel panel, Button button, _) in Panels())
            button.Click += (_, _) => SetActivePanel(_activePanel == panel ? ActivePanel.None : panel);
        view.ResetPositionButton.Click += (_, _) => ForEachAxis(axis => Move(axis, 0));
        view.ResetRotateButton.Click += (_, _) => ForEachAxis(axis => Rotate(axis, 0));
        // Uniform whatever the toggle says, so one call for axis 0 is enough.
        view.ResetScaleButton.Click += (_, _) => Scale(0, 1, isUniform: true);
        view.GizmoToggle.Changed += _ => SyncGizmo();
    }

    public override void AddListeners()
    {
        // This calls Refresh, which ends up in SyncGizmo, so the gizmo has its mode and target
        // before its drag events are listened to.
        base.AddListeners();
        TakeGizmo();
        Listen<GarageTouchRayEvent>(OnTap);
    }

    public override void RemoveListeners()
    {
        ReleaseGizmo();
        base.RemoveListeners();
    }

    /// <summary>Places the decal where a ray hits the vehicle, with the rotation and offset of the sliders.</summary>
    public void PlaceAlong(Ray ray)
    {
        bool isAnyPart = view.AutoSlotToggle.Value;
        // With the automatic choice of part, a hit on any armour counts; otherwise only the part
        // that holds the decal. An empty slot or a miss changes nothing.
        if (gameMode.IsPlaceSlotEmpty(SlotId) || !(isAnyPart ? DecalGameMode.TryHitArmour(ray, out RayHit hit) : gameMode.TryHitPartOf(SlotId, ray, out hit)))
            return;

        // A negative index means that the collider belongs to no known part, and the decal then
        // stays on its current one.
        if (isAnyPart && gameMode.FindSlotIndexFromTransform(hit.Collider?.Transform) is >= 0 and var part)
            gameMode.ReattachSlot(SlotId, part);

        gameMode.AlignFromHit(SlotId, hit);
        // Aligning to the hit starts from no rotation or offset, so the full total is also passed
        // as the step. A slider move passes only the difference.
        ForEachAxis(axis => gameMode.RotateDecalLocal(SlotId, axis, _rotation[axis], _rotation[axis]));
        ForEachAxis(axis => gameMode.MoveDecalLocal(SlotId, axis, _positionOffset[axis], _positionOffset[axis]));
    }

    protected override void Refresh()
    {
        (_positionOffset, _rotation) = (Vector3.Zero, Vector3.Zero);
        _currentType = gameMode.TryGetSlotData(SlotId, out VehicleDecalPlacementData.SlotData? slot) ? slot.GetDecalType() : EDecalType.None;
        bool isItem = _currentType == EDecalType.Item, isEmpty = _currentType == EDecalType.None;
        ForEachAxis(axis =>
        {
            foreach (AxisRow row in (AxisRow[])[_positionRows[axis], _rotateRows[axis], _scaleRows[axis]])
            {
                // Ends a drag that is still held, which would otherwise go on changing values for
                // the slot shown now.
                row.Slider.CancelDrag();
                row.Show(0);
            }

            // A flat decal gets one rotation row, Y, and two scale rows, X and Z. A solid object
            // gets all six.
            _rotateRows[axis].Root.IsVisible = isItem || axis == Normal;
            _scaleRows[axis].Root.IsVisible = isItem || axis != Normal;
        });

        view.PositionButton.IsVisible = isItem;
        view.RotateButton.IsEnabled = view.ScaleButton.IsEnabled = !isEmpty;
        // The position panel has no button for flat decals, so it may not stay open when the
        // selection changes to one. Other panels stay open unless the slot is empty.
        SetActivePanel(isEmpty || _activePanel == ActivePanel.Position && !isItem ? ActivePanel.None : _activePanel);
        RefreshScaleSliders();
    }

    private static void ForEachAxis(Action<int> action)
    {
        for (int axis = 0; axis < 3; axis++)
            action(axis);
    }

    private (ActivePanel Panel, Button Button, Control? Page)[] Panels() =>
    [
        (ActivePanel.None, view.NoneButton, null), (ActivePanel.Position, view.PositionButton, view.PositionPanel),
        (ActivePanel.Rotate, view.RotateButton, view.RotatePanel), (ActivePanel.Scale, view.ScaleButton, view.ScalePanel)
    ];

    /// <summary>
    /// The position in "XYZ" is the axis number, so the index of a row is also the index of its
    /// vector component.
    /// </summary>
    private AxisRow[] AddRows(Panel parent, float reach, string format, Action<int, float> change) => [.. "XYZ".Select((name, axis) =>
    {
        Control root = ctrl.GetTemplate("tpl-axis-row")!.CloneInto(parent);
        root.Part<TextBlock>("axis-name").Text = $"{name}";
        var row = new AxisRow(root, root.Part<GameSlider>("axis-slider"), root.Part<TextBlock>("axis-value"), format);
        row.Slider.SetRange(-reach, reach);
        row.Slider.onValueChanged += value => change(axis, value);
        return row;
    })];

    private void OnTap(GarageTouchRayEvent tap) => PlaceAlong(tap.CameraRay);

    private void SetActivePanel(ActivePanel chosen)
    {
        _activePanel = chosen;
        foreach ((ActivePanel panel, Button button, Control? page) in Panels())
        {
            button.Classes.Set(SelectedClass, panel == chosen);
            page?.IsVisible = panel == chosen;
        }

        // Has to follow the assignment of _activePanel, from which the gizmo takes its mode and
        // axes.
        SyncGizmo();
    }

    /// <summary>
    /// Passes the step and the new total: a slider going from 0.2 to 0.5 gives 0.3 and 0.5. The
    /// returned value replaces the requested one, so the row shows what the game mode accepted.
    /// </summary>
    private void Move(int axis, float offset) =>
        _positionRows[axis].Show(_positionOffset[axis] = gameMode.MoveDecalLocal(SlotId, axis, offset - _positionOffset[axis], offset));

    private void Rotate(int axis, float degrees) =>
        _rotateRows[axis].Show(_rotation[axis] = gameMode.RotateDecalLocal(SlotId, axis, degrees - _rotation[axis], degrees));

    /// <summary>
    /// Unlike offset and rotation, scale is an absolute value. A uniform change affects other axes
    /// too, so all rows are read back from the object.
    /// </summary>
    private void Scale(int axis, float scale, bool isUniform)
    {
        gameMode.ScaleDecal(SlotId, axis, scale, isUniform);
        RefreshScaleSliders();
    }

    private void RefreshScaleSliders()
    {
        // Without a placed object the rows keep the 0 that Refresh gave them.
        if (!gameMode.TryGetInstanceObject(SlotId, out SceneObject? placed))
            return;

        (float min, float max) = DecalGameMode.GetScaleRange(_currentType);
        ForEachAxis(axis =>
        {
            // The range comes first, as the new scale may lie outside the previous one.
            _scaleRows[axis].Slider.SetRange(min, max);
            _scaleRows[axis].Show(placed.Transform.LocalScale[axis]);
        });
    }

    private sealed record AxisRow(Control Root, GameSlider Slider, TextBlock Label, string Format)
    {
        public void Show(float value)
        {
            // Without notification, because the slider's handler calls Move, Rotate or Scale,
            // which would call this method again.
            Slider.SetValueWithoutNotify(value);
            // Degrees are rounded to whole numbers for the label only: 12.6 reads 13, while the
            // slider keeps 12.6.
            Label.Text = ShellTexts.Number(Format == "0" ? IntMath.Round(value) : value, Format);
        }
    }
}
