using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Quaternion = System.Numerics.Quaternion;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// Synchronization of position and aim. The client that controls the vehicle sends them, all others follow.
public abstract partial class AbstractClientBattleVehicleEntity
{
    /// <summary>Whether vehicles follow the received poses smoothly. If false, they jump to each one.</summary>
    public static bool IS_VEHICLE_LERP = true;

    /// <summary>Distance from the expected position, in metres, beyond which a unit is moved there at once.</summary>
    private const float SnapDistance = 25;

    /// <summary>Seconds for blending to a new speed: the shortest interval between two messages.</summary>
    private const double SpeedBlendTime = AbstractNetBattleGameMode.SeverTickDeltaTime;

    /// <summary>Seconds for which a unit continues at its last speed when no messages arrive.</summary>
    private const double MaxExtrapolationTime = 0.5;

    /// <summary>Only the direction of the aim is transmitted. The turrets aim at a point at this distance, in metres.</summary>
    protected const float AimDistance = 500;

    /// <summary>Changes of the aim beyond this, in radians, are sent a few times a second. Large turns are sent at once.</summary>
    private const float AimDeadZone = 0.001f;

    private const double SmallAimChangeInterval = 0.25;

    /// <summary>Seconds after which an unchanged state is sent again, since the last message may have been lost.</summary>
    protected const double ResendInterval = 1;

    /// <summary>The aim of a vehicle without turrets.</summary>
    protected static readonly Vector3 NoAim = Vector3.One;

    private readonly VehicleTransform _lastSyncVehicleTransform = VehicleTransform.Default(0);
    private readonly VehicleTransform _lastCollectClientVehicleTransform = VehicleTransform.Default(0);
    private readonly VehicleTransform _collectClientVehicleTransform = VehicleTransform.Default(0);
    private readonly TurretTransform _lastCollectClientTurretTransform = TurretTransform.Default();
    private readonly TurretTransform _collectClientTurretTransform = TurretTransform.Default();

    private double _poseSentAt, _aimSentAt;

    /// <summary>Time of the latest pose.</summary>
    private double _clientRecPackTime = NetworkTime;

    /// <summary>Sends the pose and the aim when needed, if this client controls the vehicle. Called about eight times a second.</summary>
    public virtual void ServerTick(float deltaTime) => CmdVehicleTransform();

    /// <summary>Follows the received pose and aim, unless this client controls the vehicle. Called in the physics step.</summary>
    public virtual void OnFixedUpdated()
    {
        if (IsLocalControl() || !IsVehicleValid())
            return;

        SyncServerVehicleTransform(Vehicle!.GetRigidbody()!);
        SyncServerTurretTransform();
    }

    public void RefreshVehicleTransform(VehicleTransform received)
    {
        if (!Plausible.IsPose(received.Position, received.Rotation) || !Plausible.IsPosition(received.Velocity) || !Plausible.IsPosition(received.AngularVelocity))
            return;

        _clientRecPackTime = NetworkTime;
        _lastSyncVehicleTransform.Set(GetVehicleTransform());
        GetVehicleTransform().Set(received);
    }

    public void RefreshPlayerTurretTransform(TurretTransform received)
    {
        if (Plausible.IsPosition(received.AimDirection))
            GetTurretTransform().Set(received);
    }

    /// <summary>Moves the vehicle to a position from the server, whichever client controls it.</summary>
    public void SetForceVehicleMoveToPosition(Network.Battle.Transform transform)
    {
        if (!IsVehicleValid() || !Plausible.IsPose(transform))
            return;

        VehicleTransform known = GetVehicleTransform();
        known.Position!.Set(transform.Position!);
        known.Rotation!.Set(transform.Rotation!);
        Vehicle!.GetRigidbody()!.SetPose(transform.Position!.ToQuelt(), Quaternion.Normalize(transform.Rotation!.ToQuelt()));
    }

    /// <summary>Aims the turrets as the received state says.</summary>
    protected abstract void SyncServerTurretTransform();

    /// <summary>The direction of the aim as a unit vector; <c>NoAim</c> without a turret.</summary>
    protected abstract Vector3 GetTurretAimDirection();

    protected Vector3 AimFromHere(TurretController turret) => VectorMath.NormalizeOrZero(turret.GetTargetPos() - Vehicle!.GetPlayerPosition());

