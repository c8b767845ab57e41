using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

// Target of the transform gizmo, and writing its drags to the design.
public sealed partial class VehicleWorkshopTransformGizmoUIComponent
{
    /// <summary>
    /// In metres. If the centre of several selected parts is further than this from the gizmo, the gizmo moves there.
    /// </summary>
    private const float DriftSyncThreshold = 0.05f;

    /// <summary>Smaller changes are rounding errors of a gizmo that was held still.</summary>
    private const float MoveEpsilon = 1e-4f;

    /// <summary>The parts that the gizmo edits, with their transforms. None is mounted on another.</summary>
    private readonly List<(DIYUserDefined.Rule Rule, Transform Place)> _roots = [];

    /// <summary>Lets the gizmo edit several parts at once.</summary>
    private WorkshopGizmoGroup _group = null!;
    private VehicleDIYParameterCommand? _parameterCommand;
    private bool _targetDirty = true;
    private (Vector3 Position, Quaternion Rotation, Vector3 Scale) _dragFrom;
    private bool _hasMoved;

    private bool AreRootsThere => _roots.TrueForAll(static root => root.Place.Object.Exists());
    private static (Vector3 Position, Quaternion Rotation, Vector3 Scale) HandlePose => Gizmo.Target is { } held ? (held.Position, held.Rotation, held.LocalScale) : default;
    private Transform[] RootTransforms => [.. _roots.Select(static root => root.Place)];

    public void LateUpdate(float dt)
    {
        if (Gizmo.IsDragging)
            return;

        if (_targetDirty)
            RefreshTarget();
        else if (_roots.Count > 1 && gameMode.CurEditType.Get() == EEditType.Object)
        {
            if (!AreRootsThere)
                RefreshTarget();
            else if (_group.HasDrifted(RootTransforms, DriftSyncThreshold, _useWorldSpace.Get()))
                _group.SyncPivot(RootTransforms, _useWorldSpace.Get());
        }
    }

    private static bool IsAwayFrom((Vector3 Position, Quaternion Rotation, Vector3 Scale) start)
    {
        (Vector3 position, Quaternion rotation, Vector3 scale) = HandlePose;
        return Vector3.Distance(position, start.Position) > MoveEpsilon || (rotation - start.Rotation).Length() > MoveEpsilon || Vector3.Distance(scale, start.Scale) > MoveEpsilon;
    }

    private void MarkTargetDirty() => _targetDirty = true;

    private void RefreshTarget()
    {
        _targetDirty = false;
        if (IsModelling)
        {
            TargetMeshSelection();
            return;
        }

        RefreshRoots();
        if (_roots.Count > 1)
            _group.SyncPivot(RootTransforms, _useWorldSpace.Get());
        Gizmo.Target = _roots.Count switch { 0 => null, 1 => _roots[0].Place, _ => _group.Pivot };
    }

    /// <summary>Finds the parts that the gizmo edits. A hull can be scaled, but not moved, as its position is that of the vehicle.</summary>
    private void RefreshRoots()
    {
        _roots.Clear();
        IEnumerable<DIYUserDefined.Rule> held = gameMode.CurGizmoType.Get() == EGizmoType.Scale ? gameMode.GetTransformRoots() : gameMode.GetMovableRoots();
        foreach (DIYUserDefined.Rule rule in held)
        {
            if (gameMode.GetBinding(rule.ruleGuid) is { hasInstanceObject: true, instanceObject: { } part })
                _roots.Add((rule, part.Transform));
        }
    }

    private void OnBeforeDrag()
    {
        (_dragFrom, _hasMoved) = (HandlePose, false);
        gameMode.FreeCamSystem?.AddLockInput(this);
        if (IsModelling)
        {
            BeginMeshDrag();
            return;
        }

        RefreshRoots();
        _parameterCommand = _roots.Count > 0 ? new VehicleDIYParameterCommand([.. _roots.Select(static root => root.Rule)]) : null;
        if (_roots.Count > 1)
            _group.BeginDrag();
    }

    private void OnDragging()
    {
        _hasMoved |= IsAwayFrom(_dragFrom);
        if (!_hasMoved)
            return;

        if (IsModelling)
        {
            DragMesh();
            return;
        }

        if (_roots.Count == 0 || !AreRootsThere)
            return;

        if (_roots.Count > 1)
            _group.ApplyDrag(Gizmo.Mode, RootTransforms);
        foreach ((DIYUserDefined.Rule rule, Transform transform) in _roots)
        {
            rule.deltaPos = new SerializeVector3(transform.LocalPosition);
            rule.localEulerAngles = new SerializeVector3(transform.LocalAngles);
            rule.scaleSize = new SerializeVector3(transform.LocalScale);
        }

        gameMode.SetDirtyThrottled();
    }

    private void OnAfterDrag()
    {
        // A mere click is no step to undo.
        if (_hasMoved && IsModelling)
        {
            EndMeshDrag();
        }
        else if (_hasMoved && _parameterCommand is { } command)
        {
            gameMode.SetDirty();
            command.RefreshTargetProperties();
            gameMode.ExecuteCommand(command, isReDo: false);
        }

        (_parameterCommand, _hasMoved) = (null, false);
        gameMode.FreeCamSystem?.RemoveLockInput(this);
        Entity.Get<VehicleWorkshopInspectorUIComponent>()?.RefreshInspector();
        MarkTargetDirty();
    }
}
