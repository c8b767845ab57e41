using Network.Battle;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>A vehicle with all its reported state, which latecomers get.</summary>
internal sealed class BattleVehicle(uint id, Combatant owner, VehicleMiscInfo kind, VehicleInfoState looks, Transform place)
{
    /// <summary>Maximum number of stored states of modules, and of each other kind of state.</summary>
    private const int MaxModules = 1000, MaxPerKind = 256;

    /// <summary>Limit for the state of all parts, as latecomers get it for every vehicle: 256 guns have some 19,000 bytes once all are hit.</summary>
    private const int MaxStoredBytes = 24 << 10;

    private readonly VehicleDamageState _damage = new();
    private readonly List<ModuleAmmunitionCount> _racks = [];
    private readonly List<FireSystemAmmunitionCount> _guns = [];
    private readonly List<APSConsumeState> _launchers = [];
    private VehicleConsumeState? _smoke = FullCharge(looks.TankJoinInfo?.SmokeCount, looks.TankJoinInfo?.SmokeInterval);
    private VehicleConsumeState? _extinguisher = FullCharge(looks.TankJoinInfo?.FireExtinguisherCount, looks.TankJoinInfo?.FireExtinguisherInterval);
    private FlightRadarState? _radar;
    private int _kept;

    public uint Id => id;
    public Combatant Owner => owner;
    public VehicleMiscInfo Kind => kind;
    public bool IsAircraft => kind.VehicleType == EVehicleType.EVehicleTypeFlight;

    /// <summary>The player whose game drives a bot's vehicle; null for a player's own, and while nobody can drive it.</summary>
    public HumanPlayer? Proxy { get; set; }

    public VehicleTransform Pose { get; set; } = new()
    {
        Position = place.Position,
        Rotation = place.Rotation,
        Velocity = new Vector3(),
        AngularVelocity = new Vector3()
    };

    public TurretTransform Aim { get; set; } = new() { AimDirection = ForwardOf(place.Rotation!) };
    public TankMovement Drive { get; set; } = new();

    /// <summary>
    /// Battle time at which the vehicle's movement is sent again. Each vehicle has its own time, or a full room would send everything at once.
    /// </summary>
    public double NextRepeat { get; set; }

    /// <summary>Whether the vehicle is destroyed. Its wreck may still stand.</summary>
    public bool IsDestroyed { get; set; }

    /// <summary>Value of the room's counter when the vehicle was lost. Games that joined later do not know the vehicle.</summary>
    public int LostOrder { get; set; } = int.MaxValue;

    public BattleVehicle? LastHitBy { get; set; }
    public int LastHitWith { get; set; }
    public double LastHitAt { get; set; }

    /// <summary>Whether the logic host or this server has named the killer. Games count only such kills.</summary>
    public bool IsKillReported { get; set; }

    /// <summary>Whether the killer was alive when the logic host reported the kill. Two vehicles may destroy each other.</summary>
    public bool IsKillCounted { get; set; }

    /// <summary>The enemy to whom the loss is attributed, even if the kill does not count.</summary>
    public Combatant? Killer { get; set; }

    /// <summary>Hit points; 0 until a change is reported.</summary>
    public int Hp { get => _damage.Hp; set => _damage.Hp = value; }

    /// <summary>Null for a bot's vehicle while nobody can drive it.</summary>
    public HumanPlayer? Driver => owner as HumanPlayer ?? Proxy;

    public bool IsDrivenBy(HumanPlayer player) => Driver == player;

    public void Set(VehicleModuleState module) => Replace(_damage.VehicleModuleStates, module, static state => state.ModuleId, MaxModules);

    public void Set(VehicleCrewSubstitute crew) => Replace(_damage.VehicleCrewSubstitutes, crew, static state => state.ModuleId);

    /// <returns>False if there is no room for the buff.</returns>
    public bool Set(ActiveBuff buff, EPlayerBuffOperation operation)
    {
        if (operation != EPlayerBuffOperation.EPlayerBuffOperationRemove)
            return Replace(_damage.ActiveBuffs, buff, static state => state.InstanceId);

        Remove(_damage.ActiveBuffs, _damage.ActiveBuffs.FindIndex(other => other.InstanceId == buff.InstanceId));
        return true;
    }