    /// <summary>
    /// Stores the pose and the aim, and sends them when needed. If another client takes control, the vehicle continues from the stored values.
    /// </summary>
    private void CmdVehicleTransform()
    {
        if (!IsLocalControl() || !IsVehicleValid())
            return;

        RigidBody body = Vehicle!.GetRigidbody()!;
        _collectClientVehicleTransform.Position!.Set(body.Position);
        _collectClientVehicleTransform.Rotation!.Set(body.Rotation);
        _collectClientVehicleTransform.Velocity!.Set(body.Velocity);
        _collectClientVehicleTransform.AngularVelocity!.Set(body.AngularVelocity);
        RefreshVehicleTransform(_collectClientVehicleTransform);
        if (NetworkTime - _poseSentAt >= ResendInterval || CheckVehicleTransformDirty(_collectClientVehicleTransform, _lastCollectClientVehicleTransform))
        {
            _poseSentAt = NetworkTime;
            _lastCollectClientVehicleTransform.Set(_collectClientVehicleTransform);
            SendBattleMessageHelper.CmdPlayerVehicleTransformMove(GetVehicleId(), _collectClientVehicleTransform);
        }

        _collectClientTurretTransform.AimDirection!.Set(GetTurretAimDirection());
        RefreshPlayerTurretTransform(_collectClientTurretTransform);
        double aimAge = NetworkTime - _aimSentAt;
        bool isSmallTurnDue = aimAge >= SmallAimChangeInterval &&
            Network.Battle.Vector3.Distance(_collectClientTurretTransform.AimDirection!, _lastCollectClientTurretTransform.AimDirection!) > AimDeadZone;
        if (aimAge < ResendInterval && !isSmallTurnDue && !CheckTurretTransformDirty(_collectClientTurretTransform, _lastCollectClientTurretTransform))
            return;

        _aimSentAt = NetworkTime;
        _lastCollectClientTurretTransform.Set(_collectClientTurretTransform);
        SendBattleMessageHelper.CmdPlayerTurretTransform(GetVehicleId(), _collectClientTurretTransform);
    }

    /// <summary>Dead reckoning with a time limit, then smoothing towards the result. Snaps if the distance is too large.</summary>
    private void SyncServerVehicleTransform(RigidBody body)
    {
        VehicleTransform received = GetVehicleTransform();
        double age = NetworkTime - _clientRecPackTime;
        Vector3 goal = received.Position!.ToQuelt() + received.Velocity!.ToQuelt() * (float)Math.Clamp(age, 0, MaxExtrapolationTime);
        Quaternion heading = Quaternion.Normalize(received.Rotation!.ToQuelt());
        if (!IS_VEHICLE_LERP)
        {
            body.MovePosition(goal);
            body.MoveRotation(heading);
            return;
        }

        if (Vector3.Distance(body.Position, goal) > SnapDistance)
            body.Position = goal;

        // Physics does not move a kinematic body: add its motion here, or it would always be a second behind.
        float smoothing = Math.Clamp(Physics.FixedStep, 0, 1);
        Vector3 drift = body.IsKinematic ? body.Velocity * Physics.FixedStep : Vector3.Zero;
        Vector3 spin = body.IsKinematic ? body.AngularVelocity * Physics.FixedStep : Vector3.Zero;
        body.MovePosition(Vector3.Lerp(body.Position, goal, smoothing) + drift);
        body.MoveRotation(Turn.About(spin, spin.Length() * Turn.ToDegrees) * Quaternion.Lerp(body.Rotation, heading, smoothing));

        // Without new messages, the goal stands still: stop the body, too, or it would leave the goal again and again.
        if (age >= MaxExtrapolationTime)
        {
            body.Velocity = body.AngularVelocity = Vector3.Zero;
            return;
        }

        float blend = (float)Math.Clamp(age / SpeedBlendTime, 0, 1);
        body.Velocity = Vector3.Lerp(_lastSyncVehicleTransform.Velocity!.ToQuelt(), received.Velocity!.ToQuelt(), blend);
        body.AngularVelocity = Vector3.Lerp(_lastSyncVehicleTransform.AngularVelocity!.ToQuelt(), received.AngularVelocity!.ToQuelt(), blend);
    }
}
