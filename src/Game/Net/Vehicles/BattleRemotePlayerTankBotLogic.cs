namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Sits in the ground vehicles of an online battle that the local player does not drive. It does nothing as long as another game
/// drives the vehicle. If the server hands a bot to this one, an ordinary bot takes the seat.
/// </summary>
public sealed class BattleRemotePlayerTankBotLogic : BotLogic
{
    private readonly TankBotTaskLogic _hostBotLogic = new();
    private bool _isEnableLocalProxy;

    public required AbstractClientBattleVehicleEntity VehicleEntity { get; init; }

    internal override BaseInitSystem? CurrentTarget => _hostBotLogic.CurrentTarget;

    /// <summary>Who is hit elsewhere, is replaced elsewhere.</summary>
    public override bool IsAutoSubstituteCrew() => false;

    public override void OnStarted(VehicleInitSystem vehicle)
    {
        base.OnStarted(vehicle);
        _isEnableLocalProxy = false;
        RefreshTurretController();
    }

    public override void OnDestroyed()
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnDestroyed();
        else
            base.OnDestroyed();
        _isEnableLocalProxy = false;
    }

    public override void Think(BotPathFollower driver)
    {
        if (VehicleEntity.IsLocalProxy() != _isEnableLocalProxy)
            ChangeSeats();
        if (_isEnableLocalProxy)
            _hostBotLogic.Think(driver);
    }

    public override void OnUpdated()
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnUpdated();
    }

    public override void OnQuarterTicked(float interval)
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnQuarterTicked(interval);
    }

    public override void OnAttacked(BaseInitSystem attacker)
    {
        if (_isEnableLocalProxy)
            _hostBotLogic.OnAttacked(attacker);
    }

    /// <summary>Each brings what it points the turrets at, and only one of them may do so.</summary>
    private void ChangeSeats()
    {
        if (_isEnableLocalProxy)
        {
            _hostBotLogic.OnDestroyed();
            base.OnStarted(Vehicle);
        }
        else
        {
            base.OnDestroyed();
            _hostBotLogic.OnStarted(Vehicle);
        }

        _isEnableLocalProxy = !_isEnableLocalProxy;
        RefreshTurretController();
    }

    /// <summary>Where another game aims, what slows the turret down is in the aim already.</summary>
    private void RefreshTurretController()
    {
        foreach (TurretController turret in Vehicle.vehicleComponents.turretControllerList)
            turret.IsIgnoreBuffCoff = !_isEnableLocalProxy;
    }
}
