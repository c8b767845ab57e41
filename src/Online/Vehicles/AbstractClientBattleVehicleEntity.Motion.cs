using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Quaternion = System.Numerics.Quaternion;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// Where it is and where it aims. What is driven here is told, anything else follows what is told.
public abstract partial class AbstractClientBattleVehicleEntity
{
    /// <summary>Follows what is told smoothly. Otherwise it is simply put there.</summary>
    public static bool IS_VEHICLE_LERP = true;

    /// <summary>A unit that is farther off is put there at once.</summary>
    private const float SnapDistance = 25;

    /// <summary>Seconds in which the speed changes to a new one: as long as the next one takes to come.</summary>
    private const double SpeedBlendTime = AbstractNetBattleGameMode.SeverTickDeltaTime;

    /// <summary>A unit that nothing more is heard of goes on as it was told to for so many seconds.</summary>
    private const double MaxExtrapolationTime = 0.5;

    /// <summary>Only the direction of the aim is told. The turrets point so far out, in metres.</summary>
    protected const float AimDistance = 500;

    /// <summary>Of the aim, in radians. Others hear of a large turn at once, and of one like this a few times a second.</summary>
    private const float AimDeadZone = 0.001f;

    private const double SmallAimChangeInterval = 0.25;

    /// <summary>Seconds after which the same is told again: the last change may have been lost on the way.</summary>
    protected const double ResendInterval = 1;

    /// <summary>What a vehicle without turrets says.</summary>
    protected static readonly Vector3 NoAim = Vector3.One;

    private readonly VehicleTransform _lastSyncVehicleTransform = VehicleTransform.Default(0);
    private readonly VehicleTransform _lastCollectClientVehicleTransform = VehicleTransform.Default(0);
    private readonly VehicleTransform _collectClientVehicleTransform = VehicleTransform.Default(0);
    private readonly TurretTransform _lastCollectClientTurretTransform = TurretTransform.Default();
    private readonly TurretTransform _collectClientTurretTransform = TurretTransform.Default();

    private double _poseSentAt, _aimSentAt;

    /// <summary>When the latest pose came.</summary>
    private double _clientRecPackTime = NetworkTime;

    /// <summary>About eight times a second.</summary>
    public virtual void ServerTick(float deltaTime) => CmdVehicleTransform();

    /// <summary>In every physics step.</summary>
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

    /// <summary>The server puts the vehicle elsewhere, whoever drives it.</summary>
    public void SetForceVehicleMoveToPosition(Network.Battle.Transform transform)
    {
        if (!IsVehicleValid() || !Plausible.IsPose(transform))
            return;

        VehicleTransform known = GetVehicleTransform();
        known.Position!.Set(transform.Position!);
        known.Rotation!.Set(transform.Rotation!);
        Vehicle!.GetRigidbody()!.SetPose(transform.Position!.ToQuelt(), Quaternion.Normalize(transform.Rotation!.ToQuelt()));
    }

    /// <summary>Points the turrets where the record says.</summary>
    protected abstract void SyncServerTurretTransform();

    /// <summary>Of length 1, unless there is nothing to aim.</summary>
    protected abstract Vector3 GetTurretAimDirection();

    protected Vector3 AimFromHere(TurretController turret) => VectorMath.NormalizeOrZero(turret.GetTargetPos() - Vehicle!.GetPlayerPosition());

    /// <summary>The record is kept too: from there the vehicle goes on when another game drives it.</summary>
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

        // A body that the physics does not move has to be carried on by hand, or it would always be a second behind.
        float smoothing = Math.Clamp(Physics.FixedStep, 0, 1);
        Vector3 drift = body.IsKinematic ? body.Velocity * Physics.FixedStep : Vector3.Zero;
        Vector3 spin = body.IsKinematic ? body.AngularVelocity * Physics.FixedStep : Vector3.Zero;
        body.MovePosition(Vector3.Lerp(body.Position, goal, smoothing) + drift);
        body.MoveRotation(Turn.About(spin, spin.Length() * Turn.ToDegrees) * Quaternion.Lerp(body.Rotation, heading, smoothing));

        // Its goal stands: it would leave that again and again.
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
