/*
 * Runs a complete flight bot for an aircraft only while this client is its proxy, and otherwise
 * gives it no orders. Think compares the entity's proxy status with _isEnableLocalProxy and lets
 * SwitchControl start or end the hosted bot when they differ. The other callbacks reach the hosted
 * bot only while the flag is set. Initialize clears the flag, so the first Think of a proxy starts
 * the hosted bot.
 */
namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Controls aircraft of an online battle that the local player does not fly, as <see cref="BattleRemotePlayerTankBotLogic"/> does for
/// ground vehicles.
/// </summary>
public sealed class BattleRemotePlayerFlightBotLogic : FlightBotLogic
{
    private readonly FlightBotTaskLogic _hostBotLogic = new();
    private bool _isEnableLocalProxy;

    public required AbstractClientBattleVehicleEntity VehicleEntity { get; init; }

    internal override BaseInitSystem? CurrentTarget => _hostBotLogic.CurrentTarget;

    private FlightComponents Parts => thinkData.flightInitSystem.flightComponents;

    public override void Initialize(FlightBotThinkData data)
    {
        base.Initialize(data);
        _isEnableLocalProxy = false;
        RefreshTurretController();
    }

    public override void Think(FlightBotThinkData botThink)
    {
        if (VehicleEntity.IsLocalProxy() != _isEnableLocalProxy)
            SwitchControl();
        if (_isEnableLocalProxy)
            _hostBotLogic.Think(botThink);
    }

    public override void OnQuarterTicked(float deltaTime)
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnQuarterTicked(deltaTime);
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnAttacked(attacker);
    }

    public override void OnDestroyed()
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnDestroyed();
        // Cleared so that later ticks and attacks no longer reach the bot that has just been
        // ended.
        _isEnableLocalProxy = false;

        // Enable physics, so that the wreck falls.
        SetPhysics(isOn: true);
    }

    private void SwitchControl()
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnDestroyed();
        else
            _hostBotLogic.Initialize(thinkData);
        // Flipped before the next two steps, because the turrets and the physics are both set from
        // the new value.
        _isEnableLocalProxy = !_isEnableLocalProxy;
        RefreshTurretController();
        if (VehicleEntity.IsVehicleValid())
            SetPhysics(isOn: _isEnableLocalProxy);
    }

    /// <summary>Enables or disables the aircraft's physics. The aircraft keeps its speed.</summary>
    private void SetPhysics(bool isOn)
    {
        if (Parts.rigid is not { } body || !body.Exists())
            return;

        (Vector3 speed, Vector3 spin) = (body.Velocity, body.AngularVelocity);
        // Speed and spin are read before this switch and written back after it, so that the change
        // of mode does not lose them.
        body.IsKinematic = !isOn;
        (body.Velocity, body.AngularVelocity) = (speed, spin);
    }

    private void RefreshTurretController() => Parts.turretControllers.ForEach(turret => turret.IsIgnoreBuffCoff = !_isEnableLocalProxy);
}
