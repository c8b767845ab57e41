namespace Vantrel.Core.GameMode;

// Pointer and keyboard input of the commander. Screen positions are in pixels from the lower left corner.
public abstract partial class BaseRtsGameMode<T>
{
    /// <summary>Pixels after which a press draws a box instead of being a click.</summary>
    private const float SelectionDragThreshold = 8;

    /// <summary>In seconds of real time.</summary>
    private const float DoubleClickWindow = 0.35f;

    /// <summary>In metres. Tanks are hard to hit from far above, so a click selects the nearest unit within this radius.</summary>
    private const float DeploymentPickRadius = 15, BattlePickRadius = 25;

    private const float PickRange = 5000;
    private const int PickLayers = SceneLayers.EnvironmentMasks | 1 << SceneLayers.HitBoxAABBLayer;

    private Vector2 _selectionPointerStart;
    private bool _isPointerSelecting, _isPointerDragging;
    private T? _lastClickedUnit;
    private float _lastUnitClickTime;

    /// <summary>In the order in which they were selected.</summary>
    public ObservedList<T> SelectedUnits { get; } = [];

    public bool IsMinimapUnitSelected(IRtsMinimapUnit unit) => unit is T known && SelectedUnits.Contains(known);
    public void SelectMinimapUnit(IRtsMinimapUnit unit, bool additive) => SelectUnit(unit as T, additive);

    public bool IsSelected(BaseInitSystem vehicle)
    {
        foreach (T unit in SelectedUnits)
        {
            if (unit.Player?.Vehicle == vehicle)
                return true;
        }

        return false;
    }

    /// <summary>
    /// The world position at which the player sees and selects the unit. Before the
    /// battle this is where the unit was placed, although aircraft wait high above.
    /// </summary>
    public Vector3 PlaceOf(T unit) => CurrentStage.Get() == ERtsStage.Deployment ? unit.Position : unit.GetPosition();

    public void ClearSelection() => SelectedUnits.Clear();

    public void SelectUnit(T? unit, bool additive)
    {
        if (unit is not null && Units.Contains(unit) && IsCommandable(unit))
            Select([unit], additive);
    }

    public void SelectAllUnits(TeamManager.Team team) => Select(Units.Where(unit => unit.OwnerTeam == team), additive: false);

    public void SelectUnitsInScreenRect(Vector2 startPoint, Vector2 endPoint, bool additive) =>
        Select(Units.Where(unit => IsCommandable(unit) && BoxSelectionUtil.IsWithinSelectionBounds(PlaceOf(unit), startPoint, endPoint)), additive);

    /// <summary>The next drag draws a selection box.</summary>
    public void BeginBoxSelection() => VtrEventManager.FastDispatchEvent<GameModeStartBoxSelectionEvent>();

    /// <summary>A drag with the left button draws a box unless an order is pending. One with the right button turns the camera.</summary>
    public void BeginPointerSelection(Vector2 screenPosition, MouseButton pointerButton)
    {
        if (pointerButton == MouseButton.Right)
            _rtsCameraComponent?.BeginPointerRotate(screenPosition);
        else if (pointerButton == MouseButton.Left && ActedPawn.Get() is null && PendingWorldPositionAction.Get() is null)
            (_selectionPointerStart, _isPointerSelecting, _isPointerDragging) = (screenPosition, true, false);
    }

    /// <summary>Continues a press. Returns true once the press has become a drag.</summary>
    public bool DragPointerSelection(Vector2 screenPosition, MouseButton pointerButton)
    {
        if (pointerButton == MouseButton.Right)
            return _rtsCameraComponent?.DragPointerRotate(screenPosition) ?? false;
        if (pointerButton != MouseButton.Left || !_isPointerSelecting)
            return false;

        _isPointerDragging |= Vector2.Distance(screenPosition, _selectionPointerStart) >= SelectionDragThreshold;
        if (_isPointerDragging)
            UpdateSelectionBox(screenPosition, visible: true);
        return _isPointerDragging;
    }

    public void EndPointerSelection(Vector2 screenPosition, MouseButton pointerButton)
    {
        if (pointerButton == MouseButton.Right)
            _rtsCameraComponent?.EndPointerRotate();
        if (pointerButton != MouseButton.Left)
            return;

        if (_isPointerSelecting && _isPointerDragging)
        {
            SelectUnitsInScreenRect(_selectionPointerStart, screenPosition, BoxSelectionUtil.IsAdditiveHeld);
            UpdateSelectionBox(screenPosition, visible: false);
        }

        _isPointerSelecting = _isPointerDragging = false;
    }

    /// <summary>The left button selects, places and completes a pending order. The right one gives orders.</summary>
    public void HandlePointerClick(Vector2 screenPosition, MouseButton pointerButton)
    {
        if (!TryPick(screenPosition, out RayHit hit))
            return;

        if (pointerButton == MouseButton.Right && CurrentStage.Get() == ERtsStage.Battle)
            AttackOrMove(hit);
        else if (pointerButton == MouseButton.Left && !TryConsumePendingAction(hit) && !TrySelectUnitAt(hit))
            ClearOrDeployAt(hit);
    }

    /// <summary>
    /// Handles a tap. Touch has no second button: during the battle, while units are selected, a tap that misses the player's own
    /// units is an order.
    /// </summary>
    public void HandleTouchTap(Vector2 screenPosition)
    {
        if (!TryPick(screenPosition, out RayHit hit) || TryConsumePendingAction(hit) || TrySelectUnitAt(hit))
            return;

        if (CurrentStage.Get() == ERtsStage.Battle && SelectedUnits.Count > 0)
            AttackOrMove(hit);
        else
            ClearOrDeployAt(hit);
    }

