/*
 * Connects the nine number fields and three reset buttons to the selected items' transforms, in
 * both directions. ShowTransform writes the first existing item's values into the fields; the
 * Apply methods read the fields and change the items at once, on each change of a field. With one
 * item the value is set directly, with several the change of the first item is passed on to the
 * group. Changes between getting and losing the focus form one undo step, which BeginTransform
 * opens with snapshots and CommitTransform records.
 */
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

// Position, rotation and scale of the selected items. The fields show those of the first item, and change all together.
public sealed partial class MapWorkshopInspectorUIComponent
{
    /// <summary>
    /// Items of the open undo step, null when none is open. They belong together with
    /// _beforeSnapshots, which was captured from this same array.
    /// </summary>
    private DIYMapItemComponent[]? _snapshotItems;
    private MapDIYTransformCommand.TransformSnapshot[] _beforeSnapshots = [];

    private FloatField[] PositionFields => [view.PosXField, view.PosYField, view.PosZField];
    private FloatField[] RotationFields => [view.RotXField, view.RotYField, view.RotZField];
    private FloatField[] ScaleFields => [view.ScaleXField, view.ScaleYField, view.ScaleZField];

    /// <summary>
    /// Filtered anew on each use, because items can be destroyed while they are selected. The first
    /// target is therefore the first item that still exists, which need not be _currentItems[0].
    /// </summary>
    private Transform[] Targets => [.. _currentItems.Where(static item => item.Exists()).Select(static item => item.Transform)];

    private static Vector3 Read(FloatField[] fields) => new(fields[0].Value, fields[1].Value, fields[2].Value);

    /// <summary>
    /// Sets the fields silently, so that showing a value doesn't run an Apply method and move the
    /// items.
    /// </summary>
    private static void Write(FloatField[] fields, Vector3 value)
    {
        for (int i = 0; i < fields.Length; i++)
            fields[i].SetWithoutNotify(value[i]);
    }

    /// <summary>
    /// Call once per view: the handlers are lambdas that can't be detached later, and a second call
    /// would apply each change twice.
    /// </summary>
    private void BindTransformFields()
    {
        Bind(PositionFields, view.ResetPositionButton, Vector3.Zero, ApplyPosition);
        Bind(RotationFields, view.ResetRotationButton, Vector3.Zero, ApplyRotation);
        Bind(ScaleFields, view.ResetScaleButton, Vector3.One, ApplyScale);

        void Bind(FloatField[] fields, Avalonia.Controls.Button reset, Vector3 standard, Action apply)
        {
            reset.Click += (_, _) =>
            {
                // If a focused field still has a step open, this keeps it and the reset becomes
                // part of that step.
                BeginTransform();
                Write(fields, standard);
                // Write raises no change event, so the new values must be applied here.
                apply();
                CommitTransform();
            };
            foreach (FloatField field in fields)
            {
                field.Changed += _ => apply();
                field.GotFocus += (_, _) => BeginTransform();
                field.LostFocus += (_, _) => CommitTransform();
            }
        }
    }

    private void ShowTransform()
    {
        (Vector3 position, Quaternion rotation, Vector3 scale) = Targets is [var first, ..] ? (first.Position, first.Rotation, first.LocalScale) : (Vector3.Zero, Quaternion.Identity, Vector3.One);
        Write(PositionFields, position);
        Write(ScaleFields, scale);

        // Keep typed angles if they are equivalent to the new rotation.
        if (!Turn.IsSame(rotation, Turn.Euler(Read(RotationFields))))
            Write(RotationFields, Turn.Angles(rotation));
        foreach (FloatField field in (FloatField[])[.. PositionFields, .. RotationFields, .. ScaleFields])
            field.IsEnabled = _currentItems.Length > 0;
    }

    private void ApplyPosition()
    {
        if (Targets is not [var first, ..] targets)
            return;

        Vector3 position = Read(PositionFields);
        if (TransformGizmoManager.IsValid)
            position = TransformGizmoManager.Instance.SnapPosition(position);
        // A group gets the shift of its first item: if that is at x = 2 and 5 is typed, the shift
        // is 3.
        if (targets.Length == 1)
            first.Position = position;
        else
            WorkshopGizmoGroup.ApplyPosition(targets, position - first.Position);
        MapDIYTransformCommand.Notify(_currentItems);
    }

    private void ApplyRotation()
    {
        if (Targets is not [var first, ..] targets)
            return;

        Quaternion rotation = Turn.Euler(Read(RotationFields));
        // A group gets the turn that leads from the first item's rotation to the typed one: from
        // 30 to 90 degrees about Y, that is 60 degrees about the common centre.
        if (targets.Length == 1)
            first.Rotation = rotation;
        else
            WorkshopGizmoGroup.ApplyRotation(targets, WorkshopGizmoGroup.GetCenter(targets), rotation * Quaternion.Inverse(first.Rotation));
        MapDIYTransformCommand.Notify(_currentItems);
    }

    private void ApplyScale()
    {
        if (Targets is not [var first, ..] targets)
            return;

        Vector3 scale = Read(ScaleFields);
        if (targets.Length == 1)
            first.LocalScale = scale;
        else
            WorkshopGizmoGroup.ApplyScale(targets, WorkshopGizmoGroup.GetCenter(targets), WorkshopGizmoGroup.RatioOf(scale, first.LocalScale));
        MapDIYTransformCommand.Notify(_currentItems);
    }

    /// <summary>Starts an undo step, unless one is open. A field starts one when it gets the focus.</summary>
    private void BeginTransform()
    {
        if (_snapshotItems is not null || _currentItems.Length == 0)
            return;

        // Storing the array without a copy works because Show replaces _currentItems and leaves
        // the old array unchanged.
        _snapshotItems = _currentItems;
        _beforeSnapshots = MapDIYTransformCommand.CaptureSnapshots(_snapshotItems);
    }

    private void CommitTransform()
    {
        if (_snapshotItems is not { } items)
            return;

        // Closed before recording, so that a later call, such as a loss of focus after the
        // selection has changed, records nothing twice.
        _snapshotItems = null;
        gameMode.RecordMove(items, _beforeSnapshots);
    }
}
