/*
 * Connects the server's record of one aircraft with the aircraft in the scene. The getters expose
 * parts of that record to the base class, which handles what aircraft share with tanks. The
 * overrides add what differs: firing by position in the fire system list, binding the radar once
 * the aircraft has spawned, and converting between an aim direction and a target point.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Vector3 = System.Numerics.Vector3;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>An aircraft of an online battle.</summary>
public sealed class ClientFlightVehicleEntity : AbstractClientBattleVehicleEntity
{
    private readonly FlightVehicleState _flightVehicleState;
    private readonly RadarNetworkBinder _radarNetworkBinder;

    public ClientFlightVehicleEntity(FlightVehicleState state)
    {
        // The record and the binder must be set before CreateClientVehicle, because the overrides
        // that the base class calls read them.
        _flightVehicleState = state;
        _radarNetworkBinder = new RadarNetworkBinder(this);
        CreateClientVehicle();
    }

    /// <summary>
    /// Usable only once the vehicle exists; code that may run earlier checks IsVehicleValid first.
    /// </summary>
    private FlightInitSystem Aircraft => (FlightInitSystem)Vehicle!;
    private FlightComponents Parts => Aircraft.flightComponents;

    public override uint GetVehicleId() => _flightVehicleState.VehicleId;
    public override VehicleInfoState GetVehicleInfo() => _flightVehicleState.VehicleInfoState!;
    public override VehicleTransform GetVehicleTransform() => _flightVehicleState.VehicleTransform!;
    public override TurretTransform GetTurretTransform() => _flightVehicleState.TurretTransform!;
    public override VehicleDamageState GetVehicleDamageState() => _flightVehicleState.VehicleDamageState!;
    public override VehicleControllerState GetVehicleControllerState() => _flightVehicleState.VehicleControllerState!;
    public override List<ModuleAmmunitionCount> GetModuleAmmunitionCounts() => _flightVehicleState.ModuleAmmunitionCounts;
    public override List<FireSystemAmmunitionCount> GetFireSystemAmmunitionCounts() => _flightVehicleState.FireSystemAmmunitionCounts;

    /// <summary>Shows a shot. The projectile arrives in a separate message.</summary>
    public override void SetPlayerFire(uint fireIndex)
    {
        // The index comes from a message. With two fire systems, 0 and 1 fire, and 2 is ignored.
        if (IsVehicleValid() && fireIndex < Parts.fireSystems.Count)
            Parts.fireSystems[(int)fireIndex].FireMethod(createBullet: false);
    }

    /// <summary>
    /// Creates the radar record on first use and stores it, so that later reads return the same
    /// object.
    /// </summary>
    protected override FlightRadarState KnownRadar => _flightVehicleState.RadarState ??= new FlightRadarState();

    protected override void OnVehicleSpawned()
    {
        base.OnVehicleSpawned();
        if (Aircraft.GetRadarSystem() is { } radar)
            _radarNetworkBinder.Bind(Aircraft, radar, _flightVehicleState.RadarState);
    }

    /// <summary>
    /// Turns the received direction into a point far along it, starting at this aircraft. Without a
    /// turret target nothing is set.
    /// </summary>
    protected override void SyncServerTurretTransform() =>
        Parts.turretTarget?.Position = Aircraft.GetPlayerPosition() + AimDistance * GetTurretTransform().AimDirection!.ToQuelt();

    /// <summary>
    /// The first turret speaks for all. A locked turret reports where its gun really points, others
    /// the aim worked out by AimFromHere. Validity is tested first, because Parts needs an existing
    /// aircraft.
    /// </summary>
    protected override Vector3 GetTurretAimDirection() =>
        !IsVehicleValid() || Parts.turretControllers.Count == 0 ? NoAim :
        Parts.turretControllers[0] is { isLocked: true } turret ? turret.gunTransform!.Forward :
        AimFromHere(Parts.turretControllers[0]);
}