    public void Set(ModuleAmmunitionCount rack) => Replace(_racks, rack, static state => state.ModuleId);

    public void Set(FireSystemAmmunitionCount gun) => Replace(_guns, gun, static state => state.FireId);

    public void Set(APSConsumeState launcher) => Replace(_launchers, launcher, static state => (int)state.ApsIndex);

    public void Set(EVehicleConsumeType type, VehicleConsumeState charge)
    {
        if (type == EVehicleConsumeType.EVehicleConsumeTypeSmoke)
            _smoke = charge;
        else if (type == EVehicleConsumeType.EVehicleConsumeTypeFireExtinguisher)
            _extinguisher = charge;
    }

    public void SetRadar(ERadarWorkMode work, ERadarSignalMode signal, int chaff)
    {
        _radar ??= new FlightRadarState();
        (_radar.WorkMode, _radar.SignalMode, _radar.ChaffRemaining) = (work, signal, chaff);
    }

    /// <param name="target">Null if the radar has lost its lock.</param>
    public void SetRadarLock(uint? target)
    {
        _radar ??= new FlightRadarState();
        if (target is { } locked)
            _radar.LockedTargetVehicleId = locked;
        else
            _radar.ResetLockedTargetVehicleId();
    }

    public RspBroadcastPlayerJoinVehicle ToJoin() => IsAircraft
        ? new RspBroadcastPlayerJoinVehicle { ErrorCode = Network.Common.ErrorCode.ErrorCodeSuccess, FlightVehicleState = ToFlight() }
        : new RspBroadcastPlayerJoinVehicle { ErrorCode = Network.Common.ErrorCode.ErrorCodeSuccess, TankVehicleState = ToTank() };

    public TankVehicleState ToTank()
    {
        var state = new TankVehicleState
        {
            VehicleId = id,
            VehicleInfoState = looks,
            VehicleControllerState = ToController(),
            VehicleTransform = Pose,
            VehicleDamageState = _damage,
            TurretTransform = Aim,
            TankMovement = Drive,
            SmokeConsumeState = _smoke,
            FireExtinguisherState = _extinguisher,
            RadarState = _radar
        };
        state.ModuleAmmunitionCounts.AddRange(_racks);
        state.FireSystemAmmunitionCounts.AddRange(_guns);
        state.ApsConsumeStates.AddRange(_launchers);
        return state;
    }

    public FlightVehicleState ToFlight()
    {
        var state = new FlightVehicleState
        {
            VehicleId = id,
            VehicleInfoState = looks,
            VehicleControllerState = ToController(),
            VehicleTransform = Pose,
            VehicleDamageState = _damage,
            TurretTransform = Aim,
            RadarState = _radar
        };
        state.ModuleAmmunitionCounts.AddRange(_racks);
        state.FireSystemAmmunitionCounts.AddRange(_guns);
        return state;
    }

    private VehicleControllerState ToController() => new() { ControllerPlayerId = owner.Id, IsBot = owner is not HumanPlayer, BotProxyPlayerId = Proxy?.Id ?? 0 };

    private bool Replace<T>(List<T> states, T state, Func<T, int> key, int most = MaxPerKind) where T : WireRecord
    {
        Remove(states, states.FindIndex(other => key(other) == key(state)));
        int length = Wire.Write(state).Length;
        if (states.Count == most || _kept + length > MaxStoredBytes)
            return false;

        _kept += length;
        states.Add(state);
        return true;
    }

    private void Remove<T>(List<T> states, int index) where T : WireRecord
    {
        if (index < 0)
            return;

        _kept -= Wire.Write(states[index]).Length;
        states.RemoveAt(index);
    }

    /// <summary>A full supply that is ready at once: its last use lies one interval before the battle.</summary>
    private static VehicleConsumeState? FullCharge(int? count, float? interval) =>
        count is null ? null : new VehicleConsumeState { Count = Math.Max(count.Value, 0), UsedTime = -MathF.Max(interval ?? 0, 0) };

    private static Vector3 ForwardOf(Quaternion turn)
    {
        var forward = System.Numerics.Vector3.Transform(System.Numerics.Vector3.UnitZ, new System.Numerics.Quaternion(turn.X, turn.Y, turn.Z, turn.W));
        return new Vector3(forward.X, forward.Y, forward.Z);
    }
}
