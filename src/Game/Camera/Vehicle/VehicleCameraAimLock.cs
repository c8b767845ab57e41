namespace Vantrel.Core;

/// <summary>
/// Target lock of an aim aid: keeps the view on a target. The player can still aim beside it; pulling too far
/// breaks the lock, except on aircraft. Also holds the gun while the player only looks around.
/// </summary>
public sealed class VehicleCameraAimLock(VehicleCameraPlugin camera)
{
    /// <summary>The lock breaks when the player aims this far beside the target, in metres. Not used for aircraft.</summary>
    private const float BreakDistance = 8.5f;

    /// <summary>Maximum speed of the aim point on a target that is not close by, in metres a second at normal sensitivity.</summary>
    private const float MaxTargetSpeed = 15;
    private const float MaxTargetSpeedNearby = 5;
    private const float Nearby = 10;
    private const float MaxTargetSpeedFromAircraft = 60;

    private Vector2 _movement;
    private BaseInitSystem? _target;

    /// <summary>The aim points of a gun that stays: the player's relative to the hull, and the gun's in the hull's space.</summary>
    private (Vector3 Aim, Vector3 Gun)? _held;

    public bool isAutoAimLock { get; private set; }
    public Transform? autoAimLockTarget { get; private set; }
    public Vector3 autoAimLockDelta { get; private set; }
    public PropValue<bool> isViewLock { get; } = new();

    public void AccumulateInput(float deltaX, float deltaY) => _movement += new Vector2(deltaX, deltaY);

    public void LockTarget(BaseInitSystem target)
    {
        CleanLockState();
        _target = target;
        autoAimLockTarget = target.GetRigidbody()?.Transform;

        // A soldier has no rigid body, so the view is locked to his chest. The offset cancels the extra metre of height for vehicles.
        if (autoAimLockTarget is null)
            (autoAimLockTarget, autoAimLockDelta) = (target.GetBotPoint(), -Vector3.UnitY);
        isAutoAimLock = true;
    }

    /// <summary>False if the lock has broken in this frame.</summary>
    public bool TickFrame(float deltaTime)
    {
        if (!isAutoAimLock)
            return true;
        if (!_target.Exists() || autoAimLockTarget is not { Object.ActiveInTree: true } body)
            return Break();

        bool isAircraft = _target.VehicleInfo?.type == VehicleInfo.Type.Aviation;
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        float speed = isAircraft
            ? MaxTargetSpeedFromAircraft * settings.FlightLockSensitivity
            : SpeedAt(Vector3.Distance(camera.CameraTransform.Position, body.Position)) * settings.GroundLockSensitivity;

        Vector3 right = camera.CameraTransform.Right with { Y = 0 };
        Vector3 move = (right * _movement.X - Vector3.UnitY * _movement.Y) * (60 * deltaTime);
        float limit = speed * deltaTime, length = move.Length();
        autoAimLockDelta += length > limit ? move * (limit / length) : move;
        if (!isAircraft && autoAimLockDelta.Length() > BreakDistance)
            return Break();

        _movement = Vector2.Zero;
        return true;
    }

    /// <summary>Ends the lock when the aid does: the player goes on from the present view.</summary>
    public void HandleToggleLockTargetState(bool state)
    {
        if (state)
            return;

        camera.LookAheadOfCamera();
        CleanLockState();
        isAutoAimLock = false;
    }

    public void LockView()
    {
        isViewLock.Set(true);
        _held = null;
    }

    public void UnlockView() => isViewLock.Set(false);

    /// <summary>
    /// The aim point of the gun while the player looks around. It is fixed when a view first asks for it: a view that follows a
    /// shell does not aim, so its direction says nothing about the gun.
    /// </summary>
    public Vector3 GetHeldPoint(EViewLockType type, Transform hull)
    {
        if (_held is null)
        {
            // In a replay, the camera's target does not aim the gun, so the gun's own direction counts.
            Vector3 gunPoint = camera.GunPoint;
            _held = ((camera.IsPlaybackControlled ? gunPoint : camera.cameraTarget.Position) - hull.Position, hull.ToLocal(gunPoint));
        }

        return type == EViewLockType.ViewDirection ? hull.Position + _held.Value.Aim : hull.ToWorld(_held.Value.Gun);
    }

    private static float SpeedAt(float distance) =>
        distance >= Nearby ? MaxTargetSpeed : MaxTargetSpeedNearby * MathF.Max(0.75f, distance / Nearby);

    private bool Break()
    {
        camera.VehicleInitSystem.Entity?.Get<FireAssistComponent>()?.UnlockTarget();
        return false;
    }

    private void CleanLockState()
    {
        _movement = Vector2.Zero;
        autoAimLockDelta = Vector3.Zero;
    }
}