    private bool IsCommandable(T unit) => CurrentStage.Get() == ERtsStage.Deployment || unit.OwnerTeam == CurrentOwnerTeam.Get();

    private bool IsEnemyOfSelectedUnit(T target) => SelectedUnits.Exists(unit => unit.IsAlive && TeamManager.IsEnemy(unit.OwnerTeam, target.OwnerTeam));

    private void Select(IEnumerable<T> units, bool additive)
    {
        if (!additive)
            ClearSelection();
        foreach (T unit in units.Where(unit => unit.IsPresent && !SelectedUnits.Contains(unit)))
            SelectedUnits.Add(unit);
    }

    private bool TryPick(Vector2 screenPosition, out RayHit hit)
    {
        hit = default;
        return ActedPawn.Get() is null && CamManager.Instance.GetGameCamera()?.ScreenRay(screenPosition) is { } ray &&
            Physics.Raycast(ray.Origin, ray.Direction, out hit, PickRange, PickLayers);
    }

    private T? FindUnitFromPointerHit(in RayHit hit) =>
        VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box) && box.vehicle is { } vehicle ? Units.Find(unit => unit.LivingVehicle == vehicle) : null;

    private T? FindNearestUnit(Vector3 point, float maxDistance, Func<T, bool> counts)
    {
        return Units.Where(unit => unit.IsPresent && counts(unit) && DistanceTo(unit) < maxDistance).MinBy(DistanceTo);
        float DistanceTo(T unit) => Vector3.Distance(PlaceOf(unit), point);
    }

    private bool TryConsumePendingAction(in RayHit hit)
    {
        if (PendingWorldPositionAction.Get() is not { } order)
            return false;

        if (order == IssueAttackMoveOrder && FindTarget(hit) is { } target)
            IssueAttackOrder(target);
        else
            order(hit.Point);
        CancelPendingCommand();
        return true;
    }

    private bool TrySelectUnitAt(in RayHit hit)
    {
        T? unit = FindUnitFromPointerHit(hit);
        if (unit is null || !IsCommandable(unit))
            unit = FindNearestUnit(hit.Point, CurrentStage.Get() == ERtsStage.Deployment ? DeploymentPickRadius : BattlePickRadius, IsCommandable);
        if (unit is null)
            return false;

        // A double click selects all units of this type and side on the screen.
        if (unit == _lastClickedUnit && GameTime.RealNow - _lastUnitClickTime <= DoubleClickWindow)
            Select(Units.Where(other => other.OwnerTeam == unit.OwnerTeam && other.VehicleInfo == unit.VehicleInfo && BoxSelectionUtil.IsOnScreen(PlaceOf(other))), additive: false);
        else
            SelectUnit(unit, BoxSelectionUtil.IsAdditiveHeld);
        (_lastClickedUnit, _lastUnitClickTime) = (unit, GameTime.RealNow);
        return true;
    }

    /// <summary>The enemy at the click, or null. An enemy next to the click has to be visible, or clicks into the fog would find him.</summary>
    private T? FindTarget(in RayHit hit)
    {
        T? unit = FindUnitFromPointerHit(hit) ?? FindNearestUnit(hit.Point, BattlePickRadius, unit => IsEnemyOfSelectedUnit(unit) && IsMinimapUnitInSight(unit));
        return unit is not null && IsEnemyOfSelectedUnit(unit) ? unit : null;
    }

    private void AttackOrMove(in RayHit hit)
    {
        if (FindTarget(hit) is { } target)
            IssueAttackOrder(target);
        else
            IssueMoveOrder(hit.Point);
    }

    private void ClearOrDeployAt(in RayHit hit)
    {
        ClearSelection();
        if (SelectedVehicleInfo is not { } vehicle || CurrentStage.Get() != ERtsStage.Deployment && !SupportsUnitProduction)
            return;

        // Place the unit facing away from the camera.
        Vector3 facing = CamManager.Instance.GetGameCamera()!.Transform.Forward with { Y = 0 };
        Vector3 angles = facing.LengthSquared() < 0.001f ? Vector3.Zero : Turn.Angles(Turn.Look(facing));
        SelectUnit(AddUnit(vehicle, CurrentOwnerTeam.Get(), hit.Point, angles), additive: false);
    }

    private void UpdateSelectionBox(Vector2 endPoint, bool visible)
    {
        GameModeSelectionBoxEvent box = RecyclableVtrEvent.Get<GameModeSelectionBoxEvent>();
        (box.StartPoint, box.EndPoint, box.Visible) = (_selectionPointerStart, endPoint, visible);
        VtrEventManager.DispatchEvent(box);
    }

    private void OnBoxSelected(GameModeCompleteBoxSelectionEvent box) => SelectUnitsInScreenRect(box.StartPoint.AsVector2(), box.EndPoint.AsVector2(), box.Additive);

    private void ReadKeys()
    {
        // Ignore the delete key while a screen is open that the back key would close.
        if (InputActionManager.Instance.menuControl.Workshop.Delete.WasPerformedThisFrame && ActedPawn.Get() is null &&
            BackKey.FindHandler(SceneHost.Current.Service<UiService>().Ui) is null)
            RemoveSelectedUnits();
    }

    /// <summary>The back key cancels the pending order, then the selection, and only then opens the menu.</summary>
    private void OnBack(ExitContext press)
    {
        bool isPending = PendingWorldPositionAction.Get() is not null;
        if (!isPending && SelectedUnits.Count == 0 || !press.TryUse())
            return;

        if (isPending)
            CancelPendingCommand();
        else
            ClearSelection();
    }
}
